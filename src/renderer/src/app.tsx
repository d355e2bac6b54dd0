import { useQuery } from '@tanstack/react-query';
import { LocalAion2Test } from './aion2/setup/local-aion2-test';
import { meterModeQuery, versionQuery } from './device-queries';
import { SessionWorkspace } from './session-workspace';
import { StartupSkeleton } from './startup-skeleton';

/** Nothing else starts before the main process has told what kind of window this is. */
export function App() {
  const mode = useQuery(meterModeQuery);
  const { data: version = null } = useQuery(versionQuery);
  if (mode.isPending) return <StartupSkeleton label="Opening Vantor" />;
  if (mode.data?.localTest === true) return <LocalAion2Test version={version} />;
  return <SessionWorkspace />;
}
