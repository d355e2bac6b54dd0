import { boundedBody } from '@/main/system/bounded-reads';
import { sha256 } from '@/main/system/sha256';
import { buildSettings } from '@/shared/build-settings';
import { acceptMapRelease, MAP_BASE, type MapRelease } from '@/shared/readings/aion2-pet-map';

const REQUEST_MS = 30_000;
const MAX_BYTES = 20_000_000;

export interface PetMapOptions {
  request?: typeof fetch;
  digest?: string;
}

/** Downloads the world maps that this build was made for. */
export async function petMapRequest(options: PetMapOptions = {}): Promise<MapRelease> {
  const { request = fetch, digest = buildSettings.petMapDigest } = options;
  const response = await request(`${MAP_BASE}map.json`, {
    redirect: 'error',
    signal: AbortSignal.timeout(REQUEST_MS),
  });
  if (!response.ok) throw new Error('Pet locations unavailable');
  const body = await boundedBody(response, MAX_BYTES);
  if (!body) throw new Error('Pet map release too large');
  if (sha256(body) !== digest) throw new Error('Pet map release mismatch');
  return acceptMapRelease(JSON.parse(body.toString('utf8')));
}

let release: Promise<MapRelease> | null = null;

/** The world maps, downloaded once for everybody; after a failure the next call tries again. */
export function petMap(options?: PetMapOptions): Promise<MapRelease> {
  release ??= petMapRequest(options).catch((error) => {
    release = null;
    throw error;
  });
  return release;
}
