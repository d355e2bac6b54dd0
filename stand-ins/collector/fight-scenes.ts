import { AION_MONSTERS } from 'stand-ins/backend/world/names';
import type { EncounterReason } from '@/shared/fights/aion2-encounter';

/** Who fights whom, and how it comes to its end. */
export interface FightScene {
  /** How many of the guild's players fight, the one at this machine first. */
  players: number;
  /** Template codes, the main target first; null for other players. */
  targets: readonly (number | null)[];
  dungeonId: number | null;
  ending: EncounterReason;
  durationMs: number;
  /** The targets don't hit back. */
  harmless?: boolean;
  /** The game doesn't tell how much life the targets have left. */
  hidesHealth?: boolean;
  /** The player asked for a parse of this length. */
  timedParseMs?: number;
}

function monster(name: string): number {
  const found = AION_MONSTERS.find((known) => known.name === name);
  if (!found) throw new Error(`No sample monster is named "${name}".`);
  return found.code;
}

export const DUNGEON_BOSS: FightScene = {
  players: 8,
  targets: [monster('Ludra'), monster('Mossback Grazer'), monster('Reedmarsh Stalker')],
  dungeonId: 600082,
  ending: 'boss-defeated',
  durationMs: 150_000,
};

const TRAINING_DUMMY: FightScene = {
  players: 1,
  targets: [monster('Training Scarecrow')],
  dungeonId: null,
  ending: 'combat-ended',
  durationMs: 45_000,
  harmless: true,
  hidesHealth: true,
};

const PVP_SKIRMISH: FightScene = {
  players: 4,
  targets: [null, null, null],
  dungeonId: null,
  ending: 'combat-ended',
  durationMs: 60_000,
  hidesHealth: true,
};

const FIELD_BOSS: FightScene = {
  players: 6,
  targets: [monster('Kernon of the West')],
  dungeonId: null,
  ending: 'boss-defeated',
  durationMs: 90_000,
};

/** The part of the Abyss in which the skirmish takes place. */
export const PVP_MAP = 20;

export const FIGHT_SCENES = {
  boss: DUNGEON_BOSS,
  dummy: TRAINING_DUMMY,
  pvp: PVP_SKIRMISH,
  'field-boss': FIELD_BOSS,
} as const;

export type FightName = keyof typeof FIGHT_SCENES;
