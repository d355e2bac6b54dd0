/*
 * Runs the window of a timer stack in a real browser, with the bridge to the rest of the app
 * mocked. Tests feed it through `push` for status, display and timers, and through `localStorage`
 * with a `storage` event for what other windows change. Results are read from the page, from the
 * published places and from the calls on the bridge. Storage, timers and mocks are reset before
 * each test, as the modules keep their state from one to the next.
 */
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../overlay/overlay.css';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import type { OwnTimers, TimerGroup } from '@/shared/readings/aion2-own-timers';
import { createMouse, middleOf } from '../../../../tests/support/mouse';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../tests/support/overlay-bridge';
import { OverlayAround } from '../../../../tests/support/overlay-meter';
import {
  BUFF_TIMER_PREFERENCES_KEY,
  type BuffTimerPreferences,
  preferencesStore,
} from '../aion2/buff-timers/buff-timer-preferences';
import { DEFAULT_TIMER_LAYOUT } from '../aion2/buff-timers/timer-layout';
import {
  readTimerStackPlaces,
  timerStackPlacementKey,
  timerStackPosition,
} from '../aion2/buff-timers/timer-stack-places';
import { FollowOverlayStatus } from '../hud/window-listeners';
import { TimerStackWindow } from './timer-stack-window';

const DISPLAY = { width: 1920, height: 1080 };
const catalog = sampleCatalog('');
/**
 * Codes of the buffs or of the debuffs in the sample catalog, without those that are passive or
 * have no icon.
 */
const codes = (debuffs: boolean) =>
  Object.entries(catalog.effects)
    .filter(([, { debuff, icon, passive }]) => debuff === debuffs && icon && !passive)
    .map(([code]) => Number(code));
const [buff = 0] = codes(false);
const [debuff = 0] = codes(true);

const { bridge, push } = openOverlayBridge({
  getAion2CombatCatalog: async () => ({ catalog, fetchedAt: null, error: null }),
});
const mouse = createMouse();

/**
 * The effects all end `seconds` from now, and their index serves as `instance`. `Date.now()` is
 * read here, so a test with a fake clock must install it before calling this.
 */
function reading(seconds: number, ...effects: number[]): OwnTimers {
  const now = Date.now();
  return {
    classId: 'gladiator',
    updatedAt: now,
    cooldowns: [],
    effects: effects.map((code, instance) => ({
      instance,
      code,
      endsAt: now + seconds * 1000,
      lengthMs: 60_000,
      self: true,
    })),
  };
}

/** Another window has changed it. */
function store(key: string, value: unknown) {
  localStorage.setItem(key, JSON.stringify(value));
  window.dispatchEvent(new StorageEvent('storage', { key }));
}
/**
 * Switches the timers on unless the given fields say otherwise.
 */
const prefer = (preferences: Partial<BuffTimerPreferences>) =>
  store(BUFF_TIMER_PREFERENCES_KEY, { enabled: true, ...preferences });

/**
 * Gives each group a stack of its own, in the order given.
 */
const apart = (...groups: TimerGroup[]) => ({
  ...DEFAULT_TIMER_LAYOUT,
  stacks: groups.map((group) => ({ axis: 'column' as const, groups: [group] })),
});

/**
 * Renders the window for `host`, then pushes a display of 1920 by 1080 and a status in which the
 * given fields replace those of `SHOWN_STATUS`.
 */
async function openStack(host: TimerGroup, status: Partial<OverlayStatus> = {}) {
  const view = await render(
    <OverlayAround>
      <FollowOverlayStatus />
      <TimerStackWindow host={host} />
    </OverlayAround>,
  );
  push('onViewport', { x: 0, y: 0, ...DISPLAY });
  push('onStatus', { ...SHOWN_STATUS, ...status });
  return view;
}

/**
 * A locator looks the element up anew at each use, so this one serves for stacks that come and go.
 */
const stack = page.getByRole('region', { name: 'Buffs and cooldowns' });

beforeEach(async () => {
  // Small enough not to be scaled down: then the screen's pixels are the page's.
  await page.viewport(800, 600);
  localStorage.clear();
  prefer({});
  push('onOwnTimers', null);
  // Comes last, so that calls made during the setup don't count in the test.
  vi.clearAllMocks();
});

afterEach(async () => {
  vi.useRealTimers();
  // A test that fails in the middle of a drag would otherwise leave the button pressed for the
  // next one.
  await mouse.release();
});

