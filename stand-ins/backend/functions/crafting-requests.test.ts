/*
 * Takes crafting requests through their statuses against a world that is started afresh for each
 * test. The helper act calls one function and then reads the status of craft0 straight from the
 * table, so a test sees the stored result and not just the answer. Because each step depends on
 * the status left by the one before, the calls within a test can't be reordered.
 */
import type { Value } from 'convex/values';
import { beforeEach, expect, test } from 'vitest';
import { startWorld, type World } from '../start-world';
import { characters } from '../world/characters';
import { craftingRequests } from '../world/crafting';

let world: World['world'];

beforeEach(async () => {
  const local = await startWorld();
  await local.stop();
  world = local.world;
});

const ACCOUNTS = { wow0: 'mira', wow14: 'tamsin' };

/** Calls a function on the request `craft0` of Ysolde, and tells where that leaves it. */
async function act(
  name: string,
  characterId: keyof typeof ACCOUNTS,
  more: Record<string, Value> = {},
) {
  // more is spread last, so a requestId in it replaces craft0. The returned status is still that
  // of craft0, which is why the collection test reads craft3 from the table itself.
  const call = { guildId: 'longway', characterId, requestId: 'craft0', ...more };
  await world.run(`craftingRequests:${name}`, call, ACCOUNTS[characterId]);
  return world.table(craftingRequests).get('craft0')?.status ?? 'ended';
}

test('only its crafter moves a claimed request on, one step at a time', async () => {
  expect(await act('claimRequest', 'wow14')).toBe('waiting_materials');
  // The claim is refused because crafterId is already set, a check that comes before the one for
  // the caller's own request.
  await expect(act('claimRequest', 'wow0')).rejects.toThrow('Somebody else is making it.');
  await expect(act('unclaimRequest', 'wow0')).rejects.toThrow('Somebody else is making it.');
  // The request is still waiting_materials, and completing accepts only in_progress.
  await expect(act('completeRequest', 'wow14')).rejects.toThrow('This request has moved on.');
  const start = { status: 'in_progress' };
  expect(await act('updateClaimedRequestStatus', 'wow14', start)).toBe('in_progress');
  expect(await act('unclaimRequest', 'wow14')).toBe('open');
  // Unclaiming cleared the crafter, so the request must be claimed and started again before it can
  // be completed.
  await act('claimRequest', 'wow14');
  await act('updateClaimedRequestStatus', 'wow14', start);
  expect(await act('completeRequest', 'wow14')).toBe('pending_review');
  await expect(act('unclaimRequest', 'wow14')).rejects.toThrow('This request has moved on.');
  await expect(act('cancelRequest', 'wow14')).rejects.toThrow('Only who asked');
  // Cancelling doesn't look at the status, so it works from pending_review too, and the removed
  // row reads as ended.
  expect(await act('cancelRequest', 'wow0')).toBe('ended');
});

test('who plays two characters in a guild acts as the one that it follows', async () => {
  const newcomer = { characterName: 'Zweite', classFile: 'MAGE', level: 20, faction: 'alliance' };
  const guild = { guildName: 'The Long Way Home', guildId: 'longway' };
  await world.run('guildRoster/admission:joinInGameGuild', { ...newcomer, ...guild }, 'mira');
  // No characterId is passed, so the server has to choose between the two characters of this
  // account.
  const call = { guildId: 'longway', requestId: 'craft0' };
  await world.run('craftingRequests:claimRequest', call, 'mira');
  const { crafterId } = world.table(craftingRequests).get('craft0')!;
  expect(world.table(characters).get(crafterId)?.name).toBe('Zweite');
});

test('who asked for an item collects it once it is ready', async () => {
  const own = { requestId: 'craft1' };
  await expect(act('confirmCollection', 'wow0', own)).rejects.toThrow("It isn't ready yet.");
  await act('confirmCollection', 'wow0', { requestId: 'craft3' });
  expect(world.table(craftingRequests).get('craft3')).toBeUndefined();
});
