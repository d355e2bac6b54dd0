import { ConvexError } from 'convex/values';
import { characters } from 'stand-ins/backend/world/characters';
import { memberships } from 'stand-ins/backend/world/guilds';
import { memberLocations, sharingChoices } from 'stand-ins/backend/world/locations';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { openGuildPage } from '../../../../../tests/support/guild-page';
import type { PageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { LeavingMap, leaveMaps, rememberPlayed } from './characters-on-maps';
import { between } from './map-flight';
import { MapPage } from './map-page';
import { ShareLocation } from './share-location';

let sharing = true;
const bridge = {
  detectAddonInstall: async () => ({ found: true, path: '/game', addonsPath: '/game/AddOns' }),
  getInstalledStatus: async () => ({ installed: true, version: '1.0.0' }),
  locationSharing: async () => sharing,
  chooseLocationSharing: vi.fn(async (on: boolean) => {
    sharing = on;
    return on;
  }),
};
window.bvVantor = bridge as unknown as VantorBridge;

beforeEach(async () => {
  sharing = true;
  localStorage.clear();
  vi.clearAllMocks();
  await page.viewport(1100, 700);
});

async function openMap(prepare?: (backend: PageBackend) => void) {
  const { backend } = await openGuildPage(<MapPage />, { prepare });
  return backend;
}

const MINUTE = 60_000;

/** Leaves only these on the map, by character and how many minutes ago. */
function only(places: Record<string, [uiMapId: number, x: number, y: number, minutes: number]>) {
  return ({ table }: PageBackend) => {
    const locations = table(memberLocations);
    for (const { id } of locations.all()) locations.remove(id);
    for (const [id, [uiMapId, x, y, minutes]] of Object.entries(places)) {
      const heardAt = Date.now() - minutes * MINUTE;
      locations.insert({ id, guildId: 'longway', spot: { uiMapId, x, y }, heardAt });
    }
  };
}

const TWO = only({ wow0: [1454, 0.5, 0.5, 2], wow3: [1434, 0.5, 0.5, 60] });

const map = page.getByRole('application');
const pin = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}, .*, seen `) });
const aside = page.getByRole('complementary');
const button = (name: string) => page.getByRole('button', { name, exact: true });

function middle(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

/** The width of the coarsest tile shows how near the map is. */
const zoom = () => map.element().querySelector('img')!.getBoundingClientRect().width;

const drag = (dx: number, dy: number) =>
  userEvent.dragAndDrop(map, map, {
    sourcePosition: { x: 300, y: 200 },
    targetPosition: { x: 300 + dx, y: 200 + dy },
    steps: 5,
  });

test('a member chosen in the list is shown from near', async () => {
  const backend = await openMap(TWO);
  const { name } = backend.table(characters).get('wow3')!;
  await expect.element(pin('Mirawen')).toBeVisible();
  await expect.element(aside.getByRole('region', { name: 'Earlier' })).toHaveTextContent(name);
  const before = zoom();
  await aside.getByRole('button', { name: new RegExp(name) }).click();
  await expect.element(pin(name)).toHaveAttribute('aria-pressed', 'true');
  await expect.poll(zoom).toBeGreaterThan(before * 4);
  await expect.poll(() => middle(pin(name).element())).toEqual(middle(map.element()));
  await map.click({ position: { x: 20, y: 100 } });
  await expect.element(pin(name)).toHaveAttribute('aria-pressed', 'false');

  await aside.getByRole('button', { name: /Mirawen/ }).click();
  await expect.poll(() => middle(pin('Mirawen').element())).toEqual(middle(map.element()));
  // The keyboard reaches those far outside, and takes the map along without moving its frame.
  const frame = middle(map.element());
  (pin(name).element() as HTMLElement).focus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}');
  await expect.element(pin(name)).toHaveFocus();
  await expect.poll(() => middle(pin(name).element())).toEqual(frame);
  expect(middle(map.element())).toEqual(frame);
});

test('the map moves with the pointer, the wheel and the keys, never past the world', async () => {
  await openMap(TWO);
  await expect.element(pin('Mirawen')).toBeVisible();
  await button('Zoom in').click();
  const start = middle(pin('Mirawen').element());
  await drag(60, 30);
  const moved = middle(pin('Mirawen').element());
  expect([moved.x - start.x, moved.y - start.y]).toEqual([60, 30]);

  await map.click({ position: { x: 300, y: 300 } });
  await userEvent.keyboard('{ArrowRight}');
  expect(middle(pin('Mirawen').element()).x).toBe(moved.x - 80);
  const near = zoom();
  const appZoom = { key: '+', metaKey: true, bubbles: true, cancelable: true };
  expect(map.element().dispatchEvent(new KeyboardEvent('keydown', appZoom))).toBe(true);
  const wheel = new WheelEvent('wheel', { deltaY: -100, bubbles: true, cancelable: true });
  map.element().dispatchEvent(wheel);
  expect(wheel.defaultPrevented).toBe(true);
  await expect.poll(() => zoom() / near).toBeCloseTo(1.197, 2);

  await button('Whole world').click();
  const { width } = map.element().getBoundingClientRect();
  const covered = () => {
    const tiles = [...map.element().querySelectorAll('img')].map((tile) =>
      tile.getBoundingClientRect(),
    );
    const { left, right, top, bottom } = map.element().getBoundingClientRect();
    return (
      Math.min(...tiles.map((tile) => tile.left)) <= left + 0.5 &&
      Math.max(...tiles.map((tile) => tile.right)) >= right &&
      Math.min(...tiles.map((tile) => tile.top)) <= top + 0.5 &&
      Math.max(...tiles.map((tile) => tile.bottom)) >= bottom
    );
  };
  await expect.poll(covered).toBe(true);
  await page.viewport(1500, 1000);
  await expect.poll(() => map.element().getBoundingClientRect().width).toBeGreaterThan(width);
  await expect.poll(covered).toBe(true);
});

test('a crowd opens when it is pressed, and the search narrows the map', async () => {
  const backend = await openMap(
    only({
      wow2: [1454, 0.5, 0.5, 2],
      wow3: [1454, 0.6, 0.5, 1],
      wow4: [1454, 0.5, 0.6, 3],
      wow5: [1434, 0.5, 0.5, 1],
      wow6: [9999, 0.5, 0.5, 1],
    }),
  );
  const crowd = page.getByRole('button', { name: /^3 guildmates here/ });
  await expect.element(crowd).toBeVisible();
  (crowd.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(crowd).not.toBeInTheDocument();
  const name = (id: string) => backend.table(characters).get(id)!.name;
  await expect.element(pin(name('wow3'))).toHaveFocus();
  // The first one stands alone long before the others do.
  await expect.element(pin(name('wow2'))).toBeVisible();
  await expect.element(pin(name('wow4'))).toBeVisible();
  await expect.element(aside.getByText('4', { exact: true })).toBeVisible();

  const search = page.getByRole('searchbox');
  await userEvent.fill(search, ' orgri');
  await expect.poll(() => aside.getByRole('listitem').elements().length).toBe(3);
  await userEvent.fill(search, 'nowhere');
  await expect.element(aside).toHaveTextContent('on the map matches “nowhere”.');
  await aside.getByRole('button', { name: 'Clear search' }).click();
  await expect.poll(() => aside.getByRole('listitem').elements().length).toBe(4);
});

test('a pair in one street is told apart by one press', async () => {
  const backend = await openMap(only({ wow2: [1454, 0.5, 0.5, 2], wow3: [1454, 0.536, 0.5, 2] }));
  await page.getByRole('button', { name: /^2 guildmates here/ }).click();
  for (const id of ['wow2', 'wow3']) {
    await expect.element(pin(backend.table(characters).get(id)!.name)).toBeVisible();
  }
});

test('those who share one spot are shown one after another', async () => {
  const spot: [number, number, number, number] = [1454, 0.5, 0.5, 2];
  const backend = await openMap(
    only({ wow2: spot, wow3: spot, wow4: spot, wow5: [1434, 0, 0, 2] }),
  );
  const crowd = (size: number) =>
    page.getByRole('button', { name: `${size} guildmates here.`, exact: true });
  await expect.element(crowd(3)).toBeVisible();
  const before = zoom();
  (crowd(3).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(zoom).toBeGreaterThan(before * 3);
  for (const id of ['wow2', 'wow3', 'wow4']) {
    const member = pin(backend.table(characters).get(id)!.name);
    await expect.element(member).toHaveAttribute('aria-pressed', 'true');
    if (id === 'wow2') await expect.element(member).toHaveFocus();
    await crowd(2).click();
  }
});

test('who shares no more is taken off the map, however long that takes', async () => {
  const { backend, view } = await openGuildPage(<MapPage />, { prepare: TWO });
  const toggle = page.getByRole('switch', { name: 'Share my location' });
  await expect.element(toggle).toBeChecked();
  await toggle.click();
  await expect.element(page.getByText("Off. You're no longer on the map")).toBeVisible();
  await expect.element(pin('Mirawen')).not.toBeInTheDocument();
  expect(sharing).toBe(false);
  const mend = backend.fail('guildMap/locations:startSharing');
  await toggle.click();
  await expect.element(page.getByText("Couldn't change it. Try again.")).toBeVisible();
  await expect.element(toggle).not.toBeChecked();
  mend();
  await toggle.click();
  await expect.element(page.getByText('Shows your guild after your next /reload')).toBeVisible();

  const connect = backend.disconnect();
  await toggle.click();
  await expect.element(page.getByText('Taking you off the map…')).toBeVisible();
  await expect.element(toggle).not.toBeChecked();
  expect(sharing).toBe(false);
  // The app is closed, and opened again once there is a connection.
  await view.unmount();
  connect();
  const shares = () => backend.table(sharingChoices).get('wow0')?.shares;
  expect(shares()).toBe(true);
  await render(backend.around(<LeavingMap />));
  await expect.poll(shares).toBe(false);
});

test('one choice takes all of a player’s characters off the map, and back', async () => {
  const alt = { guildId: 'longway', characterId: 'wow3' };
  rememberPlayed(alt);
  const { backend, view } = await openGuildPage(<MapPage />, {
    prepare(prepared) {
      TWO(prepared);
      prepared.table(memberships).update('longway-wow3', { accountId: 'mira' });
    },
  });
  const toggle = page.getByRole('switch', { name: 'Share my location' });
  const shares = () => ['wow0', 'wow3'].map((id) => backend.table(sharingChoices).get(id)?.shares);
  await expect.element(toggle).toBeChecked();
  await toggle.click();
  await expect.element(page.getByText('No one is on the map yet')).toBeVisible();
  await expect.poll(shares).toEqual([false, false]);
  await view.rerender(backend.around(<ShareLocation {...alt} characterName="Alt" />));
  await toggle.click();
  await expect.poll(shares).toEqual([true, true]);
});

test('who is refused to leave the map is taken off it later, and can share with another guild', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  leaveMaps({ guildId: 'lanterns', characterId: 'wow0' });
  const backend = await openMap(TWO);
  const toggle = page.getByRole('switch', { name: 'Share my location' });
  await expect.element(toggle).toBeEnabled();
  const refusal = new ConvexError({ code: 'TOO_MANY_REQUESTS' });
  const mend = backend.fail('guildMap/locations:stopSharing', refusal);
  await toggle.click();
  await expect.element(page.getByText('Taking you off the map…')).toBeVisible();
  mend();
  await vi.waitFor(() => {
    vi.advanceTimersByTime(60_000);
    expect(backend.table(sharingChoices).get('wow0')?.shares).toBe(false);
  });
});

test('a map without anybody on it says why', async () => {
  await openMap(only({}));
  await expect.element(aside).toHaveTextContent("You'll appear after your next /reload.");
  await expect.element(button('Show everyone')).toBeDisabled();
});

test('a map that failed to load stays while it is asked for again', async () => {
  let mend = () => {};
  const backend = await openMap((prepared) => {
    const refusal = new ConvexError({ code: 'FORBIDDEN' });
    mend = prepared.fail('guildMap/locations:memberLocations', refusal);
  });
  await expect.element(aside).toHaveTextContent("Couldn't load the map");
  mend();
  const answer = backend.hold('guildMap/locations:memberLocations');
  await button('Try again').click();
  await expect.element(aside).toHaveTextContent("Couldn't load the map");
  answer();
  await expect.element(aside).toHaveTextContent('In the last 15 minutes');
});

test('a flight ends where it should, with an even zoom', () => {
  const from = { center: { u: 0, v: 0 }, width: 1000 };
  const to = { center: { u: 1, v: 0.5 }, width: 4000 };
  expect(between(from, to, 0)).toEqual({ ...from, width: expect.closeTo(1000) });
  expect(between(from, to, 1)).toEqual({ ...to, width: expect.closeTo(4000) });
  expect(between(from, to, 0.5)).toEqual({
    center: { u: 0.5, v: 0.25 },
    width: expect.closeTo(2000),
  });
});
