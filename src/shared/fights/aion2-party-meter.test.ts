import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { capturePartyEncounter, type PartyMember, partyDamage } from './aion2-party-meter';

function member(key: string, damage: number | null, changes: object = {}): PartyMember {
  return { key, name: null, classId: null, damage, membership: 'party', ...changes };
}

function party(members: unknown[], changes: object = {}) {
  return {
    state: 'finalized',
    reason: 'stopped',
    quality: 'incomplete',
    damage: 1000,
    events: 3,
    hits: 3,
    firstHitAt: 0,
    lastHitAt: 2000,
    elapsedMs: 2000,
    dps: null,
    rejectedMessages: 0,
    issues: [],
    source: 'capture',
    members,
    ...changes,
  };
}

const two = [member('a', 600), member('b', 400)];

test.each([
  ['one member', [member('a', 1000)], {}],
  ['33 members', Array.from({ length: 33 }, (_, i) => member(`m${i}`, i ? 0 : 1000)), {}],
  ['one member twice', [member('a', 600), member('a', 400)], {}],
  ['a member without a name', [member('a', 600, { name: undefined }), member('b', 400)], {}],
  ['damage that does not add up', [member('a', 600), member('b', 399)], {}],
  [
    'unknown damage in a pilot fight',
    [member('a', 1000), member('b', null)],
    { quality: 'pilot', dps: 500 },
  ],
  ['healing of one member alone', [member('a', 600, { healing: 1 }), member('b', 400)], {}],
  ['another source', two, { source: 'import' }],
])('a party is refused for %s', (_, members, changes) => {
  expect(capturePartyEncounter(party(members, changes))).toBeNull();
});

test('a party leaves out the own character and what does not qualify', () => {
  const own = { ownName: 'Maerwyn', ownClassId: 'cleric', ownServerId: 5 };
  const odd = { dungeonId: 0, ownKey: 'c' };
  const members = [member('a', 600, { level: 101, combatPower: 5, ready: null }), member('b', 400)];
  expect(capturePartyEncounter(party(members, { ...own, ...odd }))).toEqual(
    party([member('a', 600, { combatPower: 5, ready: null }), member('b', 400)], {
      ownServerId: 5,
    }),
  );
});

test('with two leaders nobody leads', () => {
  const lead = (...leaders: boolean[]) => {
    const members = leaders.map((leader, i) => member(`m${i}`, i ? 0 : 1000, { leader }));
    return capturePartyEncounter(party(members))?.members.map((entry) => entry.leader);
  };
  expect(lead(true, false)).toEqual([true, false]);
  expect(lead(true, true, false)).toEqual([undefined, undefined, undefined]);
});

test('only members have actors in the detail', () => {
  const fight = sampleFight({ durationMs: 5000 }).party();
  const [first, ...others] = fight.detail!.actors;
  const detail = {
    ...fight.detail!,
    replay: undefined,
    actors: [{ ...first!, key: 'stranger' }, ...others],
  };
  expect(capturePartyEncounter(fight)).toEqual(fight);
  expect(capturePartyEncounter({ ...fight, detail })).toBeNull();
});

test('the meter ranks the members, those without figures last', () => {
  const members = [member('a', 300), member('b', null), member('c', 700), member('d', 300)];
  const figures = partyDamage({ members: [...members, member('c', 9)], elapsedMs: 2000 });
  expect(figures).toMatchObject({ damage: 1300, dps: 650, healing: null, hps: null });
  expect(figures.members.map(({ key, dps, share, bar }) => [key, dps, share, bar])).toEqual([
    ['c', 350, 70_000 / 1300, 100],
    ['a', 150, 30_000 / 1300, 30_000 / 700],
    ['d', 150, 30_000 / 1300, 30_000 / 700],
    ['b', null, null, 0],
  ]);
  const unknown = partyDamage({ members: [member('a', null), member('b', null)], elapsedMs: 2000 });
  expect(unknown).toMatchObject({ damage: null, dps: null });
  expect(unknown.members).toMatchObject([
    { share: null, bar: 0 },
    { share: null, bar: 0 },
  ]);
});

test('a long fight is checked in about the time that its JSON takes to parse', () => {
  const text = JSON.stringify(sampleFight().party());
  const value = JSON.parse(text);
  const fastest = (run: () => void) => {
    const times = Array.from({ length: 30 }, () => {
      const start = performance.now();
      run();
      return performance.now() - start;
    });
    return Math.min(...times);
  };
  const parsing = fastest(() => JSON.parse(text));
  expect(fastest(() => capturePartyEncounter(value))).toBeLessThan(parsing * 1.5);
});
