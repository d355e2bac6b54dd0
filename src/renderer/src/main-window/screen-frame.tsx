import { Dialog } from '../ui/flat/dialog';
import { PageSkeleton } from '../ui/flat/skeleton';
import { PlaceholderContext } from '../ui/loaded-when-shown';
import type { Screen } from './screen';
import { ScreenErrorBoundary } from './screen-error-boundary';
import { useWorkspace } from './workspace-view';

/**
 * Holds one screen: it may fail, or still be on its way, without the rest noticing. A screen that
 * fills its column brings its own margins, and what stands in for it needs them too.
 */
export function ScreenFrame({ screen, filled = false }: { screen: Screen; filled?: boolean }) {
  const margins = filled ? 'px-8 py-4' : undefined;
  return (
    <ScreenErrorBoundary tell={(notice) => <div className={margins}>{notice}</div>}>
      <PlaceholderContext
        value={
          <div className={margins}>
            <Loading />
          </div>
        }
      >
        <Drawn screen={screen} />
      </PlaceholderContext>
    </ScreenErrorBoundary>
  );
}

/** Holds what stands beside the screens. Nobody waits for it, and its failure leaves no gap. */
export function ExtraFrame({ screen }: { screen: Screen }) {
  return (
    <ScreenErrorBoundary tell={() => null}>
      <PlaceholderContext value={null}>
        <Drawn screen={screen} />
      </PlaceholderContext>
    </ScreenErrorBoundary>
  );
}

/** Holds a dialog; one that fails still opens, to say so. */
export function DialogFrame({ screen }: { screen: Screen }) {
  const { closeDialog } = useWorkspace();
  return (
    <ScreenErrorBoundary
      tell={(notice) => (
        <Dialog title="Something went wrong" onClose={closeDialog}>
          <div className="p-5">{notice}</div>
        </Dialog>
      )}
    >
      <PlaceholderContext value={null}>
        <Drawn screen={screen} />
      </PlaceholderContext>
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
