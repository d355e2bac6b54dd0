import { FIGHT_SCENES } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import type { StoredCombat } from './aion2-combat-summary';
import type { EncounterSnapshot } from './aion2-encounter';
import {
  backedUpFight,
  detailedFight,
  type FightBackupRow,
  focusedFight,
  liveFight,
  localFight,
  type MeterFight,
  ownRanking,
  rateSpan,
  selectedFight,
  vantorVersionAtLeast,
} from './aion2-fight-entries';
import type { PartyEncounter } from './aion2-party-meter';

const STARTED = 1_800_000_000_000;
const played = sampleFight({ durationMs: 30_000, startedAt: STARTED });
const own = played.own();
const party = played.party();

const stored = (snapshot: EncounterSnapshot | PartyEncounter, sourceKey = 'a'.repeat(64)) =>
  ({
    version: 1,
    scope: 'members' in snapshot ? 'party' : 'own',
    sourceKey,
    adapterVersion: '0.17.0',
    snapshot,
  }) as StoredCombat;

test('the running fight is the party’s, else the own one, else none', () => {
  const running = { encounter: played.own(9000), party: played.party(9000) };
  const fight = liveFight(running)!;
  expect(fight).toMatchObject({ sourceKey: 'live', scope: 'party', live: true, detail: null });
  expect(fight.targetCode).toBe(FIGHT_SCENES.boss.targets[0]);
  expect(fight.members.filter((row) => row.own).map((row) => row.name)).toEqual([own.ownName]);
  const members = running.party.members.map((row) => ({ ...row, name: own.ownName! }));
  for (const row of members.slice(1)) row.serverId = 1302;
  const namesakes = liveFight({ ...running, party: { ...running.party, members } })!;
  expect(namesakes.members.filter((row) => row.own)).toHaveLength(1);
  const nameless = { ...running.encounter, ownName: null };
  expect(liveFight({ ...running, encounter: nameless })!.members.some((row) => row.own)).toBe(
    false,
  );

  expect(liveFight({ encounter: running.encounter, party })).toMatchObject({ scope: 'own' });
  expect(liveFight({ encounter: played.own(-1), party })).toBeNull();
  expect(liveFight({ encounter: null, party: null })).toBeNull();
});

test('a saved party fight marks the member that was the user', () => {
  const fight = localFight(stored(party));
  expect(fight).toMatchObject({ scope: 'party', dungeonId: 600_082, endReason: 'boss-defeated' });
  expect(fight.targetCode).toBe(FIGHT_SCENES.boss.targets[0]);
  expect(fight.members.filter((row) => row.own).map((row) => row.key)).toEqual([party.ownKey]);
  const unmatched = localFight(stored({ ...party, ownKey: null, dungeonId: null }));
  expect(unmatched.members.some((row) => row.own)).toBe(false);
  expect(unmatched).not.toHaveProperty('dungeonId');
});

test.each([
  ['whole', {}, { partial: false }],
  ['cut short', { reason: 'interrupted' as const }, { partial: true, cutShort: true }],
  ['missing a message', { rejectedMessages: 1 }, { partial: true }],
  ['of one instant', { elapsedMs: 0, dps: null }, { dps: null }],
  ['without a rate', { dps: null, damage: 500, elapsedMs: 1000 }, { dps: 500 }],
])('a saved own fight can be %s', (_how, changes, shown) => {
  const fight = localFight(stored({ ...own, ...changes }));
  expect(fight).toMatchObject(shown);
  expect('cutShort' in fight).toBe('cutShort' in shown);
});

test('rates follow the asked basis, and say when they can’t', () => {
  const active = { firstHitAt: 0, lastHitAt: 10_000, firstHealAt: null, lastHealAt: null };
  const snapshot = { ...own, damage: 1000, elapsedMs: 20_000, active };
  const fight = localFight(stored(snapshot), 'adps');
  expect(fight.members[0]!.dps).toBe(100);
  expect(rateSpan(fight, 'own', 'adps', 'damage')).toEqual({
    ms: 10_000,
    basis: 'adps',
    fallback: false,
  });
  expect(rateSpan(fight, 'own', 'adps', 'healing').ms).toBe(20_000);
  const old = localFight(stored({ ...snapshot, active: undefined }));
  expect(rateSpan(old, 'own', 'adps', 'damage')).toEqual({
    ms: 20_000,
    basis: 'edps',
    fallback: true,
  });
});

