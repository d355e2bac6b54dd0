import { expect, test } from 'vitest';
import {
  type PvpActivity,
  type PvpContext,
  type PvpParticipant,
  type PvpSession,
  pvpActivity,
} from '@/shared/readings/aion2-pvp';
import { pvpTracker } from './aion2-pvp-tracker';

const own = { name: 'Maerwyn', serverId: 1301 };

function context(mapId: number | null, mapReadAt = 100): PvpContext {
  return {
    mapId,
    mapReadAt: mapId === null ? null : mapReadAt,
    artifacts: [],
    occupations: [],
    artifactsReadAt: null,
    readAt: mapReadAt,
  };
}

function start(mapId = 62) {
  const finished: PvpSession[] = [];
  const clock = { now: 1000 };
  const tracker = pvpTracker({
    now: () => clock.now,
    newId: () => String(finished.length),
    ended: (session) => finished.push(session),
  });
  tracker.character(own);
  tracker.context(context(mapId));
  const ends = () => finished.map(({ endReason, partial }) => [endReason, partial]);
  return { tracker, finished, ends, clock };
}

function activity(change: Partial<PvpActivity> = {}): PvpActivity {
  return { at: 2000, sent: 0, incoming: 0, healing: 0, deaths: 0, ...change };
}

function fighter(key: string, change: Partial<PvpParticipant> = {}): PvpParticipant {
  return {
    key,
    name: key,
    classId: null,
    relation: 'other',
    sent: 1,
    incoming: 0,
    restoration: 0,
    incomingToYou: 0,
    deaths: 0,
    health: null,
    ...change,
  };
}

test('sessions follow the maps and never overlap', () => {
  const { tracker, finished, ends, clock } = start(50);
  expect(tracker.current()).toBeNull();
  tracker.context(context(20, 500));
  expect(tracker.current()).toMatchObject({ startedAt: 500, mapId: 20, character: own });
  clock.now = 3000;
  tracker.context(context(62, 2900));
  expect(finished[0]).toMatchObject({ endedAt: 3000, endReason: 'left-map', partial: false });
  expect(tracker.current()?.startedAt).toBe(3000);
  tracker.context(null);
  tracker.context(context(62));
  tracker.character({ ...own, name: 'Oswin' });
  expect([tracker.current(), tracker.location()]).toEqual([null, null]);
  expect(ends()).toEqual([
    ['left-map', false],
    ['capture-ended', true],
    ['character-changed', true],
  ]);
});

test('a stopped session starts again by hand or on another map', () => {
  const { tracker } = start(62);
  const isOpen = () => tracker.current() !== null;
  tracker.finish('stopped');
  tracker.context(context(62));
  expect(isOpen()).toBe(false);
  tracker.start();
  expect(isOpen()).toBe(true);
  tracker.finish('stopped');
  tracker.context(context(50));
  tracker.context(context(62));
  expect(isOpen()).toBe(true);
});

test('a session and the next one go on when the clock is set back', () => {
  const { tracker, finished, clock } = start();
  const HOUR = 3_600_000;
  clock.now = 10 * HOUR;
  const seen = (remaining: number) =>
    activity({
      at: clock.now,
      sent: 5,
      participants: [fighter('a', { health: { remaining, observedAt: clock.now } })],
    });
  tracker.context(context(50, clock.now));
  tracker.context(context(62, clock.now));
  tracker.activity(seen(80));
  clock.now -= 2 * HOUR;
  expect(tracker.activity(seen(50))).toBe(true);
  expect(tracker.combat()?.participants[0]?.health?.remaining).toBe(50);
  tracker.context(context(20, clock.now));
  const [, ended] = finished;
  expect(ended).toMatchObject({ sent: 10 });
  expect(ended!.endedAt! - ended!.startedAt).toBeLessThan(1000);
  expect(tracker.activity(seen(50))).toBe(true);
  expect(tracker.current()).toMatchObject({ sent: 5 });
});

test('only what tells something changes a session', () => {
  const { tracker } = start();
  const bystander = fighter('b', { sent: 0 });
  expect(tracker.activity(activity({ participants: [bystander] }))).toBe(false);
  expect(tracker.activity(activity({ at: 99, sent: 5 }))).toBe(false);
  expect(tracker.activity(activity({ sent: 5, deaths: 1 }))).toBe(true);
  expect(tracker.activity(activity({ at: 1500, sent: 7 }))).toBe(true);
  expect(tracker.current()).toMatchObject({ sent: 12, deaths: 1, lastObservedAt: 2000 });
});

test('fighters add up, and their health is the one seen last', () => {
  const { tracker } = start();
  const seen = (remaining: number, observedAt: number) =>
    fighter('a', { health: { remaining, observedAt } });
  tracker.activity(activity({ participants: [seen(50, 900)] }));
  tracker.activity(activity({ participants: [seen(80, 800)] }));
  expect(tracker.combat()?.participants).toEqual([
    fighter('a', { sent: 2, health: { remaining: 50, observedAt: 900 } }),
  ]);
  expect(tracker.activity(activity({ healthReset: true }))).toBe(true);
  expect(tracker.combat()?.participants[0]?.health).toBeNull();
  tracker.activity(activity({ at: 2500, partyChanged: true }));
  expect(tracker.combat()).toEqual({ startedAt: 2500, participants: [], truncated: false });
});

test('fighters have names as long as the game lets them be', () => {
  const named = (length: number) =>
    pvpActivity(activity({ participants: [fighter('a', { name: 'n'.repeat(length) })] }));
  expect([named(71) !== null, named(72)]).toEqual([true, null]);
});

test('a party member takes the place of a stranger', () => {
  const { tracker } = start();
  const crowd = Array.from({ length: 128 }, (_, index) => fighter(`s${index}`));
  tracker.activity(activity({ participants: crowd }));
  const keys = () => tracker.combat()!.participants.map(({ key }) => key);
  tracker.activity(activity({ participants: [fighter('late')] }));
  expect([keys().length, keys().includes('late'), tracker.combat()?.truncated]).toEqual([
    128,
    false,
    true,
  ]);
  tracker.activity(activity({ participants: [fighter('friend', { relation: 'party' })] }));
  expect([keys().length, keys()[0], keys().at(-1)]).toEqual([128, 's1', 'friend']);
});
