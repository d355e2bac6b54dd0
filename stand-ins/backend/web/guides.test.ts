/*
 * Exercises the Armory routes over real HTTP, with a new world for each test. Tokens come straight
 * from the world's control object, so no sign-in is needed first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startWorld, type World } from '../start-world';

let local: World;

beforeEach(async () => {
  local = await startWorld();
});
afterEach(() => local.stop());

async function ask(action: string, body: object, account = 'newcomer') {
  const answer = await fetch(`${local.url}/api/aion-guides/${action}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${local.world.tokenFor(account)}` },
    body: JSON.stringify(body),
  });
  // Fields of the body win over the HTTP status. The link reply has no status field, so its number
  // survives; search and profile answer 'ok' there.
  return { status: answer.status, ...(await answer.json()) };
}

test('a character found in the Armory becomes one of the account', async () => {
  // The search ignores case and matches parts of names, so 'thorn' finds Thornwick.
  const { characters } = await ask('search', { name: 'thorn', region: 'global' });
  expect(characters).toEqual([expect.objectContaining({ name: 'Thornwick', serverId: 1301 })]);
  const [{ characterId, region, serverId }] = characters;
  const { key } = await ask('profile', { characterId, region, serverId });
  const linked = await ask('link', { key });
  expect(linked.status).toBe(200);
  // The answer may have been lost on its way.
  expect(await ask('link', { key })).toEqual(linked);

  // Exactly one character is expected after two link calls: the repeat must reuse the first.
  const own = await local.world.run('characters/following:followable', {}, 'newcomer');
  expect(own).toEqual([
    expect.objectContaining({ characterId: linked.characterId, characterName: 'Thornwick' }),
  ]);
  expect((await ask('link', { key }, 'tamsin')).error).toMatch('linked to another account');
});

test('the Armory answers only signed-in accounts, and with a reason', async () => {
  const answer = await fetch(`${local.url}/api/aion-guides/search`, { method: 'POST', body: '{}' });
  expect(answer.status).toBe(401);
  expect((await ask('refresh', { sessionId: 'gone' })).error).toBe('This guide is gone.');
});
