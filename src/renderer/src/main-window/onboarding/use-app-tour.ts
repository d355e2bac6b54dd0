import { useState } from 'react';
import { accountFlag, setAccountFlag } from '../../player/account-flags';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { useDialogOpen } from './use-dialog-open';

export const TOUR_FLAG = 'tour:v1';
export const FIRST_RUN_DELAY_MS = 600;

export type TourEnd = 'completed' | 'skipped';

export function tourSeen(userId: string | null): boolean {
  return accountFlag(TOUR_FLAG, userId);
}

export function markTourSeen(userId: string | null): void {
  setAccountFlag(TOUR_FLAG, userId);
}

/** The tour shows by itself once for each account, and whenever the user asks for it. */
export function useAppTour(userId: string | null, allowAutomatic: boolean) {
  const [mode, setMode] = useState<'manual' | 'automatic' | null>(null);
  const [seen, setSeen] = useState(() => tourSeen(userId));
  // Under a dialog it would never get the keyboard.
  const dialogOpen = useDialogOpen();
  const byItself = allowAutomatic && !dialogOpen;
  const open = mode === 'manual' || (mode === 'automatic' && byItself);

  function start(source: 'manual' | 'automatic') {
    if (open) return;
    setMode(source);
    window.bvVantor.recordFeatureUse({ feature: 'onboarding', action: 'tour_started' });
  }

  return {
    open,
    due: byItself && userId !== null && !seen && mode === null,
    startTour: () => start('manual'),
    startFirstRunTour: () => start('automatic'),
    closeTour(end: TourEnd) {
      setMode(null);
      setSeen(true);
      markTourSeen(userId);
      window.bvVantor.recordFeatureUse({ feature: 'onboarding', action: `tour_${end}` });
    },
  };
}

/** Rendered while the automatic tour is due: the window gets a moment to settle first. */
export function FirstRunTour({ onStart }: { onStart: () => void }) {
  useMountEffect(() => {
    const timer = setTimeout(onStart, FIRST_RUN_DELAY_MS);
    return () => clearTimeout(timer);
  });
  return null;
}
