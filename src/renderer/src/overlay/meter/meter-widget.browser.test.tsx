import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay.css';
import type { OverlayBridge } from '@/bridge/api';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterHudStatus, meterInspection } from '@/shared/fights/meter-hud-status';
import type { DisplayRect } from '@/shared/overlay/overlay';
import { EMPTY_PVP_STATUS } from '@/shared/readings/aion2-pvp-status';
import { recordStatuses } from '../../../../../tests/support/live-meter';
import { openOverlayBridge } from '../../../../../tests/support/overlay-bridge';
import { OverlayAround } from '../../../../../tests/support/overlay-meter';
import type { MeterPreferences } from '../../hud/use-meter-preferences';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { HealingWindow } from './healing-window';
import { MeterWidget } from './meter-widget';

const PREFERENCES = 'bv-overlay:damage-meter-preferences';

const [fight] = recordStatuses({ from: 60_000, until: 60_001 }) as [MeterStatus];
const over: MeterStatus = {
  ...fight,
  party: { ...fight.party!, state: 'finalized', reason: 'combat-ended' },
  encounter: { ...fight.encounter!, state: 'finalized', reason: 'combat-ended' },
};
const top = fight.party!.members.toSorted((a, b) => b.damage! - a.damage!)[0]!;

/** Another window has changed it. */
function store(key: string, value: string) {
  localStorage.setItem(key, value);
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

const prefer = (preferences: Partial<MeterPreferences>) =>
  store(PREFERENCES, JSON.stringify(preferences));

beforeEach(async () => {
  await page.viewport(1280, 800);
  localStorage.clear();
  prefer({});
  store('bv-overlay:damage-meter-appearance', '{}');
  store('bv-overlay:damage-meter-scope', 'segment');
});

async function openMeter(status: MeterStatus, answers: Partial<OverlayBridge> = {}) {
  const catalog = { catalog: sampleCatalog(''), fetchedAt: null, error: null };
  const { bridge, push } = openOverlayBridge({
    getAion2Meter: vi.fn(async () => meterHudStatus(status)),
    getAion2CombatCatalog: vi.fn(async () => catalog),
    getAion2Pvp: vi.fn(async () => EMPTY_PVP_STATUS),
    showAion2Meter: vi.fn(async () => status),
    ...answers,
  });
  const view = await render(
    <OverlayAround>
      <FollowOverlayStatus />
      <MeterWidget meterDock="floating" />
      <div style={{ transform: 'translate(600px)' }}>
        <HealingWindow />
      </div>
    </OverlayAround>,
  );
  return {
    ...view,
    bridge,
    push: (next: MeterStatus) => push('onAion2Meter', meterHudStatus(next)),
  };
}

const meter = page.getByRole('region', { name: 'AION 2 damage meter' });
const ranking = page.getByRole('list', { name: 'Party ranking' });
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('shows the party’s fight and opens it at a player', async () => {
  const { bridge } = await openMeter(fight);
  await expect.element(ranking.getByRole('listitem').first()).toHaveTextContent(top.name!);
  await expect.element(page.getByRole('progressbar', { name: 'Target HP' })).toBeVisible();
  await expect.element(page.getByText('Ludra').first()).toBeVisible();
  await expect.element(page.getByText(/^Party \d/)).toHaveTextContent(/DPS$/);

  await button(`Inspect ${top.name}`).click();
  const combat = { sourceKey: 'live', startedAt: fight.party!.firstHitAt, scope: 'party' };
  expect(bridge.showFights).toHaveBeenLastCalledWith({
    tab: 'fights',
    combat: { ...combat, actorKey: top.key, tab: 'skills' },
  });
  await button('HPS').click();
  await expect.element(page.getByText(/^Party \d/)).toHaveTextContent(/HPS$/);
  await button(`Inspect ${top.name}`).click();
  expect(bridge.showFights).toHaveBeenLastCalledWith({
    tab: 'fights',
    combat: { ...combat, actorKey: top.key, tab: 'healing' },
  });
  await button('Meter settings').click();
  expect(bridge.showFights).toHaveBeenLastCalledWith({ tab: 'settings', category: 'meter' });
});

test('a player’s skills are asked for while their row is pointed at', async () => {
  const inspectAion2Meter = vi.fn(async () => meterInspection(fight));
  await openMeter(fight, { inspectAion2Meter });
  await expect.element(ranking).toBeVisible();
  expect(inspectAion2Meter).not.toHaveBeenCalled();
  await button(`Inspect ${top.name}`).hover();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(/Top skills.*Damage taken/s);
});

test('at the lower edge of the display, a player’s tooltip has room above the meter', async () => {
  const display = { width: 1920, height: 1080 };
  store('bv-overlay:damage-meter-position', JSON.stringify({ x: 400, y: display.height }));
  let place: DisplayRect | null = null;
  await openMeter(
    { ...fight, party: null },
    {
      inspectAion2Meter: vi.fn(async () => meterInspection(fight)),
      placeWidget: vi.fn(({ widget, rect }) => {
        if (widget !== 'meter' || !rect) return;
        place = rect;
        void page.viewport(rect.width, rect.height);
      }),
    },
  );
  const box = (locator: Locator) => locator.element().getBoundingClientRect();
  const isWhole = (locator: Locator) =>
    box(locator).top >= 0 && box(locator).bottom <= window.innerHeight;
  const lowerEdge = () => isWhole(meter) && place!.y + box(meter).bottom;
  await expect.poll(lowerEdge).toBe(display.height);

  await userEvent.keyboard('{Tab}');
  (button(/^Inspect/).element() as HTMLElement).focus();
  const tip = page.getByRole('tooltip');
  await expect.element(tip).toHaveTextContent(/Top skills/);
  await expect.poll(() => isWhole(tip)).toBe(true);
  await expect.poll(lowerEdge).toBe(display.height);

  (document.activeElement as HTMLElement).blur();
  await expect.poll(() => place?.height).toBe(box(meter).height);
  await expect.poll(lowerEdge).toBe(display.height);
});

test('a reset says that it is done, also when it takes the party away', async () => {
  const { push } = await openMeter(fight, { resetAion2Meter: vi.fn(async () => fight) });
  await expect.element(ranking).toBeVisible();
  await button('Reset meter').click();
  await button('Click again to reset the meter').click();
  push({ ...fight, party: null, encounter: null });
  await expect.element(ranking).not.toBeInTheDocument();
  await expect.element(button('Meter reset')).toHaveFocus();
});

test('a meter that can’t be hidden says so', async () => {
  const hideAion2Meter = vi.fn().mockRejectedValueOnce(new Error('gone')).mockResolvedValue(fight);
  const { push } = await openMeter(fight, { hideAion2Meter });
  const failure = page.getByText('Could not update the meter. Open Vantor to reconnect.');
  await button('Hide meter').click();
  await expect.element(failure).toBeVisible();
  await button('Hide meter').click();
  await expect.element(failure).not.toBeInTheDocument();
  push({ ...fight, enabled: false });
  await expect.element(meter).not.toBeInTheDocument();
});

test('moves and sizes by the keyboard, unless it is locked', async () => {
  const { bridge } = await openMeter(fight);
  const placed = () => vi.mocked(bridge.placeWidget).mock.lastCall?.[0].rect;
  await expect.poll(placed).toMatchObject({ x: 1920 - 320 - 16, y: 40 });
  const handle = page.getByRole('separator', { name: 'Resize meter width' });
  await expect.element(handle).toHaveAttribute('aria-valuenow', '320');
  handle.element().focus();
  await userEvent.keyboard('{ArrowLeft>4/}');
  await expect.element(handle).toHaveAttribute('aria-valuenow', '260');
  await expect.poll(() => meter.element().getBoundingClientRect().width).toBe(260);
  // The other edge stays where it was.
  await expect.poll(placed).toMatchObject({ x: 1920 - 320 - 16 });

  const bar = page.getByRole('toolbar', { name: 'Damage meter, arrow keys move it' });
  bar.element().focus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(placed).toMatchObject({ y: 50 });
  await button('Lock position').click();
  bar.element().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(placed()).toMatchObject({ y: 50 });
});

test('healing in a window of its own leaves damage to the meter', async () => {
  const { bridge } = await openMeter(fight);
  await button('HPS').click();
  await button('Open HPS in its own window').click();
  const healing = page.getByRole('region', { name: 'AION 2 healing meter' });
  await expect.element(healing.getByText('follows Segment')).toBeVisible();
  await expect.element(meter.getByText(/^Party \d/)).toHaveTextContent(/DPS$/);
  expect(bridge.setHealingWindow).toHaveBeenLastCalledWith(true);

  await button('Total').click();
  await expect.element(healing.getByText('follows Total')).toBeVisible();
  await button(/^Close HPS window\. /).click();
  await expect.element(healing).not.toBeInTheDocument();
  await expect.element(meter.getByText(/^Party \d/)).toHaveTextContent(/HPS$/);
});

test.each([
  { meter: 480, room: 480 },
  // Its left edge stays where it was at its usual width.
  { meter: 260, room: 320 },
])('healing opens beside a meter of $meter px', async ({ meter, room }) => {
  store('bv-overlay:damage-meter-appearance', JSON.stringify({ width: meter }));
  prefer({ healingWindow: true });
  const { bridge } = await openMeter(fight);
  const placed = () =>
    vi.mocked(bridge.placeWidget).mock.calls.findLast(([{ widget }]) => widget === 'hps')?.[0].rect;
  await expect.poll(placed).toMatchObject({ x: 1920 - 16 - room - 8 - 320 });
});

test('focus leaves only the players, until the meter is pointed at', async () => {
  prefer({ focusMode: true });
  const { push } = await openMeter(fight);
  await expect.element(ranking).toBeVisible();
  await expect.element(button('Meter settings')).not.toBeInTheDocument();
  // The rows move away under the pointer, to make room for what it brings out.
  await userEvent.hover(ranking.getByRole('listitem').first(), { force: true });
  await expect.element(button('Meter settings')).toBeVisible();
  await userEvent.unhover(ranking.getByRole('listitem').first());
  await userEvent.hover(document.body, { position: { x: 900, y: 700 } });
  await expect.element(button('Meter settings')).not.toBeInTheDocument();
  push(over);
  await expect.element(button('Meter settings')).toBeVisible();
});

test('hides after the fight, and comes back when it is switched off', async () => {
  localStorage.setItem('bv-overlay:damage-meter-combat-ended', `${Date.now() - 5100}`);
  prefer({ autoHideSeconds: 5, healingWindow: true });
  const { bridge, push } = await openMeter(over);
  await expect
    .poll(() => vi.mocked(bridge.reportMeterReading).mock.lastCall?.[0])
    .toMatchObject({ shown: false });
  await expect.element(meter).not.toBeInTheDocument();
  push({ ...over, enabled: false });
  // The healing window is hidden too, but it doesn't speak for the meter.
  await expect.poll(() => vi.mocked(bridge.showAion2Meter).mock.calls.length).toBe(1);
  push(over);
  await expect.element(meter).toBeVisible();
});

test('a meter that the player hides stays off, whatever the healing window does', async () => {
  prefer({ autoHideSeconds: 5, healingWindow: true, hoverToShow: true });
  const hideAion2Meter = vi.fn(async () => fight);
  localStorage.setItem('bv-overlay:damage-meter-combat-ended', `${Date.now() - 5100}`);
  const { bridge, push } = await openMeter(over, { hideAion2Meter });
  await userEvent.hover(meter);
  await expect.poll(() => getComputedStyle(meter.element()).opacity).toBe('1');
  await button('Hide meter').click();
  push({ ...over, enabled: false });
  await expect.element(meter).not.toBeInTheDocument();
  expect(bridge.showAion2Meter).not.toHaveBeenCalled();
});

test('on a PvP map, the players are ranked by what they did to others', async () => {
  const context = {
    mapId: 20,
    mapReadAt: 1,
    artifacts: [],
    occupations: [],
    artifactsReadAt: null,
    readAt: 1,
  };
  const commandAion2Pvp = vi.fn(async () => EMPTY_PVP_STATUS);
  const status = { ...EMPTY_PVP_STATUS, context };
  await openMeter(fight, { getAion2Pvp: async () => status, commandAion2Pvp });
  await expect.element(page.getByRole('region', { name: 'PvP meter' })).toBeVisible();
  await expect.element(button('PvP sessions')).toBeVisible();
  expect(button('Reset meter').query()).toBeNull();
  await button('Start').click();
  await expect.element(page.getByText("Couldn't start a session yet")).toBeVisible();
});

test('the local test has no fights to open', async () => {
  await openMeter({ ...fight, localTest: true });
  await expect.element(ranking).toBeVisible();
  expect(button('Fights').query()).toBeNull();
  expect(button(/^Inspect/).query()).toBeNull();
});

test('the footer gives up what it has no room for', async () => {
  const readAt = Date.now();
  const resources = {
    odyle: { base: 8400, charged: 1200 },
    shugoKeys: { count: 120, bonus: 30 },
    readAt,
  };
  const ping = { pingMs: 151, measuredAt: readAt, source: 'game' as const };
  const { push } = await openMeter({ ...fight, ping });
  const strip = () => meter.element().querySelector<HTMLElement>('[data-own-resources]');
  await expect.poll(() => strip()?.dataset.fit).toBe('full');
  await expect.element(page.getByText('151 ms')).toBeVisible();
  strip()!.style.maxWidth = '120px';
  push({ ...fight, resources, ping });
  await expect.poll(() => strip()?.dataset.fit).toBe('energy');
  strip()!.style.maxWidth = '50px';
  await expect.poll(() => strip()?.dataset.fit).toBe('base');
  prefer({ showResources: false });
  await expect.poll(strip).toBeNull();
});
