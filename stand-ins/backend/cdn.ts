import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname, join, normalize, sep } from 'node:path';
import { WOW_FOREVER_RECIPE_ICON_PATH } from '@/lib/wow-forever-recipes';
import { MAP_BASE } from '@/shared/readings/aion2-pet-map';
import { samplePetName } from '../catalogues/sample-pets';
import { sampleItemOfIcon } from '../catalogues/sample-recipes';
import { allowanceIcon } from './allowance-icons';
import { gameIconDrawing } from './game-icons';
import { sampleMapRelease } from './map-release';
import { abilityPicture } from './pictures/abilities';
import { gameEmblem } from './pictures/games';
import { petPicture } from './pictures/pets';
import type { Call, Reply } from './server/http';
import { sampleCatalog } from './world/combat-catalog';
import { itemDrawing } from './world/item-pictures';
import type { Rarity } from './world/names';
import { releases } from './world/releases';
import type { Store } from './world/store';

interface CdnRequest {
  call: Call;
  store: Store;
  /** What the path holds in place of the star. */
  part: string;
}

const ICONS = 'Brevane/aion-2/combat/icons/';

function catalogue(kind: 'skills' | 'npcs' | 'effects') {
  return ({ call }: CdnRequest): Reply => ({
    body: { version: 1, [kind]: sampleCatalog(`${call.url.origin}/${ICONS}`)[kind] },
  });
}

function installer(version: string) {
  return Buffer.from(`A sample release of Brevane ${version}: nothing to install.\n`);
}

/** The feed of one update channel; `part` is "", "-mac" or "-linux". */
function updateFeed(channel: string) {
  return ({ store, part }: CdnRequest): Reply => {
    const { version, releasedAt } = store.table(releases).get(channel)!;
    const file = `Brevane-${version}${{ '-mac': '.zip', '-linux': '.AppImage' }[part] ?? '.exe'}`;
    const bytes = installer(version);
    const sha512 = createHash('sha512').update(bytes).digest('base64');
    const lines = [
      `version: ${version}`,
      'files:',
      `  - url: ${file}`,
      `    sha512: ${sha512}`,
      `    size: ${bytes.length}`,
      `path: ${file}`,
      `sha512: ${sha512}`,
      `releaseDate: '${new Date(releasedAt).toISOString()}'`,
    ];
    return { headers: { 'content-type': 'text/yaml' }, body: `${lines.join('\n')}\n` };
  };
}

function drawing(body: string): Reply {
  return { headers: { 'content-type': 'image/svg+xml' }, body };
}

/** A sky over hills, behind a class's talents. */
function scenery(number: number): Reply {
  const hue = (number * 67) % 360;
  const body = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 330" preserveAspectRatio="none"><rect width="300" height="330" fill="hsl(${hue} 30% 16%)"/><path d="M0 210 80 140l70 60 60-90 90 110v110H0z" fill="hsl(${hue} 34% 22%)"/><path d="M0 270l110-60 90 50 100-40v110H0z" fill="hsl(${hue} 36% 12%)"/></svg>`;
  return drawing(body);
}

/** Of an item that the local world made up, else a sign. */
function recipeIcon({ part }: CdnRequest): Reply {
  const [name, quality] = sampleItemOfIcon(Number(part)) ?? [];
  return drawing(name ? itemDrawing({ name, rarity: quality as Rarity }) : abilityPicture(part));
}

/** Of a skill, an effect or a talent, by the words of its name. */
function abilityIcon({ part }: Pick<CdnRequest, 'part'>): Reply {
  return drawing(abilityPicture(part.replaceAll(/[-_]/g, ' ')));
}

function gameIcon({ part }: CdnRequest): Reply {
  const body = gameIconDrawing(part);
  return body ? drawing(body) : abilityIcon({ part });
}

function mapPicture(folder: 'images' | 'icons') {
  return ({ part }: CdnRequest): Reply | null => {
    const body = sampleMapRelease().pictures.get(`${folder}/${part}.webp`);
    return body ? drawing(body) : null;
  };
}

/** The later revisions of the talents use the first one's pictures too. */
const TALENT_ART = 'Brevane/world-of-warcraft-forever/talents/demo-2026-09-13';

/** Named after the digest that the app expects of the release. */
const MAP_FOLDER = new URL(MAP_BASE).pathname.slice(1);

