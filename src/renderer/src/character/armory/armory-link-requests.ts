import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { type Aion2ScheduleRegion, aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { isRecord } from '@/shared/value-rules';
import type { DirectoryRegion } from './armory-labels';

/** A character that the Armory found. */
export interface ArmoryMatch {
  characterId: string;
  name: string;
  region: Aion2ScheduleRegion;
  serverId: number;
  serverName: string;
  classId: string | null;
}

/** What a search may start from. */
export interface ArmorySuggestion {
  name: string;
  serverId: number | null;
}

export function armoryMatch(value: unknown): value is ArmoryMatch {
  return (
    isRecord(value) &&
    typeof value.characterId === 'string' &&
    typeof value.name === 'string' &&
    aion2ScheduleRegion(value.region) !== null &&
    typeof value.serverId === 'number' &&
    typeof value.serverName === 'string' &&
    (value.classId === null || typeof value.classId === 'string')
  );
}

async function ask(request: object, failure: string): Promise<Record<string, unknown>> {
  const bridge = window.bvVantor ?? window.bvOverlay;
  const answer = await bridge.guideArmory(request).catch(() => {
    // The main process passes on what servers say, which isn't written for players.
    throw new Error(`${failure} Try again in a moment.`);
  });
  return isRecord(answer) ? answer : {};
}

/** A search for the suggested character stays on its server, as long as nothing speaks against it. */
export function searchRequest(
  name: string,
  region: DirectoryRegion,
  suggestion: ArmorySuggestion | null,
) {
  const server = aion2ArmoryServer(suggestion?.serverId);
  const onServer =
    server && name === suggestion?.name && (region === 'global' || region === server.region);
  if (!onServer) return { action: 'search', name, region };
  return { action: 'search', name, region: server.region, serverId: server.serverId };
}

export async function searchArmory(
  ...search: Parameters<typeof searchRequest>
): Promise<ArmoryMatch[]> {
  const { status, characters } = await ask(searchRequest(...search), 'Could not search Armory.');
  if (status === 'ok' && Array.isArray(characters) && characters.every(armoryMatch)) {
    return characters;
  }
  throw new Error('Armory search is unavailable. Try again later.');
}

/** The key that a link is made with. */
export async function openArmoryProfile({ region, characterId, serverId }: ArmoryMatch) {
  const { status, key } = await ask(
    { action: 'profile', region, characterId, serverId },
    'Could not open profile.',
  );
  if (status === 'ok' && typeof key === 'string') return key;
  throw new Error('This Armory profile is unavailable.');
}

const LINK_FAILED = 'Could not link character.';

/** Without a character, the link makes a new one and may give its id. */
export async function linkArmoryProfile(key: string, characterId?: string) {
  const request = { action: 'link', key, ...(characterId && { characterId }) };
  const answer = await ask(request, LINK_FAILED);
  if ('status' in answer && answer.status !== 'ok') throw new Error(LINK_FAILED);
  return typeof answer.characterId === 'string' ? answer.characterId : undefined;
}
