import { createRandom, type Random } from 'stand-ins/backend/world/random';

/** Set by the torture runs. */
const { VITE_RANDOM_RUNS: wanted, VITE_FIRST_RUN: first = 1 } = import.meta.env;

/** Runs of random actions: the same few with all other tests, by the hundred when tortured. */
export function randomRuns(name: string, count = 3): [run: string, random: Random, at: number][] {
  return Array.from({ length: Number(wanted ?? count) }, (_each, place) => {
    const at = Number(first) + place;
    const run = `${name} ${at}`;
    return [run, createRandom(run), at];
  });
}
