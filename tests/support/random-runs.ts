import { createRandom, type Random } from 'stand-ins/backend/world/random';

/** Set by the torture runs. */
const wanted = Number(import.meta.env.VITE_RANDOM_RUNS);

/** Runs of random actions: the same few with all other tests, by the hundred when tortured. */
export function randomRuns(name: string, count = 3): [run: string, random: Random][] {
  return Array.from({ length: wanted || count }, (_each, at) => {
    const run = `${name} ${at + 1}`;
    return [run, createRandom(run)];
  });
}