test('timers show while they run, and tick without being drawn anew', async () => {
  await openStack('buffs');
  await expect.element(stack).not.toBeInTheDocument();
  expect(readTimerStackPlaces()).toEqual({});

  const now = new Date().setMilliseconds(0);
  // Just the clock and the timeouts are faked, so animation frames stay real. With 2 seconds to
  // run, the tile says 2 s, then 1 s after the first 1000 ms, and is gone after the second.
  vi.useFakeTimers({ now, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
  push('onOwnTimers', reading(2, buff, debuff));
  const buffs = stack.getByRole('region', { name: 'Buffs', exact: true });
  const tile = buffs.getByRole('img');
  await expect.element(tile).toHaveAccessibleName(/, ends in 2 s$/);
  await expect.element(stack.getByRole('region', { name: 'Debuffs' })).toBeVisible();
  expect(readTimerStackPlaces().buffs).toMatchObject({ y: 670, width: 36 });

  const drawn = new MutationObserver(() => {});
  drawn.observe(buffs.element(), { childList: true, subtree: true });
  vi.advanceTimersByTime(1000);
  await expect.element(tile).toHaveAccessibleName(/, ends in 1 s$/);
  const redrawn = drawn
    .takeRecords()
    .filter(({ target }) => !(target as Element).closest('[data-time-left]'));
  expect(redrawn).toEqual([]);
  vi.advanceTimersByTime(1000);
  await expect.element(stack).not.toBeInTheDocument();
  expect(readTimerStackPlaces()).toEqual({});
});

test.each<[string, Partial<OverlayStatus>]>([
  ['another game runs', { runningGameId: 'wow' }],
  ['the overlay is off', { settings: { ...SHOWN_STATUS.settings, mode: 'off' } }],
])('nothing shows when %s', async (_reason, status) => {
  // Puts a place in storage before the window opens, to see it removed although the stack is never
  // shown. Arranging is on as well, which in the other tests shows a stack even without timers.
  store('bv-overlay:timer-stack-rects', { buffs: { x: 1, y: 1, width: 9, height: 9, groups: {} } });
  await openStack('buffs', { ...status, timersArranging: true });
  await expect.element(stack).not.toBeInTheDocument();
  // A window that was shut from outside had left it.
  expect(readTimerStackPlaces()).toEqual({});
});

test('a stack that is dropped against another joins it', async () => {
  prefer({ layout: apart('buffs', 'debuffs', 'cooldowns') });
  // The dragged stack starts at 300, 200. The other one is present as a stored place alone: its
  // left edge is at 310 and its bottom at 100 + 60 = 160.
  timerStackPosition('debuffs').save({ x: 300, y: 200 }, DISPLAY);
  const rect = { x: 310, y: 100, width: 120, height: 60 };
  store('bv-overlay:timer-stack-rects', { buffs: { ...rect, groups: {} } });
  await openStack('debuffs', { timersArranging: true });
  await expect.element(stack.getByRole('img').first()).toHaveAccessibleName(/^Sample /);

  await mouse.moveTo(middleOf(stack.getByText('Debuffs').first().element()));
  await mouse.press();
  // Both moves together make 8 to the right and 37 up, which leads to 308, 163. That is close
  // enough to the other stack to snap to 310, 160, right below it.
  await mouse.moveBy({ x: 5, y: -20 });
  await mouse.moveBy({ x: 3, y: -17 });
  expect(readTimerStackPlaces().debuffs).toMatchObject({ x: 310, y: 160 });
  await mouse.release();

  expect(preferencesStore().current().layout.stacks).toEqual([
    { axis: 'column', groups: ['buffs', 'debuffs'] },
    { axis: 'column', groups: ['cooldowns'] },
  ]);
  // Windows go by the first group of their stack, so the one for "debuffs" is no longer asked for.
  expect(bridge.setTimerWindows).toHaveBeenLastCalledWith(['buffs', 'cooldowns']);
  // The joined stack takes the place of its upper part, not the spot where the mouse let go.
  expect(timerStackPosition('buffs').saved(DISPLAY)).toEqual({ x: 310, y: 100 });
  await expect.element(stack).not.toBeInTheDocument();
});

test('a window moves where another has put it', async () => {
  await openStack('buffs', { timersArranging: true });
  await expect.element(stack).toBeVisible();
  timerStackPosition('buffs').save({ x: 40, y: 50 }, DISPLAY);
  // Saving raises no event in the window that saves, so the test sends the one that another window
  // would get.
  window.dispatchEvent(new StorageEvent('storage', { key: timerStackPlacementKey('buffs') }));
  await expect.poll(() => readTimerStackPlaces().buffs).toMatchObject({ x: 40, y: 50 });
});

test('a place that another window has written over is told again', async () => {
  await openStack('buffs', { timersArranging: true });
  await expect.element(stack).toBeVisible();
  const place = readTimerStackPlaces().buffs;
  const other = { x: 1, y: 1, width: 9, height: 9, groups: {} };
  // Replaces the whole record, and with it the entry of this window.
  store('bv-overlay:timer-stack-rects', { debuffs: other });
  // Checked without waiting: the window has to put its entry back while the event is dispatched,
  // and must keep the other's.
  expect(readTimerStackPlaces()).toEqual({ buffs: place, debuffs: other });
});

test('a stack too large for its display keeps its controls', async () => {
  const { styles } = DEFAULT_TIMER_LAYOUT;
  // Three groups of 64 px icons in columns are too tall for the display of 300 px that is pushed
  // below.
  const large = { flow: 'column' as const, iconSize: 64 };
  prefer({
    layout: {
      ...DEFAULT_TIMER_LAYOUT,
      styles: { ...styles, buffs: large, debuffs: large, cooldowns: large },
    },
  });
  await openStack('buffs', { timersArranging: true });
  push('onViewport', { x: 0, y: 0, width: 500, height: 300 });
  await expect.poll(() => readTimerStackPlaces().buffs?.height).toBeLessThanOrEqual(300);
  const { bottom } = stack.element().getBoundingClientRect();
  // "Done" is compared with the bottom of the stack, since controls that were cut off there would
  // leave no button to end arranging.
  const done = stack.getByRole('button', { name: 'Done' }).element().getBoundingClientRect();
  expect(done.bottom).toBeLessThanOrEqual(bottom);
});

test('the keyboard brings the controls out, which take no room otherwise', async () => {
  await openStack('buffs');
  push('onOwnTimers', reading(60, buff));
  await expect.element(stack.getByRole('img')).toBeVisible();
  const size = () => stack.element().getBoundingClientRect();
  // One icon and nothing else: the hidden controls add nothing to the size.
  expect(size()).toMatchObject({ width: 36, height: 36 });
  const place = readTimerStackPlaces().buffs;
  await userEvent.keyboard('{Tab}');
  await expect.element(stack.getByRole('button', { name: 'Smaller buffs icons' })).toHaveFocus();
  await expect.poll(() => size().height).toBeGreaterThan(50);
  // The icons stay under the pointer.
  await new Promise(requestAnimationFrame);
  // The element has grown by its controls, yet the published place must stay as it was before the
  // Tab key.
  expect(readTimerStackPlaces().buffs).toEqual(place);
});

test('the controls act on the group that was pointed at', async () => {
  await openStack('buffs', { timersArranging: true });
  // Hovering makes "Debuffs" the group of the toolbar; the buttons pressed next keep it.
  await userEvent.hover(stack.getByRole('region', { name: 'Debuffs' }));
  const controls = stack.getByRole('toolbar', { name: 'Debuffs controls' });
  await controls.getByRole('button', { name: 'Bigger debuffs icons' }).click();
  // Taken while the icons still run in a row. In a column the stack must grow by more than one
  // icon of 40 px.
  const low = readTimerStackPlaces().buffs!.height;
  await controls.getByRole('button', { name: 'Run icons top to bottom' }).click();
  await expect.poll(() => readTimerStackPlaces().buffs!.height).toBeGreaterThan(low + 40);
  expect(preferencesStore().current().layout.styles.debuffs).toEqual({
    flow: 'column',
    iconSize: 40,
  });
  // Read before the split makes the stack shorter. The new stack is expected at the same left
  // edge, 4 px below the old bottom.
  const { x, y, height } = readTimerStackPlaces().buffs!;
  await controls.getByRole('button', { name: 'Split debuffs into their own stack' }).click();
  expect(bridge.setTimerWindows).toHaveBeenLastCalledWith(['buffs', 'debuffs']);
  // The cooldowns close up into their place.
  expect(timerStackPosition('debuffs').saved(DISPLAY)).toEqual({ x, y: y + height + 4 });
  // The debuffs have left this stack, so the toolbar has to turn to a group that is still in it.
  await expect.element(stack.getByRole('toolbar', { name: 'Buffs controls' })).toBeVisible();
  await new Promise(requestAnimationFrame);
  expect(readTimerStackPlaces().buffs).toMatchObject({ x, y });

  await userEvent.keyboard('{Escape}');
  expect(bridge.arrangeTimers).toHaveBeenLastCalledWith(false);
  // The bridge is a mock and changes no status by itself, so the end of arranging is pushed by
  // hand. Without timers the stack then disappears.
  push('onStatus', SHOWN_STATUS);
  await expect.element(stack).not.toBeInTheDocument();
  vi.mocked(bridge.arrangeTimers).mockClear();
  // The key is listened for just while arranging, so a second press must not reach the bridge.
  await userEvent.keyboard('{Escape}');
  expect(bridge.arrangeTimers).not.toHaveBeenCalled();
});
