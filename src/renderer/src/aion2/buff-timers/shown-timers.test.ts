import { expect, test } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { OwnCooldown, OwnEffect, OwnTimers } from '@/shared/readings/aion2-own-timers';
import { type BuffTimerPreferences, savedBuffTimerPreferences } from './buff-timer-preferences';
import { NOTHING_SEEN, seenWith } from './own-timers-feed';
import { shownTimers } from './shown-timers';
import { sampleSlots, sampleTimerLabels } from './timer-samples';
import { clock, timerBadge, timerName, timerTip } from './timer-texts';

const NOW = 1_800_000_000_000;

const icon = 'https://cdn.example/icon.webp';
const effect = (name: string, more = {}) => ({
  name,
  icon,
  debuff: false,
  passive: false,
  ...more,
});
const skill = (name: string) => ({ name, icon, type: null, damageType: null, grade: null });
const catalog: CombatCatalog = {
  npcs: {},
  effects: {
    1: effect('Haste'),
    2: effect('Burn', { debuff: true }),
    3: effect('Aura', { passive: true }),
    4: effect('Inner', { icon: null }),
    5: effect('Test_buff'),
    6: effect('Shield'),
  },
  skills: { 11010000: skill('Cleave'), 12010000: skill('Taunt') },
};

let instance = 0;
function running(code: number, seconds: number | null): OwnEffect {
  instance += 1;
  const lengthMs = seconds === null ? null : 30_000;
  return {
    instance,
    code,
    endsAt: seconds === null ? null : NOW + seconds * 1000,
    lengthMs,
    self: true,
  };
}
const cooling = (code: number, seconds: number): OwnCooldown => ({
  code,
  readyAt: NOW + seconds * 1000,
  lengthMs: 60_000,
  charges: null,
  updatedAt: NOW,
});
const timers = (effects: OwnEffect[], cooldowns: OwnCooldown[] = []): OwnTimers => ({
  classId: null,
  effects,
  cooldowns,
  updatedAt: NOW,
});

const reading = timers(
  [
    running(1, 10),
    running(1, 20),
    running(2, 5),
    running(3, 9),
    running(4, 8),
    running(6, null),
    running(5, -1),
  ],
  [cooling(999, 30), cooling(998, 0)],
);

test.each<[string, Partial<BuffTimerPreferences>, number[], number[], number[]]>([
  ['by default', {}, [1], [2], [999]],
  ['with passives', { showEndless: true }, [3, 1, 6], [2], [999]],
  ['without debuffs', { showDebuffs: false }, [1], [], [999]],
  ['with some hidden', { hiddenEffects: [1], hiddenCooldowns: [999] }, [], [2], []],
])('shows %s', (_what, choices, buffs, debuffs, cooldowns) => {
  const preferences = { ...savedBuffTimerPreferences(null), ...choices };
  const shown = shownTimers(reading, NOW, catalog, preferences);
  expect(shown.buffs.map(({ code }) => code)).toEqual(buffs);
  expect(shown.debuffs.map(({ code }) => code)).toEqual(debuffs);
  expect(shown.cooldowns.map(({ groupCode }) => groupCode)).toEqual(cooldowns);
});

test('until the catalogue is there, every effect counts as a buff', () => {
  const shown = shownTimers(reading, NOW, null, savedBuffTimerPreferences(null));
  expect(shown.buffs.map(({ code }) => code)).toEqual([2, 4, 3, 1]);
  expect(shown.buffs.at(-1)).toMatchObject({ stacks: 2, endsAt: NOW + 20_000 });
});

test.each([
  [999, '1'],
  [45_000, '45'],
  [59_500, '1:00'],
  [65_000, '1:05'],
  [3_599_000, '59:59'],
  [7_199_000, '1h'],
  [-500, '0'],
])('%d ms read %s', (ms, text) => expect(clock(ms)).toBe(text));

const haste = {
  label: { name: 'Haste', icon, known: true },
  until: NOW + 12_000,
  lengthMs: 1,
  tone: 'buff',
} as const;

test.each([
  [{ ...haste, stacks: 3 }, 'Haste, 3 stacks, ends in 12 s', 'Haste\nEnds in 12 s', 3],
  [{ ...haste, until: null }, 'Haste, never ends', 'Haste\nNever ends', null],
  [{ ...haste, tone: 'cooldown' as const }, 'Haste, ready in 12 s', 'Haste\nReady in 12 s', null],
  [
    { ...haste, charges: 1 },
    'Haste, 1 charge left, next charge in 12 s',
    'Haste\nNext charge in 12 s',
    1,
  ],
  [
    { ...haste, charges: 0 },
    'Haste, 0 charges left, next charge in 12 s',
    'Haste\nNext charge in 12 s',
    null,
  ],
  [{ ...haste, until: null, sample: true }, 'Sample Haste', 'Sample · Haste', null],
])('%j is told as %s', (timer, name, tip, badge) => {
  expect([timerName(timer, NOW), timerTip(timer, NOW), timerBadge(timer)]).toEqual([
    name,
    tip,
    badge,
  ]);
});

test('what was seen is kept, the newest first', () => {
  const first = seenWith(NOTHING_SEEN, timers([10, 20, 10, 30].map((code) => running(code, 9))));
  expect(first.effects).toEqual([30, 20, 10]);
  expect(seenWith(first, timers([running(20, 9)]))).toBe(first);
  const many = Array.from({ length: 200 }, (_, index) => running(100 + index, 9));
  const later = seenWith(first, timers(many, [cooling(999, 5)]));
  expect(later.effects).toHaveLength(200);
  expect(later.effects).not.toContain(30);
  expect(later.cooldowns).toEqual([{ groupCode: 999, skillCode: 999 }]);
});

test('samples come from what was seen, then from the catalogue', () => {
  const seen = { effects: [6], cooldowns: [{ groupCode: 12_010_000, skillCode: 12_010_000 }] };
  const names = (group: 'buffs' | 'debuffs' | 'cooldowns', from = seen) =>
    sampleTimerLabels(group, from, catalog).map(({ name }) => name);
  expect(names('buffs')).toEqual(['Shield', 'Haste']);
  expect(names('cooldowns')).toEqual(['Taunt']);
  expect(names('cooldowns', { ...seen, cooldowns: [] })).toEqual(['Cleave', 'Taunt']);
  expect(sampleTimerLabels('debuffs', NOTHING_SEEN, null)).toEqual(
    Array(3).fill({ name: 'Debuffs', icon: null, known: false }),
  );
  const pool = [...'12345'].map((name) => ({ name, icon, known: true }));
  const turn = (count: number) =>
    sampleSlots(pool, count * 2000)
      .map(({ name }) => name)
      .join('');
  expect([0, 3, 4, 5].map(turn)).toEqual(['123', '451', '512', '123']);
});

test.each([
  [null, {}],
  ['[1]', {}],
  ['{"enabled":"yes","showBuffs":false}', { showBuffs: false }],
  ['{"hiddenEffects":[5,5,0,-1,4294967296,1.5,"7",9]}', { hiddenEffects: [5, 9] }],
])('the preferences %s', (stored, differing) => {
  expect(savedBuffTimerPreferences(stored)).toEqual({
    ...savedBuffTimerPreferences(null),
    ...differing,
  });
});
