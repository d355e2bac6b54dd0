import { type QueryKey, useQuery } from '@tanstack/react-query';

const POLL_MS = 1000;

/**
 * Asks the main process for something every second. The last answer outlives failures, and the
 * view is only drawn again for another answer.
 */
export function usePolledReading<Answer>(queryKey: QueryKey, read: () => Promise<Answer>) {
  const { data, isError, isPending, errorUpdateCount } = useQuery({
    queryKey,
    queryFn: read,
    refetchInterval: POLL_MS,
    refetchIntervalInBackground: true,
    retry: false,
  });
  // Without any answer so far, a query forgets its failure whenever it asks again.
  return { reading: data, failed: isError || (isPending && errorUpdateCount > 0) };
}
