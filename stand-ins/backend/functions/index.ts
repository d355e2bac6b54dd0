/*
 * Gathers the exports of the modules in this folder into one map, loaded at once so that lookups
 * needn't wait.
 */
import type { AnyFunction } from '../define';

/**
 * The index leaves itself out. Cutting two characters in front and three behind makes
 * guildRoster/snapshot of ./guildRoster/snapshot.ts.
 */
const modules = import.meta.glob<Record<string, AnyFunction>>(
  ['./**/*.ts', '!./index.ts', '!./**/*.test.ts'],
  { eager: true },
);

/** Every function by its path, `folder/module:name`. */
export const functions = new Map(
  Object.entries(modules).flatMap(([file, exports]) =>
    Object.entries(exports).map(([name, definition]): [string, AnyFunction] => [
      `${file.slice(2, -3)}:${name}`,
      definition,
    ]),
  ),
);
