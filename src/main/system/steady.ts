import { stopwatch } from '@/shared/clock';

/**
 * The answer to a question that may fail: null if nobody could tell. A plain yes or no must not
 * stand in its place, since "no" would look the same.
 */
export type Asked<Answer extends object> = Answer | null;

/** Goes by the last answer while nobody can tell, for as long as a failure may pass. */
export function steady<Answer extends object>(
  ask: () => Promise<Asked<Answer>>,
  forMs: number,
): () => Promise<Asked<Answer>> {
  let last: Asked<{ answer: Answer; age(): number }> = null;
  return async () => {
    const answer = await ask();
    if (answer) last = { answer, age: stopwatch() };
    return last && last.age() < forMs ? last.answer : null;
  };
}
