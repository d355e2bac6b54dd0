import { useQuery } from '@tanstack/react-query';
import { meterModeQuery, versionQuery } from '../backend/device-queries';
import { loadedWhenShown, PlaceholderContext } from '../ui/loaded-when-shown';
import { SessionWorkspace } from './session-workspace';
import { StartupSkeleton } from './startup-skeleton';

const LocalAion2Test = loadedWhenShown(
  async () => (await import('./local-aion2-test')).LocalAion2Test,
);

/** Nothing else starts before the main process has told what kind of window this is. */
export function App() {
  const mode = useQuery(meterModeQuery);
  const { data: version = null } = useQuery(versionQuery);
  const opening = <StartupSkeleton label="Opening Vantor" />;
  if (mode.isPending) return opening;
  if (mode.data?.localTest !== true) return <SessionWorkspace />;
  return (
    <PlaceholderContext value={opening}>
      <LocalAion2Test version={version} />
    </PlaceholderContext>
  );
}
