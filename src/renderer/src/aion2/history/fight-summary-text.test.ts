import { expect, test, vi } from 'vitest';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import { partyFight } from '../../../../../tests/support/party-fight';
import { CATALOG } from '../../../../../tests/support/saved-fights';
import { calendarDateTime } from '../../ui/time';
import { fightExport, fightExportName } from './fight-export';
import { fightImageName, imageEncounter } from './fight-image';
import { fightSummaryText, meterRowHint } from './fight-summary-text';

const row = (fields: Partial<MeterRow>): MeterRow => ({
  key: 'own',
  name: null,
  classId: null,
  damage: null,
  dps: null,
  share: null,
  bar: 0,
  ...fields,
});

const startedAt = new Date(2026, 2, 7, 4, 5).getTime();

const FIGHT: MeterFight = {
  ...partyFight({ startedAt }),
  durationMs: 83_900,
  damage: 1_500_000,
  dps: 17_878,
  members: [
    row({ name: 'Late', damage: null }),
    row({ name: null, damage: 500_000, dps: 5959, share: 33.33 }),
    row({ name: 'Miravel', classId: 'cleric', damage: 1_000_000, dps: 11_919, share: 66.67 }),
  ],
};

vi.stubGlobal('navigator', { language: 'en' });

test('a summary ranks the players and marks what is missing', () => {
  expect(fightSummaryText({ ...FIGHT, partial: true }, CATALOG).split('\n')).toEqual([
    `Ludra · 1:23 · ${calendarDateTime(startedAt)}`,
    'Party 1.5m · 17.88k DPS',
    '1. Miravel · Cleric · 1m · 11.92k/s · 66.7%',
    '2. Unknown player · 500k · 5.96k/s · 33.3%',
    '3. Late · ? · ?/s',
    'Some damage may be missing.',
  ]);
  const own = { ...FIGHT, scope: 'own' as const, live: true, detail: null, members: [] };
  expect(fightSummaryText(own, CATALOG)).toBe('1:23 · in progress\nDamage 1.5m · 17.88k DPS');
});

test('a row tells the five best skills and how its player fared', () => {
  const [actor] = FIGHT.detail!.actors;
  const [skill] = actor!.skills;
  const skills = [1, 2, 3, 4, 5, 6].map((damage) => ({
    ...skill!,
    damage: damage * 100,
    dot: damage === 6,
  }));
  const death = { atMs: 1, reviveAtMs: null };
  const actors = [
    { ...actor!, key: 'a', skills, damageTaken: { damage: 4000, hits: 3 }, deaths: [death] },
    { ...actor!, key: 'b', skills: [], damageTaken: { damage: 0, hits: 0 }, deaths: [] },
  ];
  const lines = meterRowHint({ actors }, 'a', CATALOG)!.split('\n');
  expect(lines).toHaveLength(7);
  expect(lines[1]).toMatch(/^\S.* \(DoT\) {2}600 · 29%$/);
  expect(lines[6]).toBe('Damage taken 4k · Deaths 1 (down now)');
  expect(meterRowHint({ actors }, 'b', CATALOG)).toBeNull();
  expect(meterRowHint({ actors }, 'c', CATALOG)).toBeNull();
});

test('images and exported files are named after their fight', () => {
  expect(fightImageName(FIGHT, CATALOG)).toBe('aion2-Ludra-2026-03-07-0405');
  expect(fightExportName(FIGHT)).toBe(`aion2-party-${startedAt}.json`);
  const unknown = { ...FIGHT, startedAt: null, targetCode: null, adapterVersion: undefined };
  expect(fightImageName(unknown, CATALOG)).toBe('aion2-Unknown target');
  expect(fightExportName(unknown)).toBe('aion2-party-unknown.json');
  expect(imageEncounter(unknown)).toBe(`${unknown.sourceKey}:party:`);
  expect(JSON.parse(fightExport(unknown))).toMatchObject({
    version: 1,
    adapterVersion: null,
    clock: { firstEventAt: null },
    fight: { scope: 'party', detail: { version: 1 } },
  });
});
