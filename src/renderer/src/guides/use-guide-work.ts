import { useIsMutating, useMutation, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';

/** What a failure says for itself, from the backend or from the main process. */
export function guideFailure(error: unknown, fallback: string): string {
  // Only a time-out and the like have a name before them, and no words for a player.
  const named = error instanceof Error && /^\w+Error: /.test(error.message);
  return named ? fallback : getSafeUserFacingErrorMessage(error, fallback);
}

/**
 * One piece of work at a time on an account's guides, or on a session: orders, and what the main
 * process does for them. It may outlast its screen: the one that is opened next waits for it, too.
 */
export function useGuideWork(about: string) {
  const cache = useQueryClient();
  const mutationKey = ['guide work', about];
  const busy = useIsMutating({ mutationKey }) > 0;
  const [error, setError] = useState<string | null>(null);
  const { mutate } = useMutation({
    mutationKey,
    mutationFn: (work: () => Promise<void>) => work(),
  });
  return {
    busy,
    error,
    setError,
    /** Of a failure, the player reads the preface and its own words, or else the fallback. */
    run(work: () => Promise<void>, fallback: string, preface = '') {
      if (cache.isMutating({ mutationKey }) > 0) return;
      setError(null);
      mutate(work, { onError: (cause) => setError(preface + guideFailure(cause, fallback)) });
    },
  };
}
