/*
 * Checks the sample map release against what the app expects: its digest, size and shape, and its
 * delivery by the CDN of a started local world.
 */
import { expect, test } from 'vitest';
import { buildSettings, CDN_ORIGIN } from '@/shared/build-settings';
import {
  acceptMapRelease,
  MAP_BASE,
  mapIconUrl,
  mapImageUrl,
} from '@/shared/readings/aion2-pet-map';
import { sampleMapRelease } from './map-release';
import { startWorld } from './start-world';

test('the sample release is the one that the app expects', () => {
  const { body, digest } = sampleMapRelease();
  expect(digest, 'SAMPLE_MAP_DIGEST in src/shared/build-settings.ts').toBe(
    buildSettings.petMapDigest,
  );
  expect(body.length).toBeLessThan(20_000_000);
  const release = JSON.parse(body.toString());
  expect(acceptMapRelease(release)).toEqual(release);
});

test('the local CDN serves the release with its pictures', async () => {
  const local = await startWorld();
  // The app's addresses name the real CDN, so the origin is swapped for the local one and the path
  // stays as the app made it.
  const get = (address: string) => fetch(address.replace(CDN_ORIGIN, local.cdnOrigin));
  const { worlds, icons } = await (await get(`${MAP_BASE}map.json`)).json();
  for (const address of [mapImageUrl(worlds[0]), mapIconUrl(icons[1])]) {
    // The image paths end in .webp though the pictures are SVG, so the type has to follow the
    // content.
    expect((await get(address)).headers.get('content-type')).toBe('image/svg+xml');
  }
  expect((await get(`${MAP_BASE}images/9.webp`)).status).toBe(404);
  await local.stop();
});
