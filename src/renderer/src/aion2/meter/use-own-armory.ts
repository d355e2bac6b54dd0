import { skipToken, useQuery } from '@tanstack/react-query';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { HOUR_MS } from '@/shared/clock';
import { ask } from '../../backend/door';
import { type ArmoryReading, armory } from '../../backend/functions/armory';

/** The Armory itself reads a character only a few times a day. */
const PROFILE_MS = 6 * HOUR_MS;

/** What the Armory says of the player's character; without one, it isn't asked. */
export function useOwnArmory(
  character: { name: string; serverId: number } | null,
): ArmoryReading | null {
  const server = aion2ArmoryServer(character?.serverId);
  const address =
    character && server
      ? { region: server.region, server: String(server.serverId), name: character.name }
      : null;
  const { data = null } = useQuery({
    queryKey: ['aion2-own-armory', address],
    queryFn: address ? () => ask(armory.profile, address) : skipToken,
    staleTime: PROFILE_MS,
    gcTime: PROFILE_MS,
    retry: false,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
  });
  return data;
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
