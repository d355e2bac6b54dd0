import { expect, test } from 'vitest';
import {
  combatDetail,
  combatInspection,
  detailInspection,
  TRUNCATIONS,
} from './aion2-combat-detail';

const skill = {
  skillCode: 1001,
  dot: false,
  events: 4,
  hits: 5,
  damage: 900,
  critEvents: 1,
  backEvents: 0,
  parryEvents: 0,
  perfectEvents: 0,
  doubleEvents: 0,
  endureEvents: 1,
  multiHitEvents: 1,
  multiHitDamage: 100,
  min: 100,
  max: 400,
};

const actor = { key: 'own', skills: [skill], timeline: [900], effects: [] };

function target(position: number, damage: number, changes: object = {}) {
  const key = `t${position}`;
  return {
    key,
    templateCode: null,
    damage,
    hpMax: 1000,
    hpLast: 0,
    hp: [],
    effects: [],
    ...changes,
  };
}

function detail(changes: object = {}) {
  const marks = { version: 1, primaryTargetKey: 't1', currentTargetKey: null, truncated: [] };
  return { ...marks, actors: [actor], targets: [target(1, 900)], ...changes };
}

const withActor = (changes: object) => detail({ actors: [{ ...actor, ...changes }] });
const withSkill = (changes: object) => withActor({ skills: [{ ...skill, ...changes }] });
const withTarget = (changes: object) => detail({ targets: [target(1, 900, changes)] });
const withDeaths = (...times: [number, number | null][]) =>
  withActor({ deaths: times.map(([atMs, reviveAtMs]) => ({ atMs, reviveAtMs })) });
const withAction = (changes: object) => {
  const action = { atMs: 0, skillCode: 1, kind: 'cast', remainingMs: null, ...changes };
  return withActor({ skillActions: [action] });
};
const damages = (...amounts: number[]) =>
  detail({ targets: amounts.map((damage, i) => target(i + 1, damage)) });

test.each([
  ['as it is', detail()],
  ['without targets', detail({ targets: [], primaryTargetKey: null })],
  ['with targets that took nothing', detail({ targets: [target(1, 0)], primaryTargetKey: null })],
  ['with equal targets', damages(700, 500, 500)],
  [
    'with the keys t100 and T7',
    detail({ actors: ['t100', 'T7'].map((key) => ({ ...actor, key })) }),
  ],
  ['with a skill and its part over time', withActor({ skills: [skill, { ...skill, dot: true }] })],
  ['with a death right at the revival', withDeaths([1000, 3000], [3000, null])],
  ['with a cast before the fight', withAction({ atMs: -120_000 })],
  ['with every list cut', detail({ truncated: TRUNCATIONS })],
  ['with the newer hit flags', detail({ hitFlags: 'plotter' })],
])('a detail passes %s', (_, value) => {
  expect(combatDetail(value)).toEqual(value);
});

test.each([
  ['a wrong primary target', detail({ primaryTargetKey: null })],
  ['a primary target that took nothing', detail({ targets: [target(1, 0)] })],
  ['targets out of order', damages(500, 500, 700)],
  ['a gap in the target keys', detail({ targets: [target(1, 9), target(3, 5)] })],
  ['a current target that is not listed', detail({ currentTargetKey: 't5' })],
  ['a player with the key of a target', withActor({ key: 't7' })],
  ['one player twice', detail({ actors: [actor, actor] })],
  ['one skill twice', withActor({ skills: [skill, skill] })],
  ['a skill without events', withSkill({ events: 0, critEvents: 0 })],
  ['fewer hits than events', withSkill({ hits: 3 })],
  ['a largest hit above the damage', withSkill({ max: 901 })],
  ['more perfect blocks than blocks', withSkill({ perfectBlockEvents: 2 })],
  ['missing effects', withActor({ effects: undefined })],
  ['health samples without a maximum', withTarget({ hpMax: null, hpLast: null, hp: [[0, 1]] })],
  ['a health sample above the maximum', withTarget({ hp: [[0, 1001]] })],
  ['overlapping deaths', withDeaths([1000, 3000], [2000, null])],
  ['a death after one without revival', withDeaths([1000, null], [2000, null])],
  ['a cooldown without its rest', withAction({ kind: 'cooldown' })],
  ['a cast too long before the fight', withAction({ atMs: -120_001 })],
  ['a cast of no skill', withAction({ skillCode: 0 })],
  ['a bad experimental stream', detail({ experimental: {} })],
  ['unknown hit flags', detail({ hitFlags: '' })],
  ['a truncation named twice', detail({ truncated: ['skills', 'skills'] })],
])('a detail is refused for %s', (_, value) => {
  expect(combatDetail(value)).toBeNull();
});

test('a bad replay and an unfitting last hit are dropped alone', () => {
  const source = { key: 'e1', kind: 'npc', templateCode: null };
  const hit = { atMs: 4000, amount: 50, skillCode: 0, source };
  const hits = [hit, { ...hit, atMs: 3999 }, { ...hit, atMs: 9001 }, { ...hit, amount: 0 }];
  const deaths = hits.map((lastHit) => ({ atMs: 9000, reviveAtMs: 9000, lastHit }));
  const passed = combatDetail({ ...withActor({ deaths }), replay: {} });
  expect(passed).not.toHaveProperty('replay');
  expect(passed?.actors[0]?.deaths?.map((death) => death.lastHit)).toEqual([
    hit,
    undefined,
    undefined,
    undefined,
  ]);
});

test('an inspection obeys the rules of the fields that it has', () => {
  const seen = { ...actor, damageTaken: { damage: 5, hits: 1 }, timeline: [-1] };
  const light = combatInspection(detail({ actors: [seen] }));
  expect(light).toEqual({
    actors: [{ key: 'own', skills: [skill], damageTaken: { damage: 5, hits: 1 } }],
    targets: [{ key: 't1', templateCode: null, damage: 900, hpMax: 1000, hpLast: 0 }],
    primaryTargetKey: 't1',
    currentTargetKey: null,
  });
  expect(
    detailInspection(combatDetail({ ...detail(), actors: [{ ...seen, timeline: [] }] })!),
  ).toEqual(light);
  expect(combatInspection(withActor({ damageTaken: { damage: 5, hits: 0 } }))).toBeNull();
  expect(combatInspection(withActor({ skillTimingIncomplete: 1 }))).toBeNull();
});
