import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { MapMarker, MapRelease, MapWorld } from '@/shared/readings/aion2-pet-map';
import { openOverlayBridge } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';

const SIDE = 1000;
const LAND = `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}"><rect width="${SIDE}" height="${SIDE}" fill="rgb(0,0,255)"/></svg>`;

// Pictures of the map are read from the network, which a test has none of.
const pictures = new Map<string, string>();
vi.mock('@/shared/readings/aion2-pet-map', async (original) => ({
  ...(await original<typeof import('@/shared/readings/aion2-pet-map')>()),
  mapImageUrl: ({ id }: MapWorld) => pictures.get(id) ?? 'data:,',
}));
const { SpawnMap } = await import('./spawn-map');

const world = (id: string, name: string): MapWorld => ({
  id,
  name,
  group: 'pvp',
  gameMinX: 0,
  gameMaxX: SIDE,
  gameMinY: 0,
  gameMaxY: SIDE,
  tileMinLng: 0,
  tileMaxLng: SIDE,
  tileMinLat: 0,
  tileMaxLat: SIDE,
  image: { path: `images/${id}.webp`, sha256: '', bytes: 1 },
});

const spawns = (worldId: string, ...points: MapMarker['points']): MapMarker => ({
  id: worldId,
  name: 'Moth',
  worldId,
  type: 'monster',
  category: 'monster',
  points,
});

const release = {
  worlds: [world('20', 'Vale'), world('22', 'Shore')],
  markers: [spawns('22', [500, 500]), spawns('20', [100, 100], [200, 200])],
} as MapRelease;

const ownPetMap = vi.fn(async () => release);
openOverlayBridge({ ownPetMap });

beforeEach(() => {
  ownPetMap.mockClear();
  pictures.set('20', LAND).set('22', LAND);
});

function show(markers: (map: MapRelease) => MapMarker[], zoom = 1) {
  return render(
    openPageBackend().around(
      <div style={{ width: 400, height: 460, display: 'flex', color: 'white', zoom }}>
        <SpawnMap label="Moth" markers={markers} />
      </div>,
    ),
  );
}

const all = ({ markers }: MapRelease) => markers;
const map = () => page.getByRole('img').element() as HTMLCanvasElement;

/** Where the drawing's middle row is no land: the columns of the spawn in the middle. */
function middleSpawn() {
  const { width, height } = map();
  const row = map()
    .getContext('2d')!
    .getImageData(0, Math.round(height / 2), width, 1).data;
  return Array.from({ length: width }, (_, column) => column).filter(
    (column) => row[column * 4]! > 20,
  );
}

test('spawns are shown on their world, near or with the whole map, and follow the mouse', async () => {
  await show(all);
  await expect.element(page.getByRole('img', { name: 'Moth spawns on Shore' })).toBeVisible();
  const { width } = map();
  await vi.waitFor(() => expect(middleSpawn().length).toBeGreaterThan(width / 60));
  expect(middleSpawn().length).toBeLessThan(width / 20);

  await userEvent.dragAndDrop(page.getByRole('img'), page.getByRole('img'), {
    sourcePosition: { x: 200, y: 200 },
    targetPosition: { x: 200, y: 260 },
  });
  await vi.waitFor(() => expect(middleSpawn()).toEqual([]));
  await page.getByRole('button', { name: 'Spawns' }).click();
  await vi.waitFor(() => expect(middleSpawn().length).toBeGreaterThan(width / 60));
  await page.getByRole('button', { name: 'Whole map' }).click();
  await vi.waitFor(() => expect(middleSpawn().length).toBeGreaterThan(width / 60));

  await page.getByRole('button', { name: 'Vale' }).click();
  await expect.element(page.getByRole('img', { name: 'Moth spawns on Vale' })).toBeVisible();
});

test('in a window that is drawn larger, the map stays under the mouse too', async () => {
  await show(all, 1.5);
  await vi.waitFor(() => expect(middleSpawn()).not.toEqual([]));
  const [before] = middleSpawn();
  await userEvent.dragAndDrop(page.getByRole('img'), page.getByRole('img'), {
    sourcePosition: { x: 300, y: 300 },
    targetPosition: { x: 400, y: 300 },
  });
  await vi.waitFor(() =>
    expect(middleSpawn()[0]! - before!).toBeCloseTo(100 * devicePixelRatio, -1),
  );
});

test('a picture that is missing spoils no other world', async () => {
  pictures.delete('22');
  await show(all);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Map image unavailable.');
  await page.getByRole('button', { name: 'Vale' }).click();
  await expect.element(page.getByRole('img')).toBeVisible();
});

test('a map without spawns says so, and one that fails can be asked for again', async () => {
  ownPetMap.mockRejectedValueOnce(new Error('offline')).mockRejectedValueOnce(new Error('offline'));
  await show(() => []);
  await expect
    .element(page.getByRole('alert'), { timeout: 4000 })
    .toHaveTextContent('Map unavailable.');
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('No spawn points on our maps for this.')).toBeVisible();
});
