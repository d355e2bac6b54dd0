import { afterEach, beforeEach, expect, test } from 'vitest';
import { CDN_ORIGIN } from '@/shared/build-settings';
import {
  effectCatalogDocument,
  npcCatalogDocument,
  skillCatalogDocument,
} from '@/shared/fights/aion2-combat-catalog';
import { startWorld, type World } from './start-world';
import { AION_EFFECTS, AION_MONSTERS, AION_SKILLS } from './world/names';
import { releases } from './world/releases';

let local: World;

beforeEach(async () => {
  local = await startWorld();
});
afterEach(() => local.stop());

test('the combat catalogue names every sample skill and monster, and answers 304', async () => {
  const get = (kind: string, etag = '') =>
    fetch(`${local.url}/Brevane/aion-2/combat/catalog/v1/${kind}.json`, {
      headers: { 'if-none-match': etag },
    });
  // The app takes icons only from the CDN that it was started with.
  const read = async (kind: string) =>
    JSON.parse((await (await get(kind)).text()).replaceAll(local.cdnOrigin, CDN_ORIGIN));
  const skills = skillCatalogDocument(await read('skills'))!;
  expect(Object.keys(skills)).toHaveLength(AION_SKILLS.length + 1);
  expect(Object.keys(npcCatalogDocument(await read('npcs'))!)).toHaveLength(AION_MONSTERS.length);
  expect(Object.keys(effectCatalogDocument(await read('effects'))!)).toHaveLength(
    AION_EFFECTS.length,
  );
  const icon = Object.values(skills)[0]!.icon!.replace(CDN_ORIGIN, local.cdnOrigin);
  expect((await fetch(icon)).headers.get('content-type')).toBe('image/svg+xml');

  const etag = (await get('npcs')).headers.get('etag')!;
  expect((await get('npcs', etag)).status).toBe(304);
});

test('the update feed offers the newest release of a channel', async () => {
  local.world.table(releases).update('latest', { version: '9.0.4' });
  local.world.table(releases).update('beta', { version: '9.1.0-beta.2' });
  const feed = async (name: string) =>
    (await fetch(`${local.url}/Brevane/desktop/${name}.yml`)).text();
  expect(await feed('latest')).toMatch(/^version: 9\.0\.4$/m);
  const beta = await feed('beta-linux');
  const file = /^path: (.+)$/m.exec(beta)?.[1];
  expect(file).toBe('Brevane-9.1.0-beta.2.AppImage');
  const download = await fetch(`${local.url}/Brevane/desktop/${file}`);
  const size = Number(/size: (\d+)/.exec(beta)?.[1]);
  expect((await download.arrayBuffer()).byteLength).toBe(size);
});

test.each(['/Brevane/nothing.json', '/..%2f..%2fpackage.json', '/%2e%2e/cdn.ts', '/%ff'])(
  '%s is not served',
  async (path) => {
    expect((await fetch(local.url + path)).status).toBe(404);
  },
);
