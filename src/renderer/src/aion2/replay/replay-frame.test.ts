/*
 * Checks how a moment of a fight, its arena and its list of events are worked out from recorded
 * samples. The helpers build a small combat detail with two players and one boss, and each test
 * fills in just the part it needs. Most expectations sit right on a boundary, such as the last
 * millisecond at which a marker is fresh, so changing a comparison from inclusive to exclusive
 * shows up here.
 */
import { expect, test } from 'vitest';
import type { ActorDetail, CombatDetail, TargetDetail } from '@/shared/fights/aion2-combat-detail';
import { latest, replayArena, replayEvents, replayFrame } from './replay-frame';

const actor = (key: string, fields: Partial<ActorDetail> = {}): ActorDetail => ({
  key,
  skills: [],
  timeline: [],
  effects: [],
  ...fields,
});

const boss: TargetDetail = {
  key: 't1',
  templateCode: null,
  damage: 0,
  hpMax: 1000,
  hpLast: 0,
  hp: [],
  effects: [],
};

/**
 * The fields are spread last, so they override the replay as well: passing replay: undefined there
 * gives a fight without any recording.
 */
function fight(replay: Partial<CombatDetail['replay']>, fields: Partial<CombatDetail> = {}) {
  const detail: CombatDetail = {
    version: 1,
    actors: [actor('own'), actor('a')],
    targets: [boss],
    primaryTargetKey: 't1',
    currentTargetKey: 't1',
    truncated: [],
    replay: { positions: [], health: [], aims: [], ...replay },
    ...fields,
  };
  return detail;
}

test('the latest sample is the last one up to the moment', () => {
  const samples: [number, string][] = [
    [0, 'a'],
    [5, 'b'],
    [5, 'c'],
    [9, 'd'],
  ];
  // Nothing precedes -1, hence undefined. Two samples share the time 5, and the later one in the
  // list wins.
  const found = [-1, 0, 4, 5, 8, 100].map((ms) => latest(samples, ms)?.[1]);
  expect(found).toEqual([undefined, 'a', 'a', 'c', 'c', 'd']);
});

test('a marker ages from where somebody was last seen', () => {
  const detail = fight({
    positions: [
      {
        key: 'a',
        samples: [
          [1000, 1, 1],
          [3000, 5, 7],
        ],
      },
    ],
  });
  const at = (ms: number) => replayFrame(detail, ms).markers[0];
  expect(at(999)).toBeUndefined();
  expect(at(1000)).toMatchObject({ kind: 'player', x: 1, ageMs: 0, health: null, down: false });
  // The trail reaches back 8000 ms and includes its edge, so the sample at 1000 still belongs to
  // it at 9000.
  expect(at(9000)?.trail).toEqual([
    [1, 1],
    [5, 7],
  ]);
  // Last seen at 3000, the marker is exactly 10 000 ms old here, which is not yet stale, though
  // its trail has already run out.
  expect(at(13_000)).toMatchObject({ stale: false, trail: [], x: 5, y: 7 });
  expect(at(13_001)?.stale).toBe(true);
});

test('a boss aims at whom it hit last, for a while and not at the dead', () => {
  const detail = fight({
    health: [
      {
        key: 'a',
        max: 50,
        samples: [
          [0, 50],
          [4000, 0],
        ],
      },
    ],
    aims: [
      [0, 't1', 'own'],
      [1000, 't1', 'a'],
      [5000, 't1', 'own'],
    ],
  });
  const aims = (ms: number) => replayFrame(detail, ms).aims.map(({ to }) => to);
  // At 4000 the player hit last has zero health, so the aim is dropped. The other has no health
  // readings and doesn't count as down. The hit at 5000 holds through 11 000, which is 6000 ms
  // later.
  expect([500, 1000, 4000, 5000, 11_000, 11_001].map(aims)).toEqual([
    ['own'],
    ['a'],
    [],
    ['own'],
    ['own'],
    [],
  ]);
});

test('damage grows with every full second', () => {
  const detail = fight({}, { actors: [actor('a', { timeline: [10, 5] })], replay: undefined });
  const damage = (ms: number) => replayFrame(detail, ms).damage[0]?.damage;
  // 999 ms is no full second yet, and past the end of the timeline the sum stays at 15.
  expect([999, 1000, 2000, 60_000].map(damage)).toEqual([0, 10, 15, 15]);
});

test('the arena is a square around everyone', () => {
  const arena = (...samples: [number, number, number][]) =>
    replayArena(fight({ positions: [{ key: 'a', samples }] }));
  expect(arena()).toBeNull();
  // One place has no extent, so the span is raised to 1000 and widened to 1200: 600 to each side
  // of (100, -100).
  expect(arena([0, 100, -100])).toEqual({ minX: -500, maxX: 700, minY: -700, maxY: 500 });
  // The wider side decides: 2000 becomes 2400, laid around the centre (1000, 250) on both axes.
  expect(arena([0, 0, 0], [1, 2000, 500])).toEqual({
    minX: -200,
    maxX: 2200,
    minY: -950,
    maxY: 1450,
  });
});

test('the moments tell of aims, deaths and health that was passed', () => {
  const names: Record<string, string> = { own: 'You', a: 'Aira', t1: 'Boss' };
  const detail = fight(
    {
      positions: [{ key: 't1', samples: [] }],
      aims: [
        [0, 't1', 'a'],
        [500, 't1', 'a'],
        [900, 't1', 'own'],
        [950, 't1', 'a'],
      ],
    },
    {
      actors: [
        actor('own', { deaths: [{ atMs: 1000, reviveAtMs: 3000 }] }),
        actor('a', { deaths: [{ atMs: 1000, reviveAtMs: null }] }),
      ],
      targets: [
        {
          ...boss,
          hp: [
            [100, 800],
            [1000, 200],
            [2000, 600],
            [2500, 500],
            [4000, 0],
            [4100, 0],
          ],
        },
      ],
    },
  );
  const told = replayEvents(detail, (key) => names[key]!).map(({ atMs, text }) => [atMs, text]);
  // The fall from 800 to 200 passes three marks at once. Rising to 600 tells nothing, but makes
  // the half mark passable again at 2500. The second zero reading is not another death.
  expect(told).toEqual([
    [0, 'Boss hits Aira'],
    [900, 'Boss hits You'],
    [950, 'Boss hits Aira'],
    [1000, 'You died'],
    [1000, 'Aira died'],
    [1000, 'Boss at 75%'],
    [1000, 'Boss at 50%'],
    [1000, 'Boss at 25%'],
    [2500, 'Boss at 50%'],
    [3000, 'You are back'],
    [4000, 'Boss died'],
  ]);
  const untracked = replayEvents({ ...detail, replay: undefined }, (key) => names[key]!);
  expect(untracked.some(({ kind }) => kind === 'health')).toBe(false);
});
