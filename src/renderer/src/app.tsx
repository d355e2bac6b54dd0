import { useQuery } from '@tanstack/react-query';
import { lazy, Suspense } from 'react';
import { meterModeQuery, versionQuery } from './device-queries';
import { SessionWorkspace } from './session-workspace';
import { StartupSkeleton } from './startup-skeleton';

const LocalAion2Test = lazy(async () => ({
  default: (await import('./aion2/setup/local-aion2-test')).LocalAion2Test,
}));

/** Nothing else starts before the main process has told what kind of window this is. */
export function App() {
  const mode = useQuery(meterModeQuery);
  const { data: version = null } = useQuery(versionQuery);
  const opening = <StartupSkeleton label="Opening Vantor" />;
  if (mode.isPending) return opening;
  if (mode.data?.localTest !== true) return <SessionWorkspace />;
  return (
    <Suspense fallback={opening}>
      <LocalAion2Test version={version} />
    </Suspense>
  );
}
