import { useLayoutEffect } from 'react';
import type { RankMotion } from './rank-motion';

/** Keys never hold this character. */
const SEPARATOR = '\0';

/** Lets rows move to their places in the same frame in which the list is drawn in a new order. */
export function useRankMotion(motion: RankMotion, order: readonly string[], quiet = false) {
  const signature = order.join(SEPARATOR);
  useLayoutEffect(() => {
    motion.commit(signature === '' ? [] : signature.split(SEPARATOR), quiet);
  }, [motion, signature, quiet]);
}
