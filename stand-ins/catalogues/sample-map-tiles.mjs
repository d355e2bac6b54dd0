import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { flatWebp } from './flat-webp.mjs';

/**
 * @typedef {{ u: number, v: number, halfU: number, halfV: number, colour: number }} Island
 * @typedef {[name: string, left: number, right: number, top: number, bottom: number]} Zone
 */

const ZONES = '../../src/renderer/src/guild/map/wow-forever-map-zones.json';
/** Two maps of each continent, which aren't the shape of their land. */
const CONTINENTS = ['1414', '1415', '1463', '1464'];

const TILE = 256;
const COLUMNS = 6;
const LEVELS = 4;
const ASPECT = 1.5;

const [SEA, SHALLOWS, COAST] = [0, 1, 2];
const ZONE_COLOURS = 20;

/** @type {import('./flat-webp.mjs').Colour[]} */
const COLOURS = [
  [24, 42, 60],
  [43, 70, 88],
  [120, 112, 84],
  ...Array.from({ length: ZONE_COLOURS }, (_, index) => {
    const turn = (index * 0.38) % 1;
    const green = 96 + 28 * Math.abs(Math.sin(index));
    return /** @type {import('./flat-webp.mjs').Colour} */ (
      [82 + 60 * turn, green, 66 + 30 * (1 - turn)].map(Math.round)
    );
  }),
];

/** @returns {Island} */
function island(
  /** @type {Zone} */ [, left, right, top, bottom],
  /** @type {number} */ colour,
  grown = 0,
) {
  return {
    u: (left + right) / 2,
    v: (top + bottom) / 2,
    halfU: (right - left) / 2 + grown,
    halfV: (bottom - top) / 2 + grown * ASPECT,
    colour,
  };
}

/** Every zone of the world, in its own colour. The later ones lie over the earlier ones. */
function islands() {
  /** @type {Record<string, Zone>} */
  const table = JSON.parse(readFileSync(join(import.meta.dirname, ZONES), 'utf8'));
  const area = (/** @type {Zone} */ [, left, right, top, bottom]) =>
    (right - left) * (bottom - top);
  const zones = Object.entries(table)
    .filter(([id]) => !CONTINENTS.includes(id))
    .map(([, zone]) => zone)
    .sort((one, other) => area(other) - area(one));
  return [
    ...zones.map((zone) => island(zone, SHALLOWS, 0.006)),
    ...zones.map((zone) => island(zone, COAST, 0.003)),
    ...zones.map((zone, index) => island(zone, COAST + 1 + (index % ZONE_COLOURS))),
  ];
}

/**
 * One line of pixels of a tile.
 * @param {Island[]} shapes
 * @param {number} across the world's width in pixels
 * @param {number} left
 * @param {number} v
 */
function pixelRow(shapes, across, left, v) {
  const pixels = new Uint8Array(TILE).fill(SEA);
  for (const { u, v: middle, halfU, halfV, colour } of shapes) {
    const distance = Math.abs(v - middle) / halfV;
    if (distance >= 1) continue;
    const reach = halfU * (1 - distance ** 4) ** 0.25;
    const [start, end] = [u - reach, u + reach].map((at) => Math.round(at * across) - left);
    pixels.fill(colour, Math.max(0, start), Math.max(0, end));
  }
  /** @type {import('./flat-webp.mjs').PixelRow} */
  const runs = [];
  for (const colour of pixels) {
    const last = runs.at(-1);
    if (last?.colour === colour) last.length += 1;
    else runs.push({ colour, length: 1 });
  }
  return runs;
}

/**
 * @param {Island[]} world
 * @param {number} level
 * @param {number} column
 * @param {number} row
 */
function sampleTile(world, level, column, row) {
  const across = COLUMNS * TILE * 2 ** level;
  const down = across / ASPECT;
  const [left, top] = [column * TILE, row * TILE];
  const near = world.filter(({ u, v, halfU, halfV }) => {
    const [west, east] = [(u - halfU) * across, (u + halfU) * across];
    const [north, south] = [(v - halfV) * down, (v + halfV) * down];
    return east > left && west < left + TILE && south > top && north < top + TILE;
  });
  const rows = Array.from({ length: TILE }, (_, y) =>
    pixelRow(near, across, left, (top + y + 0.5) / down),
  );
  return flatWebp(COLOURS, rows, TILE);
}

const ADDRESS = /\/wow-forever\/map\/(\d)\/(\d+)\/(\d+)\.webp$/;

/**
 * Plain tiles in place of the game's map of the world, with every zone where the table has it. A
 * build for the local world brings them along; the server for edits draws them on demand.
 *
 * @type {import('vite').Plugin}
 */
export const sampleMapTiles = {
  name: 'brevane-sample-map-tiles',
  configureServer({ middlewares }) {
    const world = islands();
    middlewares.use((request, response, next) => {
      const place = ADDRESS.exec(request.url ?? '');
      if (!place) return next();
      const [level, column, row] = place.slice(1).map(Number);
      response.setHeader('content-type', 'image/webp').end(sampleTile(world, level, column, row));
    });
  },
  writeBundle({ dir = '' }) {
    const world = islands();
    for (let level = 0; level < LEVELS; level++) {
      const columns = COLUMNS * 2 ** level;
      for (let column = 0; column < columns; column++) {
        const folder = join(dir, `wow-forever/map/${level}/${column}`);
        mkdirSync(folder, { recursive: true });
        for (let row = 0; row < columns / ASPECT; row++) {
          writeFileSync(join(folder, `${row}.webp`), sampleTile(world, level, column, row));
        }
      }
    }
  },
};
