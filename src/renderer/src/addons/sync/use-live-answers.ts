import { useQueries, useQueryClient } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import type { FunctionReference } from 'convex/server';
import { useEffect } from 'react';
import { convexFunctionName } from '@/lib/convex-function-reference';

type Retry = boolean | ((failures: number, cause: Error) => boolean);

/** One question about each of several things, whose answers all stay live. */
export function useLiveAnswers<Args extends Record<string, string>, Answer>(
  query: FunctionReference<'query', 'public', Args, Answer>,
  requests: readonly Args[],
  retry: Retry = false,
) {
  const backend = useConvex();
  const cache = useQueryClient();
  const name = convexFunctionName(query);
  const answers = useQueries({
    queries: requests.map((args) => ({
      queryKey: ['live-answers', name, args],
      queryFn: () => backend.query(query, args as never) as Promise<Answer>,
      staleTime: Number.POSITIVE_INFINITY,
      retry,
    })),
  });

  // While one is read again nothing may watch it, or the backend's client repeats its last answer.
  const settled = requests.filter((_, index) => {
    const { fetchStatus, isPending } = answers[index]!;
    return fetchStatus === 'idle' && !isPending;
  });
  const watched = JSON.stringify(settled);
  useEffect(() => {
    const stops = (JSON.parse(watched) as Args[]).map((args) => {
      const queryKey = ['live-answers', name, args];
      const watch = backend.watchQuery(query, args as never);
      function update() {
        try {
          const answer = watch.localQueryResult();
          if (answer !== undefined) cache.setQueryData(queryKey, answer);
        } catch {
          if (cache.getQueryState(queryKey)?.status === 'error') return;
          void cache.invalidateQueries({ queryKey, exact: true });
        }
      }
      const stop = watch.onUpdate(update);
      update();
      return stop;
    });
    return () => {
      for (const stop of stops) stop();
    };
  }, [backend, cache, query, name, watched]);

  return answers;
}
