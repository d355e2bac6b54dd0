import { hashKey } from '@tanstack/react-query';
import { meterModeQuery, versionQuery } from './device-queries';
import { queryClient } from './page-clients';

/** What belongs to this computer and outlives a change of account. */
export const DEVICE_QUERY_KEYS = [meterModeQuery.queryKey, versionQuery.queryKey];

const DEVICE_QUERIES = new Set(DEVICE_QUERY_KEYS.map((key) => hashKey(key)));

export function removeAccountQueries() {
  queryClient.removeQueries({
    predicate: ({ queryHash }) => !DEVICE_QUERIES.has(queryHash),
  });
}
