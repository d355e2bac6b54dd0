import { useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { recordOf, recordsOf, textOf } from '../backend/answer-readers';

export interface GameClass {
  label: string;
  icon: string | null;
  color: string | null;
  specializations: { value: string; label: string; icon: string | null }[];
}

/** By `classKey`. */
export type ClassMap = ReadonlyMap<string, GameClass>;

const publicGameConfig = makeFunctionReference<
  'query',
  { gameSlug: string; configType: string; configKey: string },
  { gameId?: string } | null
>('gameData:publicGameConfig');

const characterClasses = makeFunctionReference<'query', { gameId: string }, unknown>(
  'gameData:characterClasses',
);

const NO_CLASSES: ClassMap = new Map();
const FRESH_MS = 3_600_000;

export function classKey(name: string): string {
  return name.trim().toLowerCase();
}

function specialization(entry: Record<string, unknown>): GameClass['specializations'] {
  const [value, label] = [textOf(entry.value), textOf(entry.label)];
  return value && label ? [{ value, label, icon: textOf(entry.icon) || null }] : [];
}

/** The classes of a game, from the backend's description of them. */
export function gameClasses(answer: unknown): ClassMap {
  return new Map(
    recordsOf(answer).flatMap(({ classKey: name, metadata }): [string, GameClass][] => {
      const { label, icon, color, specializations } = recordOf(metadata);
      const [key, shown] = [textOf(name), textOf(label)];
      if (!key || !shown) return [];
      const gameClass = {
        label: shown,
        icon: textOf(icon) || null,
        color: textOf(color) || null,
        specializations: recordsOf(specializations).flatMap(specialization),
      };
      return [[classKey(key), gameClass]];
    }),
  );
}

export function useGameClasses(gameSlug: string | null | undefined): ClassMap {
  const backend = useConvex();
  const { data } = useQuery({
    queryKey: ['vantor', 'game-classes', gameSlug],
    enabled: !!gameSlug,
    staleTime: FRESH_MS,
    async queryFn() {
      const config = await backend.query(publicGameConfig, {
        gameSlug: gameSlug ?? '',
        configType: 'character_field',
        configKey: 'class.class',
      });
      const gameId = config?.gameId;
      if (typeof gameId !== 'string') return NO_CLASSES;
      return gameClasses(await backend.query(characterClasses, { gameId }));
    },
  });
  return data ?? NO_CLASSES;
}

/** Finds a class by its key in any letter case, or by its name. */
export function memberClass(classes: ClassMap, name: string | null | undefined): GameClass | null {
  const key = classKey(name ?? '');
  if (!key) return null;
  const named = () => [...classes.values()].find(({ label }) => label.toLowerCase() === key);
  return classes.get(key) ?? named() ?? null;
}
