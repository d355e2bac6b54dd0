import { createHash } from 'node:crypto';
import { sampleMapRelease } from 'stand-ins/backend/map-release';
import { expect, test } from 'vitest';
import { acceptMapRelease } from '@/shared/readings/aion2-pet-map';
import { petMap, petMapRequest } from './aion2-pet-map';

const { body } = sampleMapRelease();
const sample = acceptMapRelease(JSON.parse(body.toString()));

test('the release is downloaded once, and again after a failure', async () => {
  let calls = 0;
  const request = async () => {
    calls += 1;
    return calls === 1 ? new Response(null, { status: 503 }) : new Response(new Uint8Array(body));
  };
  await expect(petMap({ request })).rejects.toThrow('Pet locations unavailable');
  const [one, other] = await Promise.all([petMap({ request }), petMap({ request })]);
  expect(one).toBe(other);
  expect(await petMap({ request })).toBe(one);
  expect([one.markers.length, calls]).toEqual([63_652, 2]);
});

test.each([
  [20_000_000, 'Pet map release mismatch'],
  [20_000_001, 'Pet map release too large'],
])('a body of %i bytes: %s', async (size, failure) => {
  const request = async () => new Response(new Uint8Array(size));
  await expect(petMapRequest({ request })).rejects.toThrow(failure);
});

test('another release is taken only under its own digest', async () => {
  const other = '{"version":2}';
  const digest = createHash('sha256').update(other).digest('hex');
  const request = async () => new Response(other);
  await expect(petMapRequest({ request, digest })).rejects.toThrow('Invalid map release envelope');
});

type Release = typeof sample;

test.each<[string, (release: Release) => object]>([
  ['Invalid map release envelope', ({ markers }) => ({ markers: markers.slice(1) })],
  ['Invalid map release envelope', ({ icons }) => ({ icons: icons.slice(1) })],
  ['Duplicate map worlds', ({ worlds }) => ({ worlds: [worlds[1], ...worlds.slice(1)] })],
  [
    'Invalid map world',
    ({ worlds }) => ({ worlds: [{ ...worlds[0], gameMaxX: 0 }, ...worlds.slice(1)] }),
  ],
  [
    'Invalid world image reference',
    ({ worlds }) => {
      const [first, ...rest] = worlds;
      return { worlds: [{ ...first, image: { ...first!.image, path: 'images/../a' } }, ...rest] };
    },
  ],
  [
    'Invalid map icon reference',
    ({ icons }) => ({ icons: [{ ...icons[0], path: 'icons/other.webp' }, ...icons.slice(1)] }),
  ],
  [
    'Incomplete or duplicated map icon table',
    ({ icons }) => ({ icons: [icons[1], ...icons.slice(1)] }),
  ],
  [
    'Invalid map marker',
    ({ markers, icons }) => ({
      markers: [{ ...markers[0], type: 'monster', icon: icons[1]!.path }, ...markers.slice(1)],
    }),
  ],
  [
    'Invalid map marker',
    ({ markers }) => ({ markers: [{ ...markers[0], points: [] }, ...markers.slice(1)] }),
  ],
  ['Invalid category count', () => ({ counts: { 1000: { ore: -1 } } })],
  ['Invalid category label', () => ({ categoryLabels: { ore: 5 } })],
])('%s', (failure, change) => {
  expect(() => acceptMapRelease({ ...sample, ...change(sample) })).toThrow(failure);
});
