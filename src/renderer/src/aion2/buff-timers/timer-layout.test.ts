import { expect, test } from 'vitest';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import {
  DEFAULT_TIMER_LAYOUT,
  defaultTimerStackPoint,
  joinedTimerLayout,
  savedTimerLayout,
  snappedPlacement,
  splitTimerLayout,
  steppedIconSize,
  type TimerLayout,
  type TimerStack,
} from './timer-layout';

const DISPLAY = { width: 1920, height: 1080 };
const row = (...groups: TimerGroup[]): TimerStack => ({ axis: 'row', groups });
const column = (...groups: TimerGroup[]): TimerStack => ({ axis: 'column', groups });
const layout = (...stacks: TimerStack[]): TimerLayout => ({ ...DEFAULT_TIMER_LAYOUT, stacks });

test.each([
  [[row('buffs'), column('cooldowns', 'debuffs')], true],
  [[row('buffs'), row('buffs'), row('debuffs'), row('cooldowns')], false],
  [[row('buffs', 'debuffs')], false],
  [[row('buffs', 'debuffs', 'cooldowns'), row()], false],
  [[{ axis: 'grid', groups: ['buffs', 'debuffs', 'cooldowns'] }], false],
  [[{ axis: 'row', groups: ['buffs', 'debuffs', 'cooldowns', 'pets'] }], false],
  ['buffs', false],
])('stored stacks are kept whole or not at all: %j', (stacks, kept) => {
  const styles = { debuffs: { flow: 'column', iconSize: 64 } };
  const saved = savedTimerLayout({ stacks, styles });
  expect(saved.stacks).toEqual(kept ? stacks : DEFAULT_TIMER_LAYOUT.stacks);
  expect(saved.styles.debuffs).toEqual(styles.debuffs);
});

test.each([
  [
    { flow: 'grid', iconSize: 20 },
    { flow: 'row', iconSize: 20 },
  ],
  [
    { flow: 'column', iconSize: 38 },
    { flow: 'column', iconSize: 36 },
  ],
  [{ iconSize: 68 }, { flow: 'row', iconSize: 36 }],
  [{ iconSize: 36.5 }, { flow: 'row', iconSize: 36 }],
  [null, { flow: 'row', iconSize: 36 }],
])('the stored style %j reads as %j', (buffs, read) => {
  expect(savedTimerLayout({ styles: { buffs } }).styles.buffs).toEqual(read);
});

const apart = layout(row('buffs'), column('debuffs'), row('cooldowns'));
const pair = layout(row('buffs', 'debuffs'), column('cooldowns'));

test.each([
  [apart, 'buffs', 'debuffs', 'top', [column('buffs', 'debuffs'), row('cooldowns')]],
  [apart, 'debuffs', 'buffs', 'bottom', [column('buffs', 'debuffs'), row('cooldowns')]],
  [apart, 'cooldowns', 'buffs', 'left', [row('cooldowns', 'buffs'), column('debuffs')]],
  [pair, 'cooldowns', 'buffs', 'right', [row('buffs', 'debuffs', 'cooldowns')]],
  [pair, 'cooldowns', 'buffs', 'top', null],
  [pair, 'cooldowns', 'debuffs', 'right', null],
  [pair, 'buffs', 'buffs', 'left', null],
] as const)('%j: %s onto %s from the %s', (before, moving, target, side, stacks) => {
  expect(joinedTimerLayout(before, moving, target, side)?.stacks ?? null).toEqual(stacks);
});

test('a group leaves its stack, unless it is alone', () => {
  const split = splitTimerLayout(DEFAULT_TIMER_LAYOUT, 'debuffs');
  expect(split.stacks).toEqual([column('buffs', 'cooldowns'), column('debuffs')]);
  expect(splitTimerLayout(split, 'debuffs')).toBe(split);
});

const DISPLAYS = [
  { x: 0, y: 0, ...DISPLAY },
  { x: 1920, y: 0, width: 2560, height: 1440 },
];
const other = { group: 'buffs' as const, rect: { x: 500, y: 300, width: 200, height: 40 } };
const beyond = { group: 'cooldowns' as const, rect: { ...other.rect, x: 1920 } };

test.each([
  ['8 px off an edge', { x: 8, y: 200 }, { x: 0, y: 200 }, null],
  ['9 px off an edge', { x: 9, y: 200 }, { x: 9, y: 200 }, null],
  ['outside of the display', { x: -300, y: 2000 }, { x: 0, y: 1050 }, null],
  ['on another display', { x: 1900, y: 1200 }, { x: 1920, y: 1200 }, null],
  ['beside one on another display', { x: 1815, y: 320 }, { x: 1820, y: 320 }, null],
  ['near the middle', { x: 905, y: 521 }, { x: 910, y: 525 }, null],
  ['below another stack', { x: 504, y: 343 }, { x: 500, y: 340 }, 'bottom'],
  ['above it', { x: 590, y: 267 }, { x: 590, y: 270 }, 'top'],
  ['to its right', { x: 697, y: 280 }, { x: 700, y: 280 }, 'right'],
  ['to its left', { x: 403, y: 320 }, { x: 400, y: 320 }, 'left'],
  ['at its corner', { x: 697, y: 343 }, { x: 700, y: 340 }, null],
])('a stack dropped %s', (_where, at, point, side) => {
  const placement = snappedPlacement({ ...at, width: 100, height: 30 }, [other, beyond], DISPLAYS);
  expect(placement).toEqual({ point, touching: side && { group: 'buffs', side } });
});

test('icons and first places stay within bounds', () => {
  expect([steppedIconSize(20, -1), steppedIconSize(36, 1), steppedIconSize(64, 1)]).toEqual([
    20, 40, 64,
  ]);
  const size = { width: 120, height: 300 };
  expect(defaultTimerStackPoint('debuffs', DISPLAY, size)).toEqual({ x: 900, y: 742 });
  expect(defaultTimerStackPoint('cooldowns', DISPLAY, size)).toEqual({ x: 900, y: 780 });
});
