import { expect, test } from 'vitest';
import { defaultActorKey, labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import type {
  ActorDetail,
  CombatDetail,
  EffectInterval,
  TargetDetail,
} from '@/shared/fights/aion2-combat-detail';
import { combatStatistics, combatTimeline, peakDps } from './combat-timeline';
import { comparisonTimeline, effectComparison, metricChange, skillComparison } from './comparison';
import { activeSpans, damageDuring, effectCoverage, type Span } from './effect-coverage';
import { combatInterval, intervalEffect, intervalStatistics, observedSeconds } from './intervals';

const actor = (key: string, fields: Partial<ActorDetail> = {}): ActorDetail => ({
  key,
  skills: [],
  timeline: [],
  effects: [],
  ...fields,
});

const target = (key: string, fields: Partial<TargetDetail> = {}): TargetDetail => ({
  key,
  templateCode: null,
  damage: 0,
  hpMax: null,
  hpLast: null,
  hp: [],
  effects: [],
  ...fields,
});

const fight = (actors: ActorDetail[], fields: Partial<CombatDetail> = {}): CombatDetail => ({
  version: 1,
  actors,
  targets: [],
  primaryTargetKey: null,
  currentTargetKey: null,
  truncated: [],
  ...fields,
});

const steady = (seconds: number, damage = 10) => Array<number>(seconds).fill(damage);

/** Up from one moment to another, in seconds. */
const effect = (code: number, from: number, until: number | null): EffectInterval => ({
  code,
  startMs: from * 1000,
  endMs: until === null ? null : until * 1000,
  self: true,
});

/** An experimental record whose last event was at this time. */
const lastSeen = (atMs: number): Partial<CombatDetail> => ({
  experimental: {
    version: 1,
    metricsEnabled: true,
    metricsValidated: false,
    entities: [{ key: 'e1', kind: 'own', templateCode: null }],
    events: [{ atMs, recipient: 'e1', kind: 'death' }],
    truncated: false,
  },
});

test.each<[string, EffectInterval[], Span[]]>([
  ['clipped to the fight', [effect(1, 5, 99)], [[5000, 10_000]]],
  ['up to the end', [effect(1, 8, null)], [[8000, 10_000]]],
  ['dropped when empty', [effect(1, 3, 3), effect(1, 10, 12)], []],
  ['joined where they touch', [effect(1, 4, 6), effect(1, 1, 4)], [[1000, 6000]]],
  ['joined where one lies in another', [effect(1, 1, 6), effect(1, 2, 3)], [[1000, 6000]]],
])('spans are %s', (_how, intervals, spans) => {
  expect(activeSpans(intervals, 10_000)).toEqual(spans);
});

test('a second counts when it begins while the effect is up', () => {
  expect(damageDuring([1, 10, 100, 1000], [[500, 2500]])).toBe(110);
  expect(damageDuring([1, 10], [[0, 9000]])).toBe(11);
});

test('an effect on a player and on a target are two, and only one has damage', () => {
  const detail = fight([actor('a', { timeline: [5, 5], effects: [effect(7, 0, 2)] })], {
    targets: [target('t1', { effects: [effect(7, 0, 1)] })],
  });
  const rows = effectCoverage(detail, 'a', 2000);
  expect(rows.map(({ targetKey, uptime, damage }) => [targetKey, uptime, damage])).toEqual([
    [null, 1, 10],
    ['t1', 0.5, null],
  ]);
  expect(effectCoverage(detail, 'nobody', 2000)).toEqual([]);
});

test.each([
  ['the own character', [{ key: 'b', own: true, damage: null }], 'b'],
  [
    'the strongest known player',
    [
      { key: 'x', own: true, damage: 9 },
      { key: 'b', damage: 1 },
    ],
    'b',
  ],
  ['the first player', [], 'a'],
])('a detail opens on %s', (_who, members, key) => {
  expect(defaultActorKey(fight([actor('a'), actor('b')]), members)).toBe(key);
});

test('a fight is named after a target with a name, a boss before others', () => {
  const npc = { name: '', icon: null, level: null, subType: null, named: false, boss: false };
  const catalog = { skills: {}, effects: {}, npcs: { 2: npc, 3: { ...npc, boss: true } } };
  const targets = [target('t1'), target('t2', { templateCode: 2 })];
  const detail = { targets, primaryTargetKey: 't1' };
  expect(labeledTarget(detail, catalog)?.key).toBe('t2');
  targets.push(target('t3', { templateCode: 3 }));
  expect(labeledTarget(detail, catalog)?.key).toBe('t3');
  expect(labeledTarget(detail)?.key).toBe('t2');
  targets[0]!.templateCode = 1;
  expect(labeledTarget(detail, catalog)?.key).toBe('t1');
  expect(labeledTarget({ targets: [], primaryTargetKey: null })).toBeNull();
});

test('a fight lasts as long as anything was seen of it', () => {
  const seen = fight([actor('a', { timeline: steady(30) })], lastSeen(31_200));
  expect(observedSeconds(seen)).toBe(32);
  expect(observedSeconds(fight([actor('a')]))).toBe(0);
  expect(combatInterval(seen, { start: 12.7, end: 3.2 })).toEqual({ start: 3, end: 12 });
  expect(combatInterval(seen, { start: Number.NaN, end: 999 })).toEqual({ start: 0, end: 32 });
});

test('figures of a part of the fight leave out those whose damage has no times', () => {
  const detail = fight([actor('a', { timeline: [1, 2, 3, 4] }), actor('b')]);
  expect(intervalStatistics(detail, { start: 1, end: 3 })).toEqual({
    damage: 5,
    dps: 2.5,
    actors: [
      { key: 'a', damage: 5, dps: 2.5, share: 100 },
      { key: 'b', damage: null, dps: null, share: null },
    ],
  });
  expect(intervalStatistics(detail, { start: 2, end: 2 })).toMatchObject({
    damage: 0,
    dps: null,
    actors: [{ damage: 0, dps: null, share: null }, {}],
  });
  expect(intervalStatistics(fight([actor('b')], lastSeen(9000)), { start: 0, end: 9 })).toEqual({
    damage: 0,
    dps: null,
    actors: [{ key: 'b', damage: null, dps: null, share: null }],
  });
});

test('an effect is measured from the start of the window to its end', () => {
  const spans: Span[] = [
    [0, 3000],
    [6000, 7000],
  ];
  expect(intervalEffect({ spans }, steady(10), { start: 10, end: 2 })).toEqual({
    spans: [
      [2000, 3000],
      [6000, 7000],
    ],
    activeMs: 2000,
    gapMs: 6000,
    longestGapMs: 3000,
    longestActiveMs: 1000,
    firstObservedMs: 0,
    uptime: 0.25,
    damage: 20,
  });
  expect(intervalEffect({ spans }, steady(10), { start: 8, end: 10 })).toEqual({
    spans: [],
    activeMs: 0,
    gapMs: 2000,
    longestGapMs: 2000,
    longestActiveMs: 0,
    firstObservedMs: null,
    uptime: 0,
    damage: 0,
  });
});

test.each([
  [120, 100, 20],
  [120, 0, null],
  [null, 100, null],
  [1, null, null],
])('%s against %s is a change of %s', (value, baseline, change) => {
  expect(metricChange(value, baseline)).toBe(change);
});

test('two fights side by side fit into a chart, each until its end', () => {
  const long = fight([actor('a', { timeline: steady(1300) })]);
  const short = fight([actor('a', { timeline: steady(91) })]);
  const points = comparisonTimeline(short, long);
  expect(points).toHaveLength(434);
  expect(points[30]).toEqual({ second: 90, current: 10, baseline: 10, seconds: 3 });
  expect(points[31]!.current).toBeNull();
  expect(points.at(-1)).toMatchObject({ second: 1299, baseline: 10 });
  expect(comparisonTimeline(fight([]), fight([]))).toEqual([]);
});

test('skills and effects of two fights are paired by code', () => {
  const skill = (skillCode: number, dot: boolean, damage: number) =>
    ({ skillCode, dot, damage, events: 1, hits: 1 }) as ActorDetail['skills'][number];
  const current = actor('a', {
    skills: [skill(1, false, 10), skill(1, true, 30)],
    effects: [effect(7, 0, 1)],
  });
  const baseline = actor('b', {
    skills: [skill(1, false, 20), skill(2, false, 90)],
    effects: [effect(8, 0, 2)],
  });
  const readings = { current: 'plotter', baseline: 'legacy' } as const;
  const skills = skillComparison(current, baseline, 1000, 1000, readings);
  expect(skills.map((row) => [row.key, row.current?.damage, row.baseline?.damage])).toEqual([
    ['2:false', undefined, 90],
    ['1:true', 30, undefined],
    ['1:false', 10, 20],
  ]);
  const targets = [target('t1', { effects: [effect(9, 0, 2)] })];
  const effects = effectComparison(
    fight([current], { targets }),
    fight([baseline], { targets }),
    'a',
    'b',
    2000,
    2000,
  );
  expect(effects.map((row) => [row.code, row.current?.uptime, row.baseline?.uptime])).toEqual([
    [8, undefined, 1],
    [7, 0.5, undefined],
  ]);
});

test.each([
  [1800, 1, 3, 600],
  [12, 5, 5, 3],
  [12, 0.5, 1, 12],
])('%s s in steps of %s become steps of %s', (seconds, wanted, width, count) => {
  const detail = fight([actor('a', { timeline: steady(seconds) })]);
  const chart = combatTimeline(detail, 0, { intervalSeconds: wanted });
  expect(chart.intervalSeconds).toBe(width);
  expect(chart.samples).toHaveLength(count);
  expect(chart.samples.at(-1)).toMatchObject({ second: seconds - 1, party: 10 });
});

test('the chart reaches to the end of the fight, and sums from where it begins', () => {
  const detail = fight([actor('a', { timeline: steady(100) }), actor('b')]);
  expect(combatTimeline(detail, 120_500).samples).toHaveLength(121);
  expect(combatTimeline(fight([actor('a')]), 120_500).samples).toEqual([]);
  const range = { start: 60, end: 70 };
  const { samples } = combatTimeline(detail, 0, { range, mode: 'cumulative', intervalSeconds: 5 });
  expect(samples.map(({ actors }) => actors)).toEqual([
    { a: 50, b: 0 },
    { a: 100, b: 0 },
  ]);
});

test('the chart knows who died, who is down, and how the main target does', () => {
  const deaths = [
    { atMs: 2500, reviveAtMs: 5000 },
    { atMs: 99_000, reviveAtMs: null },
  ];
  const hp: [number, number][] = [
    [0, 200],
    [3000, 50],
  ];
  const detail = fight([actor('a', { timeline: steady(8), deaths })], {
    targets: [target('t1', { hpMax: 100, hp })],
  });
  const { samples } = combatTimeline(detail, 0);
  const seconds = (has: (sample: (typeof samples)[number]) => boolean) =>
    samples.filter(has).map(({ second }) => second);
  expect(seconds((sample) => sample.deaths.length > 0)).toEqual([2, 7]);
  expect(seconds((sample) => sample.down.includes('a'))).toEqual([3, 4]);
  expect(samples.map((sample) => sample.hp)).toEqual([100, 100, 100, 50, 50, 50, 50, 50]);
  detail.targets[0]!.hpMax = null;
  expect(combatTimeline(detail, 0).samples[5]!.hp).toBeNull();
});

test.each([
  [[100, 0, 0, 0, 0, 0, 100], undefined, 20],
  [[30, 30, 30], undefined, 30],
  [[30, 30, 30], 1e308, 18],
  [[], undefined, 0],
])('the peak of %s up to second %s is %s', (damage, end, peak) => {
  expect(peakDps(damage, 0, end)).toBe(peak);
});

test('statistics count the seconds in which anybody dealt damage', () => {
  const detail = fight([
    actor('a', { timeline: [0, 4, 0, 0] }),
    actor('b', { timeline: [0, 2, 9] }),
  ]);
  expect(combatStatistics(detail)).toEqual({
    damage: 15,
    peak: 3.75,
    lowestActive: 6,
    activeSeconds: 2,
    activeDps: 7.5,
  });
  expect(combatStatistics(detail, { start: 3, end: 4 })).toEqual({
    damage: 0,
    peak: 0,
    lowestActive: null,
    activeSeconds: 0,
    activeDps: null,
  });
});

test('a long fight of a full party is analysed within a frame', () => {
  const actors = Array.from({ length: 32 }, (_, i) =>
    actor(`a${i}`, { timeline: steady(7200, i) }),
  );
  const detail = fight(actors);
  combatTimeline(detail, 0);
  const begun = performance.now();
  for (let start = 0; start < 100; start++) {
    intervalStatistics(detail, { start, end: start + 3600 });
    combatStatistics(detail, { start, end: start + 3600 });
  }
  expect((performance.now() - begun) / 100).toBeLessThan(16);
});