test('an unnamed character is the user, and no damage is no bar', () => {
  const row = { classId: null, dps: null };
  expect(ownRanking({ ...row, damage: 0 })[0]).toMatchObject({ key: 'own', name: 'You', bar: 0 });
  expect(ownRanking({ ...row, damage: null })[0]!.bar).toBe(0);
  expect(ownRanking({ ...row, damage: 1, name: 'Mira' })[0]).toMatchObject({
    name: 'Mira',
    bar: 100,
  });
});

const member = (name: string | null, damage: number | null, classId = 'cleric') => ({
  name,
  classId,
  damage,
  dps: null,
  share: null,
  own: false,
});

const backup: FightBackupRow = {
  fightId: 'f1',
  uploadId: 'u1',
  dedupeKey: 'b'.repeat(64),
  hasDetail: true,
  scope: 'party',
  startedAt: STARTED,
  durationMs: 2000,
  damage: 600,
  members: [member('Ana', 100), member('Ben', 400), member('Ana', 100)],
  quality: 'complete',
};

test('a backup has the party’s bars and a rate over the whole fight', () => {
  const fight = backedUpFight(backup);
  expect(fight).toMatchObject({ favorite: false, dps: 300, targetCode: null, partial: false });
  expect(fight.members.map(({ key, bar }) => [key, bar])).toEqual([
    ['u1-0', 25],
    ['u1-1', 100],
    ['u1-2', 25],
  ]);
  const silent = backedUpFight({ ...backup, members: [member('Ana', null)] });
  expect(silent.members[0]!.bar).toBe(0);
  const alone = { ...backup, scope: 'own' as const, own: { name: 'Ana', dps: 7 }, members: [] };
  expect(backedUpFight(alone)).toMatchObject({
    damage: 600,
    dps: 7,
    members: [{ key: 'own', name: 'Ana', damage: 600, dps: 7 }],
  });
});

test.each([
  [undefined, null],
  ['', null],
  ['0', null],
  ['boss', null],
  ['2301014', 2301014],
])('the target %j of a backup is %s', (targetTemplateId, code) => {
  expect(backedUpFight({ ...backup, targetTemplateId }).targetCode).toBe(code);
});

test('a downloaded detail names only the players that it can’t confuse', () => {
  const fight = backedUpFight(backup);
  const label = (key: string, name: string, own = false) => ({ key, name, classId: 'cleric', own });
  const actors = [label('m1', 'Ana'), label('m2', 'Ben', true)];
  const download = { fightId: 'f1', detail: party.detail!, actors };
  const detailed = detailedFight(fight, download);
  expect(detailed.members.map(({ key, own }) => [key, own])).toEqual([
    ['u1-0', false],
    ['m2', true],
    ['u1-2', false],
  ]);
  expect(detailed.targetCode).toBe(FIGHT_SCENES.boss.targets[0]);
  const twice = detailedFight(fight, { ...download, actors: [...actors, label('m3', 'Ben')] });
  expect(twice.members[1]!.key).toBe('u1-1');
  expect(detailedFight(fight, { ...download, fightId: 'f2' })).toBe(fight);
});

const saved = (sourceKey: string, scope: 'own' | 'party', startedAt: number) =>
  ({ sourceKey, scope, startedAt, durationMs: 60_000 }) as MeterFight;

test('a selection follows the running fight into its saved copy', () => {
  const old = saved('old', 'own', 1000);
  const copy = saved('new', 'own', 500_000);
  const live = { sourceKey: 'live', scope: 'own', startedAt: 500_000 } as const;
  expect(selectedFight([old], undefined)).toBe(old);
  expect(selectedFight([old], live)).toBeNull();
  expect(selectedFight([old, copy], live)).toBe(copy);
  expect(selectedFight([old, copy], { ...copy, sourceKey: 'gone' })).toBe(old);
  expect(selectedFight([], old)).toBeNull();
  expect(focusedFight([old, copy], live)).toBe(copy);
  expect(focusedFight([old], live)).toBeNull();
  expect(focusedFight([old], null)).toBeNull();
});

test('a selection follows the running fight when the party’s reading takes over', () => {
  const live = { sourceKey: 'live', scope: 'own', startedAt: 500_000 } as const;
  const takenOver = saved('live', 'party', 498_000);
  const next = saved('live', 'party', 600_000);
  expect(selectedFight([takenOver], live)).toBe(takenOver);
  expect(focusedFight([takenOver], live)).toBe(takenOver);
  expect(selectedFight([next], live)).toBeNull();
});

test.each([
  ['0.17.0', true],
  ['0.17.0+build5', true],
  ['0.17.0-beta', true],
  ['1.0.0', true],
  ['0.16.9', false],
  ['0.9', false],
  ['', false],
])('version %j is new enough: %s', (version, enough) => {
  expect(vantorVersionAtLeast(version, '0.17.0')).toBe(enough);
});
