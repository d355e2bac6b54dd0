import { type ReactNode, Suspense } from 'react';
import { PageSkeleton } from '../ui/skeleton';
import { FirstCharacter } from './first-character';
import type { Screen } from './screen';
import { ScreenErrorBoundary } from './screen-error-boundary';
import { SCREENS } from './screens';
import { useWorkspace, type WorkspaceView } from './workspace-view';

/** The screen of the page or section that the workspace shows. */
export function workspaceContent(workspace: WorkspaceView): ReactNode {
  const { screen, player } = workspace;
  if (screen === 'home' && player.noCharacter) return <FirstCharacter />;
  return SCREENS[screen]?.(workspace);
}

/** Holds one screen: it may fail, or still be on its way, without the rest noticing. */
export function ScreenFrame({ screen }: { screen: Screen }) {
  return (
    <ScreenErrorBoundary>
      <Suspense fallback={<Loading />}>
        <Drawn screen={screen} />
      </Suspense>
    </ScreenErrorBoundary>
  );
}

function Drawn({ screen }: { screen: Screen }) {
  return screen(useWorkspace());
}

/** Comes late, since most screens are there before the eye could make sense of a placeholder. */
function Loading() {
  return (
    <div className="animate-rise [animation-delay:250ms]">
      <PageSkeleton label="Opening" />
    </div>
  );
}
