import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { AION_MONSTERS } from 'stand-ins/backend/world/names';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test, vi } from 'vitest';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { EncounterReason } from '@/shared/fights/aion2-encounter';
import { type FightSettings, keepsFight, meterSkipsFight } from './aion2-fight-retention';

const catalog = sampleCatalog('');
const codeOf = (wanted: (name: string, boss: boolean) => boolean) =>
  AION_MONSTERS.find(({ name, boss }) => wanted(name, boss))!.code;
const BOSS = codeOf((_name, boss) => boss);
const TRASH = codeOf((name, boss) => !boss && !/Scarecrow|Punching/.test(name));
const DUMMY = codeOf((name) => /Training Scarecrow|Punching Bag/.test(name));

const settings: FightSettings = {
  savedFights: 'bosses',
  saveTrainingDummyFights: false,
  meterFights: 'bosses',
};
const reading = sampleFight({ durationMs: 5000 }).own();

function fightAgainst(templateCode: number, reason: EncounterReason = 'inactivity'): StoredCombat {
  const detail = reading.detail!;
  const targets = [{ ...detail.targets[0]!, templateCode }];
  return {
    version: 1,
    scope: 'own',
    sourceKey: '0'.repeat(64),
    adapterVersion: '1',
    snapshot: { ...reading, reason, detail: { ...detail, targets } },
  };
}

test.each([
  ['every fight, also of a dummy', DUMMY, { savedFights: 'all' }, true],
  ['a boss', BOSS, {}, true],
  ['no trash', TRASH, {}, false],
  ['no dummy', DUMMY, {}, false],
  ['a dummy that is asked for', DUMMY, { saveTrainingDummyFights: true }, true],
] as const)('the history keeps %s', (_what, target, change, kept) => {
  const log = vi.fn();
  const keeps = keepsFight({
    settings: () => ({ ...settings, ...change }),
    catalog: () => catalog,
    log,
  });
  expect(keeps(fightAgainst(target))).toBe(kept);
  expect(keeps(fightAgainst(target, 'stopped'))).toBe(true);
  expect(log).toHaveBeenCalledTimes(kept ? 0 : 1);
});

test('a fight of an unknown kind is kept, a dropped one is logged', () => {
  const log = vi.fn();
  const services = { settings: () => settings, log };
  expect(keepsFight({ ...services, catalog: () => null })(fightAgainst(TRASH))).toBe(true);
  const keeps = keepsFight({ ...services, catalog: () => catalog });
  keeps(fightAgainst(TRASH));
  keeps(fightAgainst(TRASH));
  expect(log).toHaveBeenLastCalledWith('fight-not-saved', {
    scope: 'own',
    fightKind: 'trash',
    savedFights: 'bosses',
    fightsNotSaved: 2,
    reason: 'inactivity',
    targetTemplateCode: TRASH,
    damage: reading.damage,
    elapsedMs: reading.elapsedMs,
  });
});

test('the meter passes over trash, known from the light view of a running fight too', () => {
  const { snapshot } = fightAgainst(TRASH);
  const { detail, ...figures } = snapshot;
  const running = { ...figures, inspection: detail! };
  expect(meterSkipsFight(running, settings, catalog)).toBe(true);
  expect(meterSkipsFight(running, { ...settings, meterFights: 'all' }, catalog)).toBe(false);
  expect(meterSkipsFight(figures, settings, catalog)).toBe(false);
  expect(meterSkipsFight(fightAgainst(DUMMY).snapshot, settings, catalog)).toBe(false);
});
