import { useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { isRecord } from '@/shared/value-rules';
import type { ArmoryReading } from './party-ranking';

type ArmoryAddress = { region: string; server: string; name: string };

const profileByAddress = makeFunctionReference<'query', ArmoryAddress, unknown>(
  'aionArmory/profile:profileByAddress',
);

/** The Armory itself reads a character only a few times a day. */
const PROFILE_MS = 6 * 60 * 60_000;

function score(value: unknown) {
  return typeof value === 'number' && Number.isFinite(value) && value >= 1
    ? Math.round(value)
    : null;
}

export function dossierReading(found: unknown): ArmoryReading | null {
  if (!isRecord(found) || !isRecord(found.profile)) return null;
  const { combatPower, itemLevel } = found.profile;
  return { combatPower: score(combatPower), itemLevel: score(itemLevel) };
}

/** What the Armory says of the player's character; without one, it isn't asked. */
export function useOwnArmory(
  character: { name: string; serverId: number } | null,
): ArmoryReading | null {
  const backend = useConvex();
  const server = aion2ArmoryServer(character?.serverId);
  const address =
    character && server
      ? { region: server.region, server: String(server.serverId), name: character.name }
      : null;
  const { data } = useQuery({
    queryKey: ['aion2-own-armory', address?.region, address?.server, address?.name],
    queryFn: async () => address && dossierReading(await backend.query(profileByAddress, address)),
    enabled: address !== null,
    staleTime: PROFILE_MS,
    gcTime: PROFILE_MS,
    retry: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return (address && data) ?? null;
}

interface OwnCharacter {
  ownName?: string | null;
  ownServerId?: number | null;
}

/** The character whom the meter's own figures are about, once they say so. */
export function namedCharacter(figures: OwnCharacter | null) {
  return figures?.ownName && figures.ownServerId != null
    ? { name: figures.ownName, serverId: figures.ownServerId }
    : null;
}
