import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import { ConvexError, convexToJson, jsonToConvex } from 'convex/values';
import { useEffect, useMemo, useRef } from 'react';
import { externalValue } from '../ui/hooks/external-value';
import { useStorePart } from '../ui/hooks/use-store';
import { ask, follow, type Question } from './door';
import { queryClient } from './page-clients';
import { useOffline } from './use-offline';

/** Whether a question failed can only be asked while nothing is known. */
export type Answer<Value> =
  | {
      known: true;
      value: Value;
      /** Known from before: the last reading failed, or other arguments are yet to be answered. */
      stale: boolean;
    }
  | { known: false; value?: undefined; failed: boolean; cause: unknown; retry: () => void };

/**
 * How often a question was asked anew. Its readers do that together: for as long as one of them still
 * listens, the backend's client repeats the failure that it knows.
 */
const attempts = externalValue<Readonly<Record<string, number>>>({});

interface AnswerOptions {
  /** Shows the answer to the former arguments until there is one to the new ones. */
  keepFormer?: boolean;
  /** How long the answer is remembered after its last reader went away. */
  gcTime?: number;
}

/**
 * What the backend says, now and from then on. A screen that is opened again shows it at once. With
 * null for the arguments nothing is asked.
 */
export function useAnswer<Args extends object, Value>(
  question: Question<Args, Value>,
  args: NoInfer<Args> | null,
  { keepFormer = false, gcTime }: AnswerOptions = {},
): Answer<Value> {
  const wanted = args && JSON.stringify(convexToJson(args as never));
  const asked = `${question.name} ${wanted}`;
  const attempt = useStorePart(attempts, (counts) => counts[asked] ?? 0);

  const { queryKey, request } = useMemo(
    () => ({
      queryKey: ['answer', question.name, wanted],
      request: wanted === null ? null : (jsonToConvex(JSON.parse(wanted)) as Args),
    }),
    [question, wanted],
  );

  // A new attempt subscribes anew, which makes the backend try again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!request) return;
    return follow(
      question,
      request,
      (answer) => queryClient.setQueryData(queryKey, answer),
      () => void queryClient.invalidateQueries({ queryKey, exact: true }),
    );
  }, [question, queryKey, request, attempt]);

  const { data, error, isError } = useQuery(
    {
      queryKey,
      enabled: request !== null,
      queryFn: () => ask(question, request!),
      staleTime: Number.POSITIVE_INFINITY,
      gcTime,
      // The backend's client reconnects by itself, and asks again when the answer may be another.
      retry: false,
    },
    queryClient,
  );

  const offline = useOffline(request !== null && data === undefined);

  const former = useRef<{ value: Value } | null>(null);
  if (data !== undefined) former.current = { value: data };
  else if (!request || !keepFormer) former.current = null;

  // What is known outlives a failure, but not a refusal.
  if (former.current && !(error instanceof ConvexError)) {
    return { known: true, value: former.current.value, stale: isError || data === undefined };
  }
  const retry = () => attempts.set({ ...attempts.current(), [asked]: attempt + 1 });
  return { known: false, failed: isError || offline, cause: error, retry };
}

/** What a query says that puts several answers together, or isn't asked live. */
export function useAnswerOf<Value>({
  data,
  error,
  isError,
  isFetching,
  isPlaceholderData,
  refetch,
}: UseQueryResult<Value, unknown>): Answer<Value> {
  const offline = useOffline(isFetching && data === undefined);
  if (data !== undefined && !(error instanceof ConvexError)) {
    return { known: true, value: data, stale: isError || isPlaceholderData };
  }
  return { known: false, failed: isError || offline, cause: error, retry: () => void refetch() };
}

const RETRIES = 2;

/** The backend means what it refuses; anything else may pass. */
export function retryUnlessRefused(failures: number, cause: unknown): boolean {
  return failures < RETRIES && !(cause instanceof ConvexError);
}
