import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import {
  fieldBossRanking,
  measureRanking,
  OTHERS_KEY,
  type PartyMeterRow,
  partyRanking,
} from './party-ranking';

function row(name: string, fields: Partial<PartyMeterRow> = {}): PartyMeterRow {
  const known = { damage: 100, healing: 0, dps: 10, hps: 0, share: 50, bar: 0, fightMs: 10_000 };
  return { key: name, name, classId: null, ...known, ...fields };
}

const own: EncounterSnapshot = {
  ...sampleFight().own(),
  ownName: 'Mira',
  damage: 5000,
  healing: 300,
  ownCombatPower: 400,
  ownCombatPowerSource: 'broadcast',
  active: { firstHitAt: 1, lastHitAt: 2, firstHealAt: 3, lastHealAt: 4 },
};
const armory = { combatPower: 350, itemLevel: 90 };

function ownRow(fields: Partial<PartyMeterRow>, figures: EncounterSnapshot | null = own) {
  const rows = partyRanking([row('Mira', fields), row('Kestrel')], 'Mira', figures, armory);
  return rows.find((ranked) => ranked.own);
}

test('the own row takes what the party does not know from the own reading', () => {
  const active = { firstHitAt: 7, lastHitAt: 8, firstHealAt: 9, lastHealAt: 10 };
  expect(ownRow({ damage: null, active })).toMatchObject({
    damage: 5000,
    dps: 500,
    share: null,
    bar: 100,
    healing: 0,
    active: { firstHitAt: 1, lastHitAt: 2, firstHealAt: 9, lastHealAt: 10 },
  });
  expect(ownRow({ damage: 100 })).toMatchObject({ damage: 100, share: 50 });
  expect(ownRow({ damage: null }, { ...own, state: 'waiting' })).toMatchObject({
    damage: null,
    bar: 0,
    combatPower: 400,
  });
});

test.each<[string, Partial<PartyMeterRow>, EncounterSnapshot | null, number, string]>([
  ['the party', { combatPower: 500 }, own, 500, 'roster'],
  ['the game', {}, own, 400, 'broadcast'],
  ['the Armory', {}, null, 350, 'armory'],
  ['the Armory, not another character', {}, { ...own, ownName: 'Alt' }, 350, 'armory'],
])('combat power comes from %s', (_name, fields, figures, combatPower, combatPowerSource) => {
  expect(ownRow(fields, figures)).toMatchObject({ combatPower, combatPowerSource, itemLevel: 90 });
});

test('nobody is the own row while the own name is unknown', () => {
  const rows = partyRanking([row('Mira', { name: null })], null, own, armory);
  expect(rows[0]).toMatchObject({ own: false, combatPower: null, itemLevel: null });
});

test('somebody from another server who has the same name is not the player', () => {
  const members = [1302, 1301].map((serverId) => row('Mira', { key: `of ${serverId}`, serverId }));
  const figures = { ...own, ownServerId: 1301 };
  for (const known of [figures, { ...figures, state: 'unavailable' as const }]) {
    const rows = partyRanking(members, 'Mira', known, armory);
    expect(rows.filter((ranked) => ranked.own).map(({ key }) => key)).toEqual(['of 1301']);
  }
});

test('healing has shares only when everybody is known', () => {
  const rows = [row('a', { healing: 30 }), row('b', { healing: 60 }), row('c', { healing: 30 })];
  const shown = (members: PartyMeterRow[]) =>
    measureRanking(members, 'healing').map(({ key, bar, share }) => [key, bar, share]);
  expect(shown(rows)).toEqual([
    ['b', 100, 50],
    ['a', 50, 25],
    ['c', 50, 25],
  ]);
  expect(shown([...rows, row('d', { healing: null })]).map(([, , share]) => share)).toEqual(
    Array(4).fill(null),
  );
  expect(shown([row('a'), row('b')])).toEqual([
    ['a', 0, 0],
    ['b', 0, 0],
  ]);
});

test('a field boss is shared with everybody who hit it', () => {
  const members = [row('a', { damage: 300 }), row('b', { damage: 100 })];
  const shown = (damage: number, listedDamage: number) =>
    fieldBossRanking(members, { damage, listedDamage }).map(({ key, bar, share }) => [
      key,
      Math.round(bar),
      share,
    ]);
  expect(fieldBossRanking(members, { damage: 0, listedDamage: 400 })).toBe(members);
  expect(shown(300, 400).map(([key]) => key)).toEqual(['a', OTHERS_KEY, 'b']);
  expect(shown(600, 400)).toEqual([
    [OTHERS_KEY, 100, 60],
    ['a', 50, 30],
    ['b', 17, 10],
  ]);
  // Part of the members' damage went elsewhere.
  expect(shown(600, 300).map(([, , share]) => share)).toEqual([600 / 9, null, null]);
});
