import type { OverlayWidget } from '@/shared/overlay/overlay';
import { OVERLAY_SOLID_SURFACE } from '@/shared/overlay/overlay-theme';
import { OverlayPresence } from '../hud/overlay-state';
import { useHudPlacement } from '../hud/use-hud-placement';
import { FollowOverlayStatus } from '../hud/window-listeners';

const NOWHERE = { saved: () => null, save() {} };

/** Stands where a window of the overlay would be: without a place, nobody would see it. */
export function StartFailure({ name }: { name: OverlayWidget | 'stage' }) {
  return (
    <>
      <FollowOverlayStatus />
      {name === 'stage' ? (
        <>
          <OverlayPresence />
          <Message />
        </>
      ) : (
        <PlacedMessage widget={name} />
      )}
    </>
  );
}

function PlacedMessage({ widget }: { widget: OverlayWidget }) {
  const { ref } = useHudPlacement({
    widget,
    position: NOWHERE,
    visible: true,
    defaultPoint: (display, size) => ({ x: (display.width - size.width) / 2, y: 40 }),
  });
  return <Message ref={ref} />;
}

function Message({ ref }: { ref?: (element: HTMLElement | null) => void }) {
  return (
    <p
      ref={ref}
      role="alert"
      className="fixed top-0 left-0 w-max rounded-lg px-3 py-2 text-foreground text-sm"
      style={{ background: OVERLAY_SOLID_SURFACE }}
    >
      Could not start the overlay. Restart Brevane to try again.
    </p>
  );
}
