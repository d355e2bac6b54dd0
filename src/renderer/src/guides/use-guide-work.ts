import { useState } from 'react';
import { useSingleCall } from '../backend/use-single-call';
import { guideFailure } from './guide-api';

/**
 * One piece of work at a time on an account's guides, or on a session. It may outlast its screen:
 * the screen that is opened next waits for it, too.
 */
export function useGuideWork(about: string) {
  const { running, run } = useSingleCall<'work'>(['guide', about]);
  const [error, setError] = useState<string | null>(null);
  return {
    busy: running !== null,
    error,
    setError,
    /** Of a failure, the player reads the preface and its own words, or else the fallback. */
    run(work: () => Promise<void>, fallback: string, preface = '') {
      setError(null);
      void run('work', () =>
        work().catch((cause) => setError(preface + guideFailure(cause, fallback))),
      );
    },
  };
}
