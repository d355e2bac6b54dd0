import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import {
  type DefaultFunctionArgs,
  type FunctionReference,
  makeFunctionReference,
} from 'convex/server';
import { ConvexError, convexToJson, jsonToConvex, type Value } from 'convex/values';
import { useEffect, useMemo } from 'react';
import { convexFunctionName } from '@/lib/convex-function-reference';

interface LiveQueryOptions {
  /** Shows the answer to the former arguments until the new ones are answered. */
  keepPrevious?: boolean;
  /** How long the answer is remembered after its last reader went away. */
  gcTime?: number;
}

/**
 * An answer of the backend that follows every change there. It stays in the query cache, so that a
 * screen opened again shows it at once. Without arguments nothing is asked, and `isLoading` is
 * false.
 */
export function useLiveQuery<Args extends DefaultFunctionArgs, Answer>(
  query: FunctionReference<'query', 'public', Args, Answer>,
  args: NoInfer<Args> | null,
  { keepPrevious = false, gcTime }: LiveQueryOptions = {},
) {
  const backend = useConvex();
  const cache = useQueryClient();
  const name = convexFunctionName(query);
  const wanted = args && JSON.stringify(convexToJson(args as Value));

  const { queryKey, request } = useMemo(
    () => ({
      queryKey: ['live', name, wanted],
      request: wanted
        ? {
            query: makeFunctionReference<'query', DefaultFunctionArgs, Answer>(name),
            args: jsonToConvex(JSON.parse(wanted)) as DefaultFunctionArgs,
          }
        : null,
    }),
    [name, wanted],
  );

  useEffect(() => {
    if (!request) return;
    const watch = backend.watchQuery(request.query, request.args);
    function update() {
      try {
        const answer = watch.localQueryResult();
        if (answer !== undefined) cache.setQueryData(queryKey, answer);
      } catch {
        void cache.invalidateQueries({ queryKey, exact: true });
      }
    }
    const stop = watch.onUpdate(update);
    // Another reader may have the answer already, and then no update comes.
    update();
    return stop;
  }, [backend, cache, queryKey, request]);

  const answer = useQuery<Answer>({
    queryKey,
    enabled: request !== null,
    queryFn: async () => {
      if (!request) throw new Error(`${name} was asked without arguments.`);
      return backend.query(request.query, request.args);
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime,
    // The backend's client reconnects by itself, and asks a failed query again when it may succeed.
    retry: false,
    placeholderData: keepPrevious ? keepPreviousData : undefined,
  });

  const { data, error } = answer;
  // What is known stays on screen while a question fails: only a refusal outweighs it.
  const isError = answer.isError && (data === undefined || error instanceof ConvexError);
  return {
    data,
    error,
    isError,
    /** The data is known from before: the last reading failed. */
    stale: answer.isError && !isError,
    isSuccess: data !== undefined && !isError,
    isPending: answer.isPending,
    isLoading: answer.isLoading,
    isFetching: answer.isFetching,
    isPlaceholderData: answer.isPlaceholderData,
    refetch: answer.refetch,
  };
}
