import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import { expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '..');

/** The rooms a file may import from. A room that is not listed here is free to import anything. */
const MAY_IMPORT: Record<string, string[]> = {
  'src/main': ['src/main', 'src/shared', 'generated', 'data'],
  'src/bridge': ['src/bridge', 'src/shared'],
  'src/shared': ['src/shared'],
  'src/lib': ['src/lib', 'src/shared', 'generated', 'data'],
  'src/renderer': [
    'src/renderer',
    'src/lib',
    'src/shared',
    'src/bridge/api',
    'tessel',
    'generated',
    'data',
  ],
  'tessel/core': ['tessel/core'],
  'tessel/bindings': ['tessel'],
  generated: ['generated'],
};

const IMPORT = /\b(?:from|import)\s*\(?\s*'([^']+)'/g;

function within(path: string, room: string) {
  return path === room || path.startsWith(`${room}/`);
}

/** The source files below a folder, as paths from the project's folder. */
function sources(folder: string) {
  return readdirSync(join(ROOT, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file))
    .map((file) => `${folder}/${file.split(sep).join('/')}`);
}

/** Where an import leads, as a path from the project's folder; null for a package. */
function target(file: string, specifier: string) {
  if (specifier.startsWith('@/')) return `src/${specifier.slice(2)}`;
  if (/^(tessel|generated|data|stand-ins)\//.test(specifier)) return specifier;
  if (!specifier.startsWith('.')) return null;
  return relative(ROOT, join(ROOT, dirname(file), specifier))
    .split(sep)
    .join('/');
}

test('imports go one way between rooms', () => {
  const files = ['src', 'tessel', 'generated'].flatMap(sources);
  const strays = files.flatMap((file) => {
    const room = Object.keys(MAY_IMPORT).find((name) => within(file, name));
    if (!room || /\.test\.tsx?$/.test(file)) return [];
    return [...readFileSync(join(ROOT, file), 'utf8').matchAll(IMPORT)]
      .map(([, specifier]) => target(file, specifier ?? ''))
      .filter((path) => path && !MAY_IMPORT[room]?.some((allowed) => within(path, allowed)))
      .map((path) => `${file} imports ${path}`);
  });
  expect(strays).toEqual([]);
});

test('the core of the kit knows no framework', () => {
  const files = sources('tessel/core');
  const bound = files.filter((file) => /from 'react/.test(readFileSync(join(ROOT, file), 'utf8')));
  expect(bound).toEqual([]);
});

/** What a folder may build on: the floors below its own, from the ground up. */
const FLOORS = {
  'src/renderer/src/': [
    ['ui'],
    ['backend'],
    ['player', 'hud'],
    ['activities', 'aion2', 'guild', 'loot', 'notifications'],
    ['account', 'addons', 'character'],
    ['debug', 'market', 'timers'],
    ['guides', 'overlay-settings', 'today'],
    ['main-window', 'overlay'],
  ],
  'src/main/': [
    ['system'],
    ['account'],
    ['addon'],
    ['games'],
    ['capture', 'fights'],
    ['overlay', 'readings', 'support'],
    ['app'],
  ],
};

test.each(Object.entries(FLOORS))('the folders of %s stand on floors', (house, floors) => {
  const room = (path: string) => path.slice(house.length).split('/')[0] ?? '';
  const floor = (path: string) => floors.findIndex((rooms) => rooms.includes(room(path)));
  const strays = sources(house.slice(0, -1)).flatMap((file) => {
    // The first file of a house starts everything.
    const isFirst = !file.slice(house.length).includes('/');
    if (/\.test\.tsx?$/.test(file) || isFirst) return [];
    return [...readFileSync(join(ROOT, file), 'utf8').matchAll(IMPORT)]
      .map(([, specifier]) => target(file, specifier ?? '') ?? '')
      .filter((path) => path.startsWith(house) && room(path) !== room(file))
      .filter((path) => floor(path) >= floor(file))
      .map((path) => `${file} imports ${path}`);
  });
  expect(strays).toEqual([]);
});

test('the pages reach the backend through one door', () => {
  const strays = sources('src/renderer/src').filter((file) => {
    if (/\.test\.tsx?$/.test(file) || within(file, 'src/renderer/src/backend')) return false;
    const imports = readFileSync(join(ROOT, file), 'utf8').matchAll(IMPORT);
    return [...imports].some(([, specifier]) => specifier?.startsWith('convex/'));
  });
  expect(strays).toEqual([]);
});
