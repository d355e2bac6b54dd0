import { expect, test } from 'vitest';
import { aion2MapToolPath, OVERLAY_TOOL_GAMES, toolByPath, toolGameNamed } from './overlay-tools';

test.each([
  ['/tools/aion-2/map', 'Map'],
  [aion2MapToolPath('eu'), 'Map'],
  ['/tools/wow-forever/talents', 'Talents'],
  ['/tools/aion-2/map?region=EU', undefined],
  ['/tools/aion-2/map?region=', undefined],
  ['/tools/aion-2/map?region=eu&x=1', undefined],
  ['/tools/aion-2/map/', undefined],
  ['/tools/aion-2/armory?region=eu', undefined],
  ['/tools/aion-2', undefined],
])('%s opens %s', (path, label) => {
  expect(toolByPath(path)?.label).toBe(label);
});

test.each([
  ['AION 2', 'aion-2'],
  ['tl', 'throne-and-liberty'],
  ['World of Warcraft Classic', 'wow-classic'],
  ['World of Warcraft', undefined],
  ['Throne & Liberty', undefined],
  ['', undefined],
  [null, undefined],
])('the tools of %s are those of %s', (name, slug) => {
  expect(toolGameNamed(name)?.slug).toBe(slug);
});

test('every path names its game', () => {
  for (const { slug, tools } of OVERLAY_TOOL_GAMES)
    for (const { path } of tools) expect(path.split('/')[2]).toBe(slug);
});
