import { useQuery } from '@tanstack/react-query';
import { meterModeQuery } from './device-queries';
import { SessionWorkspace } from './session-workspace';
import { StartupSkeleton } from './startup-skeleton';

/** Nothing else starts before the main process has told what kind of window this is. */
export function App() {
  const mode = useQuery(meterModeQuery);
  if (mode.isPending) return <StartupSkeleton label="Opening Vantor" />;
  return <SessionWorkspace />;
}
