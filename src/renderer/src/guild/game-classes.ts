import { useMemo } from 'react';
import type { Read } from '@/shared/readers';
import { gameData } from '../backend/functions/game-data';
import { useAnswer } from '../backend/use-answer';

type Known = Read<typeof gameData.characterClasses.read>;
export type GameClass = Known[number]['metadata'];

/** By `classKey`. */
export type ClassMap = ReadonlyMap<string, GameClass>;

const NO_CLASSES: Known = [];

export function classKey(name: string): string {
  return name.trim().toLowerCase();
}

export function gameClasses(known: Known): ClassMap {
  return new Map(known.map((entry) => [classKey(entry.classKey), entry.metadata]));
}

/** The classes of a game; none until they are known. */
export function useGameClasses(gameSlug: string | null | undefined): ClassMap {
  const config = useAnswer(
    gameData.config,
    gameSlug ? { gameSlug, configType: 'character_field', configKey: 'class.class' } : null,
  );
  const gameId = config.value?.gameId;
  const known =
    useAnswer(gameData.characterClasses, gameId ? { gameId } : null).value ?? NO_CLASSES;
  return useMemo(() => gameClasses(known), [known]);
}

/** Finds a class by its key in any letter case, or by its name. */
export function memberClass(classes: ClassMap, name: string | null | undefined): GameClass | null {
  const key = classKey(name ?? '');
  if (!key) return null;
  const named = () => [...classes.values()].find(({ label }) => label.toLowerCase() === key);
  return classes.get(key) ?? named() ?? null;
}
