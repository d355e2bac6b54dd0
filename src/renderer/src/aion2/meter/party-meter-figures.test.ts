import { FIGHT_SCENES } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { unavailableEncounter } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { armory } from '../../backend/functions/armory';
import { ownCombatClock } from './frames/own-combat-clock';
import {
  lobbyRanking,
  partyCombatClock,
  partyFigures,
  partyFills,
  partyLobby,
  shownParty,
} from './party-meter-figures';
import { OTHERS_KEY } from './ranking/party-ranking';

const fight = sampleFight();
const lobby = fight.party(-1000);
const running = fight.party(30_000);
const over = fight.party();

function status(party: MeterStatus['party'], total: MeterStatus['totals']['party'] = null) {
  const totals = { revision: 1, own: null, party: total };
  const encounter = fight.own(30_000);
  return { party, totals, encounter, resources: null, ping: null } as unknown as MeterStatus;
}

test('a new lobby takes the place of the totals until its first fight', () => {
  expect(partyLobby(lobby)).toBe(true);
  expect(shownParty(over, lobby)).toBe(lobby);
  expect(shownParty(over, running)).toBe(over);
  expect(shownParty(null, running)).toBeNull();
});

test.each([
  [
    'readiness',
    { 0: { leader: true, ready: false }, 1: { ready: true }, 2: { ready: true } },
    '3/8 ready',
  ],
  ['the order', {}, 'By gear score'],
])('a lobby tells %s', (_, marks: Record<number, object>, aside) => {
  const members = lobby.members.map(({ ready: _, leader: __, ...member }, place) => ({
    ...member,
    ...marks[place],
  }));
  expect(partyCombatClock({ ...lobby, members }, true, 0, true, 'itemLevel')).toMatchObject({
    phase: 'idle',
    hint: 'Lobby · Abyssal Forge: Ludra · Normal',
    detail: 'Sorted by gear score until the first fight',
    heading: { aside },
  });
  const elsewhere = partyCombatClock({ ...lobby, dungeonId: 1 }, false, 0, true, 'itemLevel');
  expect(elsewhere).toMatchObject({ hint: 'Lobby' });
});

test('players whose score is unknown come last in a lobby', () => {
  const [first, second, third, fourth] = partyFigures(over).members;
  const rows = lobbyRanking(
    [
      { ...first!, itemLevel: null, combatPower: 1 },
      { ...second!, itemLevel: 10, combatPower: 5 },
      { ...third!, itemLevel: 10, combatPower: 9 },
      { ...fourth!, itemLevel: 30 },
    ],
    'itemLevel',
  );
  expect(rows.map(({ key }) => key)).toEqual([fourth, third, second, first].map((row) => row!.key));
  expect(rows[0]).toMatchObject({ damage: null, dps: null, share: null, bar: 0 });
});

test.each([
  ['a running fight', running, false, { phase: 'active', elapsedMs: 7 }],
  ['a fight that is over', over, false, { phase: 'ended' }],
  [
    'a parse that is over',
    { ...over, reason: 'timed-parse' as const },
    false,
    { timedParse: 'finished' },
  ],
  [
    'the total of a party that waits',
    { ...over, state: 'waiting' as const },
    true,
    { phase: 'ended' },
  ],
  [
    'a party that waits',
    { ...over, state: 'waiting' as const },
    false,
    { hint: 'Waiting for combat' },
  ],
])('the clock of %s', (_, party, total, clock) => {
  expect(partyCombatClock(party, total, 7, false, 'combatPower')).toMatchObject(clock);
});

test('bars follow a status as the ranking will', () => {
  const options = { total: false, measure: 'damage', barLength: 'top', others: null } as const;
  const fills = partyFills(status(running), options);
  const [top, next] = partyFigures(running).members;
  expect(fills.get(top!.key)).toBe(100);
  expect(fills.get(next!.key)).toBeCloseTo(next!.bar);
  expect(new Set(partyFills(status(lobby), options).values())).toEqual(new Set([0]));
  expect(partyFills(status(null), options).size).toBe(0);

  const others = () => ({ damage: 1e9, listedDamage: 1 });
  expect(partyFills(status(running), { ...options, others }).get(OTHERS_KEY)).toBe(100);
  const total = { ...options, others, total: true };
  expect(partyFills(status(running), total).has(OTHERS_KEY)).toBe(false);
  // Shares of the boss and of the whole fight can't be compared.
  const shares = partyFills(status(running), { ...options, others, barLength: 'share' });
  expect(shares.get(OTHERS_KEY)).toBe(100);
});

const dummy = sampleFight({ scene: FIGHT_SCENES.dummy });
const press = () => {};

test.each([
  ['no game', null, false, { hint: 'Waiting for AION 2', detail: 'Open the game to begin' }],
  [
    'a missing driver',
    'npcap-not-running',
    false,
    {
      hint: 'Npcap needed',
      detail: 'Damage tracking needs the Npcap driver',
      action: { label: 'Set up', title: 'Open Setup', press },
    },
  ],
  [
    'a lost connection',
    'capture-failed',
    false,
    {
      hint: 'Reconnecting…',
      detail: 'Reconnecting to damage tracking automatically (capture-failed)',
    },
  ],
  ['an unknown character', 'identity-unavailable', false, { phase: 'idle' }],
] as const)('without figures because of %s', (_, reason, total, clock) => {
  const figures = reason && unavailableEncounter(reason);
  expect(ownCombatClock(figures, total, 0, press, 'npcap')).toMatchObject(clock);
  expect(ownCombatClock(figures, total, 0, undefined, 'npcap')).not.toHaveProperty('action');
});

test('the own clock', () => {
  const clock = (figures: Parameters<typeof ownCombatClock>[0], total = false) =>
    ownCombatClock(figures, total, 5, press, 'helper');
  const waiting = dummy.own(-1000);
  expect(clock(waiting)).toMatchObject({ hint: 'Waiting for combat' });
  expect(clock({ ...waiting, damage: 4 }, true)).toMatchObject({ phase: 'ended' });
  const parse = { ...dummy.own(), reason: 'timed-parse' as const };
  expect(clock(parse)).toMatchObject({ phase: 'ended', timedParse: 'finished' });
  expect(clock(parse, true)).not.toHaveProperty('timedParse');
});

test('an Armory profile counts with whole scores of at least one', () => {
  const profile = { combatPower: 12_345.6, itemLevel: 0.5 };
  expect(armory.profile.read({ profile })).toEqual({ combatPower: 12_346, itemLevel: null });
  for (const found of [null, 'x', {}, { profile: null }]) {
    expect(armory.profile.read(found)).toBeNull();
  }
});