/**
 * What the CDN makes up, by path; one star stands for any part of a name. Everything else comes
 * from the files in `cdn/`. Entity tags are added to all of it.
 */
const routes: Record<string, (request: CdnRequest) => Reply | null> = {
  'Brevane/desktop/latest*.yml': updateFeed('latest'),
  'Brevane/desktop/beta*.yml': updateFeed('beta'),
  'Brevane/desktop/Brevane-*': ({ part }) => ({
    body: installer(part.replace(/\.(exe|zip|AppImage)$/, '')),
  }),
  'Brevane/aion-2/combat/catalog/v1/skills.json': catalogue('skills'),
  'Brevane/aion-2/combat/catalog/v1/npcs.json': catalogue('npcs'),
  'Brevane/aion-2/combat/catalog/v1/effects.json': catalogue('effects'),
  [`${ICONS}*.svg`]: abilityIcon,
  'Brevane/aion-2/pets/*-v1.webp': ({ part }) =>
    drawing(petPicture(samplePetName(Number(part)) ?? '')),
  'Brevane/aion-2/brand/*.webp': () => drawing(gameEmblem('aion-2')),
  'Brevane/world-of-warcraft-forever/brand/*.webp': () => drawing(gameEmblem('wow-forever')),
  [`${WOW_FOREVER_RECIPE_ICON_PATH}/*.webp`]: recipeIcon,
  [`${TALENT_ART}/icons/*.jpg`]: abilityIcon,
  [`${TALENT_ART}/backgrounds/*.jpg`]: ({ part }) => scenery(Number(part)),
  'images/wow/icons/large/*.jpg': gameIcon,
  'Brevane/aion-2/items/assets/Game/UI/Resource/Texture/Item/ETC/*.webp': ({ part }) =>
    drawing(allowanceIcon(part)),
  [`${MAP_FOLDER}map.json`]: () => ({ body: sampleMapRelease().body }),
  [`${MAP_FOLDER}images/*.webp`]: mapPicture('images'),
  [`${MAP_FOLDER}icons/*.webp`]: mapPicture('icons'),
};

const TYPES: Record<string, string> = {
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.jpg': 'image/jpeg',
};

/** Beside this file, or where it lay before the server was built into `out/backend/`. */
const FOLDER = [
  join(import.meta.dirname, 'cdn'),
  join(import.meta.dirname, '../../stand-ins/backend/cdn'),
].find(existsSync);

async function file(path: string): Promise<Reply | null> {
  const inside = normalize(path);
  if (!FOLDER || inside.startsWith('..') || inside.startsWith(sep)) return null;
  const body = await readFile(join(FOLDER, inside)).catch(() => null);
  const type = TYPES[extname(inside)] ?? 'application/octet-stream';
  return body && { headers: { 'content-type': type }, body };
}

function made(path: string, request: Omit<CdnRequest, 'part'>) {
  for (const [pattern, route] of Object.entries(routes)) {
    const [start, end] = pattern.split('*') as [string, string?];
    const fits = end === undefined ? path === start : path.startsWith(start) && path.endsWith(end);
    if (!fits || path.length < pattern.length - 1) continue;
    const part = end === undefined ? '' : path.slice(start.length, path.length - end.length);
    if (!part.includes('/')) return route({ ...request, part });
  }
  return null;
}

/** The CDN's folders. Null when there is nothing at the path. */
export async function serveCdn(call: Call, store: Store): Promise<Reply | null> {
  if (call.method !== 'GET') return null;
  let path: string;
  try {
    path = decodeURIComponent(call.url.pathname.slice(1));
  } catch {
    return null;
  }
  const reply = made(path, { call, store }) ?? (await file(path));
  if (!reply) return null;
  const body =
    typeof reply.body === 'string' || Buffer.isBuffer(reply.body)
      ? reply.body
      : JSON.stringify(reply.body);
  const etag = `"${createHash('sha256').update(body).digest('hex').slice(0, 32)}"`;
  const headers = {
    'content-type': 'application/json',
    ...reply.headers,
    etag,
    'access-control-allow-origin': '*',
    'cache-control': 'no-cache',
  };
  if (call.headers['if-none-match'] === etag) return { status: 304, headers };
  return { headers, body };
}
