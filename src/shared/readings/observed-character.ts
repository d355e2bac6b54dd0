import { type ArmoryRegion, aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type { OwnIdentity } from '../capture/aion2-collector-protocol';
import type { CharacterObservation } from '../channels/account';
import { elapsed } from '../clock';

const FRESH_MS = 60_000;

/** A character that was just seen to enter the game, on a server that the Armory knows. */
export interface LinkInvitation extends OwnIdentity {
  serverId: number;
  region: ArmoryRegion;
}

/** Only what the game itself has just told is good enough to offer or to pause something. */
function isFresh({ source, observedAt }: CharacterObservation, now: number) {
  return source === 'entry' && elapsed(observedAt, now) <= FRESH_MS;
}

export function characterLinkSuggestion(
  observation: CharacterObservation | null,
  now: number,
): LinkInvitation | null {
  if (!observation || !isFresh(observation, now)) return null;
  const server = aion2ArmoryServer(observation.identity.serverId);
  if (!server) return null;
  return { ...observation.identity, serverId: server.serverId, region: server.region };
}

interface GuideCharacter {
  name: string;
  serverId: number;
  region: string;
  classId: string | null;
}

/** Whether somebody else is being played than the character that a guide is for. */
export function guideCharacterMismatch(
  character: GuideCharacter,
  observation: CharacterObservation | null,
  now: number,
): boolean {
  if (!observation || !isFresh(observation, now)) return false;
  const { name, serverId, classId } = observation.identity;
  const server = aion2ArmoryServer(serverId);
  return (
    name !== character.name ||
    (serverId !== null && serverId !== character.serverId) ||
    (server !== undefined && server.region !== character.region) ||
    (!!classId && classId !== character.classId)
  );
}
