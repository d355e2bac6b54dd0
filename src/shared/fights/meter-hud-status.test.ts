import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import { combatOutline } from './aion2-combat-detail';
import { EMPTY_METER_STATUS, type MeterStatus } from './aion2-meter-status';
import { fightActive, meterHudStatus } from './meter-hud-status';

const fight = sampleFight({ durationMs: 12_000 });

const status = (change: Partial<MeterStatus>): MeterStatus => ({
  ...EMPTY_METER_STATUS,
  enabled: true,
  available: true,
  ...change,
});

test('widgets get the figures of a fight without its detail', () => {
  const encounter = fight.own();
  const party = fight.party(6000);
  const light = meterHudStatus(status({ encounter, party }));
  expect(light.inspection).toEqual({
    own: combatOutline(encounter.detail!),
    party: combatOutline(party.inspection!),
  });
  expect(light.encounter).toMatchObject({ damage: encounter.damage });
  for (const figures of [light.encounter, light.party]) {
    expect(Object.keys(figures!)).not.toContain('detail');
    expect(Object.keys(figures!)).not.toContain('inspection');
  }
  expect(meterHudStatus(light)).toEqual(light);
});

test('a fight is on while either meter captures one', () => {
  const party = fight.party(6000);
  expect(fightActive(status({ encounter: fight.own() }))).toBe(false);
  expect(fightActive(status({ encounter: fight.own(), party }))).toBe(true);
});
