import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { AION_MONSTERS } from 'stand-ins/backend/world/names';
import { FIGHT_SCENES, type FightScene } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { dungeonByBoss } from '@/shared/aion2-combat/dungeons';
import type { EncounterReason } from '@/shared/fights/aion2-encounter';
import { localFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

export const CATALOG = sampleCatalog('');

const CAVE = AION_MONSTERS.filter(({ place }) => place === 'Krao Cave').map(({ code }) => code);
const TRASH = AION_MONSTERS.find(({ boss, name }) => !boss && !name.startsWith('Training'))!.code;

interface Visit {
  scene: Partial<FightScene>;
  /** Minutes after the visit began. */
  at: number;
  endedBy?: EncounterReason;
  /** Only a part of the fight was fought. */
  until?: number;
  own?: boolean;
}

const inCave = (code: number): Partial<FightScene> => ({
  targets: [code],
  dungeonId: dungeonByBoss.get(`${code}`) ?? null,
  durationMs: 60_000,
  players: 6,
});

/** An evening of fights: a dungeon with a wipe, trash and kills, and some fights outside of it. */
const EVENING: Visit[] = [
  { at: 0, scene: inCave(CAVE[0]!) },
  { at: 4, scene: { ...inCave(CAVE[0]!), targets: [TRASH], durationMs: 20_000 } },
  { at: 6, scene: inCave(CAVE[1]!), until: 40_000, endedBy: 'combat-ended' },
  { at: 9, scene: inCave(CAVE[1]!) },
  { at: 14, scene: inCave(CAVE[2]!), until: 30_000, endedBy: 'capture-failed' },
  { at: 90, scene: FIGHT_SCENES['field-boss'] },
  { at: 120, scene: FIGHT_SCENES.dummy, own: true },
  { at: 150, scene: FIGHT_SCENES.pvp },
  { at: 180, scene: { ...FIGHT_SCENES.boss, durationMs: 60_000 } },
];

/** What was read of one evening, without the times. */
const readings = EVENING.map(({ scene, until, endedBy, own }, seed) => {
  const whole = { ...FIGHT_SCENES.boss, ...scene };
  const fight = sampleFight({ scene: whole, durationMs: whole.durationMs, startedAt: 0, seed });
  const form = endedBy && { brokenOff: endedBy };
  const common = { version: 1 as const, sourceKey: '', adapterVersion: '0.17.0' };
  return localFight(
    own
      ? { ...common, scope: 'own', snapshot: fight.own(until, form) }
      : { ...common, scope: 'party', snapshot: fight.party(until, form) },
  );
});

/** Saved fights of many evenings, the latest first. */
export function savedFights(count: number, now = Date.now()): MeterFight[] {
  return Array.from({ length: count }, (_, i) => {
    const evening = Math.floor(i / EVENING.length);
    const place = EVENING.length - 1 - (i % EVENING.length);
    return {
      ...readings[place]!,
      sourceKey: i.toString(16).padStart(64, '0'),
      startedAt: now - (evening + 1) * DAY + EVENING[place]!.at * MINUTE,
      favorite: i % 11 === 3,
    };
  });
}
