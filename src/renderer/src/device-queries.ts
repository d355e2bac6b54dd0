import { queryOptions } from '@tanstack/react-query';

/** Answers of the main process that hold for as long as the page does, online or not. */
const ONCE = {
  staleTime: 'static',
  gcTime: Number.POSITIVE_INFINITY,
  networkMode: 'always',
} as const;

export const meterModeQuery = queryOptions({
  ...ONCE,
  queryKey: ['aion2', 'native-mode'],
  queryFn: () => window.bvVantor.getAion2Meter(),
  retry: 1,
});

export const versionQuery = queryOptions({
  ...ONCE,
  queryKey: ['vantor', 'version'],
  queryFn: () => window.bvVantor.getVersion(),
});
