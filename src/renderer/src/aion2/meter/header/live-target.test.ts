import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { FIGHT_SCENES } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterHudStatus } from '@/shared/fights/meter-hud-status';
import { createOthersTally, fieldBossReading, othersTally } from '../ranking/others-tally';
import { createKillEstimate } from './kill-estimate';
import { liveTarget, type SeenMeterStatus, targetFill } from './live-target';

const catalog = sampleCatalog('');
const kernon = sampleFight({ scene: FIGHT_SCENES['field-boss'] });

function status(atMs: number, fight = kernon): MeterStatus {
  return {
    ...EMPTY_METER_STATUS,
    party: fight.party(atMs),
    enabled: true,
    available: true,
    encounter: fight.own(atMs),
  };
}

test('the target is the same with the inspections inside of the fights and beside them', () => {
  const full = status(30_000);
  const hud = meterHudStatus(full);
  const seen = liveTarget(full, catalog, createKillEstimate());
  expect(seen).toMatchObject({ health: { atMs: full.party!.elapsedMs, bossOrNamed: true } });
  expect(liveTarget(hud, catalog, createKillEstimate())).toEqual(seen);
  const { last, max } = seen!.health!;
  expect(targetFill(hud, catalog)?.percent).toBeCloseTo((last * 100) / max);

  const alone = { ...hud, party: null };
  expect(liveTarget(alone, catalog, createKillEstimate())!.target.damage).toBe(
    hud.inspection.own!.targets[0]!.damage,
  );
});

test('only bosses of a running fight have a time to kill', () => {
  const timeLeft = (names: typeof catalog | null, change: (at: MeterStatus) => MeterStatus) => {
    const estimate = createKillEstimate();
    let live = null;
    for (let atMs = 20_000; atMs <= 30_000; atMs += 500) {
      live = liveTarget(change(status(atMs)), names, estimate);
    }
    return live?.health?.timeToKillMs;
  };
  expect(timeLeft(catalog, (at) => at)).toBeGreaterThan(0);
  expect(timeLeft(null, (at) => at)).toBeNull();
  const over = ({ party, ...rest }: MeterStatus): MeterStatus => ({
    ...rest,
    party: { ...party!, state: 'finalized' },
  });
  expect(timeLeft(catalog, over)).toBeNull();
});

test('others have dealt what a field boss lost and nobody in the meter did', () => {
  const boss = (hp: number, listedDamage: number) => ({
    target: 'party:1',
    maxHp: 1_000_000,
    hp,
    listedDamage,
  });
  const start = othersTally(null, boss(1_000_000, 0));
  const later = othersTally(start, boss(900_000, 60_000));
  expect(later).toMatchObject({ damage: 40_000, listedDamage: 60_000 });
  expect(othersTally(later, boss(940_000, 60_000)).startHp).toBe(1_000_000);
  expect(othersTally(later, boss(960_000, 60_000)).damage).toBe(0);
  expect(othersTally(later, boss(890_000, 10)).damage).toBe(0);
  expect(othersTally(later, { ...boss(800_000, 60_000), target: 'own:1' }).damage).toBe(0);
});

test('a tally goes on through statuses without the boss, and looks ahead without counting', () => {
  const losing = (lost: number): SeenMeterStatus => {
    const hud = meterHudStatus(status(30_000));
    const [target] = hud.inspection.party!.targets;
    const targets = [{ ...target!, hpMax: 10_000_000, hpLast: 9_000_000 - lost }];
    return { ...hud, inspection: { own: null, party: { ...hud.inspection.party!, targets } } };
  };
  const { take, peek } = createOthersTally();
  expect(peek(losing(0))).toBeNull();
  expect(take(losing(0))).toMatchObject({ damage: 0 });
  expect(take({ ...losing(0), party: null })).toBeNull();
  expect(peek(losing(700))).toMatchObject({ damage: 700 });
  expect(take(losing(500))).toMatchObject({ damage: 500 });
});

test('without the own damage among the party’s, the others’ can’t be told apart', () => {
  const seen = status(30_000);
  expect(fieldBossReading(seen)?.target).toMatch(/^party:/);
  expect(fieldBossReading({ ...seen, party: null })?.target).toMatch(/^own:/);
  const renamed = { ...seen, encounter: { ...seen.encounter!, ownName: 'Somebody' } };
  expect(fieldBossReading(renamed)).toBeNull();
  expect(fieldBossReading(status(30_000, sampleFight()))).toBeNull();
});
