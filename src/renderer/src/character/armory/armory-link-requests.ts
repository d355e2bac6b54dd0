import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import {
  every,
  forgiving,
  maybe,
  named,
  nullOr,
  number,
  optional,
  type Read,
  record,
  text,
  valid,
} from '@/shared/readers';
import type { DirectoryRegion } from './armory-labels';

/** A character that the Armory found. */
export const armoryMatch = record({
  characterId: text,
  name: text,
  region: valid(aion2ScheduleRegion),
  serverId: number,
  serverName: text,
  classId: nullOr(text),
});
export type ArmoryMatch = Read<typeof armoryMatch>;

/** What a search may start from. */
export interface ArmorySuggestion {
  name: string;
  serverId: number | null;
}

/** What it says depends on the request. */
const armoryAnswer = named(
  'Armory answer',
  forgiving({
    status: (status) => status,
    characters: maybe(every(armoryMatch, Number.POSITIVE_INFINITY)),
    key: optional(text),
    characterId: optional(text),
  }),
);

async function ask(request: object, failure: string) {
  const bridge = window.bvVantor ?? window.bvOverlay;
  const answer = await bridge.guideArmory(request).catch(() => {
    // The main process passes on what servers say, which isn't written for players.
    throw new Error(`${failure} Try again in a moment.`);
  });
  return armoryAnswer(answer);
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
  if (status === 'ok' && characters) return characters;
  throw new Error('Armory search is unavailable. Try again later.');
}

/** The key that a link is made with. */
export async function openArmoryProfile({ region, characterId, serverId }: ArmoryMatch) {
  const { status, key } = await ask(
    { action: 'profile', region, characterId, serverId },
    'Could not open profile.',
  );
  if (status === 'ok' && key !== undefined) return key;
  throw new Error('This Armory profile is unavailable.');
}

const LINK_FAILED = 'Could not link character.';

/** Without a character, the link makes a new one and may give its id. */
export async function linkArmoryProfile(key: string, characterId?: string) {
  const request = { action: 'link', key, ...(characterId && { characterId }) };
  const { status = 'ok', characterId: linkedId } = await ask(request, LINK_FAILED);
  if (status !== 'ok') throw new Error(LINK_FAILED);
  return linkedId;
}
