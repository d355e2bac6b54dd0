import type { ReactNode } from 'react';
import { useOverlayFlavor, useSignedIn } from '../../hud/overlay-session';
import { FollowOverlayStatus } from '../../hud/window-listeners';

/** A widget for whoever is signed in, and for everybody in the local test of the meter. */
export function LocalWidget({ children }: { children: ReactNode }) {
  const flavor = useOverlayFlavor();
  if (flavor === 'loading') return null;
  return (
    <>
      <FollowOverlayStatus />
      {flavor === 'local' ? children : <SignedIn>{children}</SignedIn>}
    </>
  );
}

function SignedIn({ children }: { children: ReactNode }) {
  return useSignedIn() ? children : null;
}
