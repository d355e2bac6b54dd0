import { expect, test } from 'vitest';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter, PartyMember } from '@/shared/fights/aion2-party-meter';
import { createMeterTotals } from './aion2-meter-totals';

function fight(start: number, seconds: number, damage: number, changes: object = {}) {
  const end = start + seconds * 1000;
  const snapshot: EncounterSnapshot = {
    state: 'active',
    reason: null,
    quality: 'pilot',
    damage,
    events: 1,
    hits: 1,
    firstHitAt: start,
    lastHitAt: end,
    elapsedMs: end - start,
    dps: null,
    rejectedMessages: 1,
    issues: [],
    ownName: 'Miravel',
    ownClassId: 'gladiator',
    active: { firstHitAt: start, lastHitAt: end, firstHealAt: null, lastHealAt: null },
  };
  return { ...snapshot, ...changes };
}

const member = (name: string | null, damage: number | null, key = 'k'): PartyMember => ({
  key,
  name,
  classId: null,
  damage,
  membership: 'party',
});

function party(start: number, members: PartyMember[], changes: object = {}): PartyEncounter {
  const { ownName, ownClassId, active, ...figures } = fight(start, 10, 0);
  return { ...figures, source: 'capture', members, ...changes };
}

const summary = (members: PartyMember[] | undefined) =>
  members?.map(({ key, name, damage }) => [key, name, damage]);

test('fights add up, each with its last reading', () => {
  const totals = createMeterTotals();
  totals.observe(fight(0, 5, 700), null);
  totals.observe(fight(0, 10, 1000), null);
  totals.observe(fight(60_000, 20, 2000, { issues: ['buffer-limit'] }), null);
  totals.observe(fight(120_000, 1, 9, { events: 0 }), null);
  totals.observe(fight(5000, 1, 9), null);
  const { own } = totals.observe(fight(120_000, 30, 3000), null);
  expect(own).toMatchObject({
    damage: 6000,
    elapsedMs: 60_000,
    dps: 100,
    healing: 0,
    rejectedMessages: 3,
    quality: 'pilot',
    issues: ['buffer-limit'],
    active: { hitMs: 60_000, healMs: null, firstHitAt: null },
  });
});

test('after a reset in the middle of a fight only its rest counts', () => {
  const totals = createMeterTotals();
  const soFar = fight(0, 10, 1000);
  const partySoFar = party(0, [member('Oduya', 400)]);
  const { revision } = totals.observe(soFar, partySoFar);
  totals.reset(soFar, partySoFar);
  const rest = totals.observe(
    fight(0, 14, 1500),
    party(0, [member('Oduya', 450)], { elapsedMs: 14_000 }),
  );
  expect(rest.revision).toBe(revision + 1);
  expect(rest.own).toMatchObject({
    damage: 500,
    elapsedMs: 4000,
    rejectedMessages: 0,
    active: { hitMs: 4000 },
  });
  expect(rest.party).toMatchObject({ elapsedMs: 4000, members: [{ damage: 50 }] });

  const next = totals.observe(fight(60_000, 10, 100), party(60_000, [member('Oduya', 30)]));
  expect(next.own).toMatchObject({ damage: 600, elapsedMs: 14_000 });
  expect(next.party).toMatchObject({ elapsedMs: 14_000, members: [{ damage: 80 }] });
});

test('named members are the same in the next fight, others only by their key', () => {
  const totals = createMeterTotals();
  const first = party(0, [member('Oduya', 10, 'a'), member(null, 5, 'b')]);
  const second = party(60_000, [member('Oduya', null, 'c'), member(null, 7, 'd')]);
  totals.observe(fight(0, 10, 1), first);
  const both = totals.observe(fight(60_000, 10, 1), second);
  expect(summary(both.party?.members)).toEqual([
    ['total-0', 'Oduya', 10],
    ['total-1', null, 5],
    ['total-2', null, 7],
  ]);
  expect(both.party?.quality).toBe('incomplete');
  expect(totals.observe(fight(60_000, 10, 1), null).party).toBeNull();
  expect(totals.observe(fight(60_000, 10, 1), second).party?.members).toHaveLength(3);
  // Another server's player of the same name.
  const other = party(120_000, [{ ...member('Oduya', 3), serverId: 1302 }]);
  expect(totals.observe(fight(120_000, 10, 1), other).party?.members).toHaveLength(4);
});

test('the 33rd member is left out and makes the party total incomplete', () => {
  const crowd = (from: number) => Array.from({ length: 32 }, (_, i) => member(`m${from + i}`, 1));
  const totals = createMeterTotals();
  expect(totals.observe(fight(0, 1, 1), party(0, crowd(0))).party?.quality).toBe('pilot');
  const { party: total } = totals.observe(fight(0, 1, 1), party(60_000, crowd(1)));
  expect(total?.members).toHaveLength(32);
  expect(total?.quality).toBe('incomplete');
});

test('another character or an interrupted capture starts over', () => {
  const totals = createMeterTotals();
  const unnamed = totals.observe(fight(0, 1, 5, { ownName: null }), null);
  const named = totals.observe(fight(0, 1, 7), null);
  expect(named.revision).toBe(unnamed.revision + 1);
  expect(named.own?.damage).toBe(7);

  const ended = fight(0, 1, 7, { state: 'finalized', reason: 'process-exit' });
  const cleared = { revision: named.revision + 1, own: null, party: null };
  expect(totals.observe(ended, null)).toEqual(cleared);
  expect(totals.observe(null, null)).toEqual(cleared);
  totals.clear();
  expect(totals.observe(null, null)).toEqual(cleared);
  totals.reset(null, null);
  expect(totals.observe(null, null).revision).toBe(cleared.revision + 1);
});

test('a sum that is too large to be exact says so', () => {
  const totals = createMeterTotals();
  totals.observe(fight(0, 1, Number.MAX_SAFE_INTEGER), null);
  const { own } = totals.observe(fight(60_000, 1, 5), null);
  expect(own).toMatchObject({
    damage: Number.MAX_SAFE_INTEGER,
    quality: 'incomplete',
    issues: ['damage-limit'],
  });
});
