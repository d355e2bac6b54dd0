import { queryOptions } from '@tanstack/react-query';

/** Answers of the main process that hold for as long as the page does, online or not. */
export const ONCE = {
  staleTime: 'static',
  gcTime: Number.POSITIVE_INFINITY,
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

/** Null where the app can't start with the system. */
export const windowsStartupQuery = queryOptions({
  queryKey: ['vantor', 'windows-startup'],
  queryFn: () => window.bvVantor.getWindowsStartup(),
  retry: false,
});
