import { useEffect, useRef } from 'react';
import { useAion2MeterSummary } from '../aion2/meter/frames/use-aion2-meter';
import { useGuideOverlaySettings } from './guide-overlay-settings';
import { useGameBoards } from './use-game-boards';

/**
 * Shows the path when the player takes a node in the game, on the board that they work on, and
 * hides it when a fight starts or the player enters another zone.
 */
export function useAutomaticPath(accountId: string) {
  const { change } = useGuideOverlaySettings(accountId);
  const reading = useGameBoards();
  const { inCombat } = useAion2MeterSummary(window.bvOverlay);
  const editedAt = reading?.editedAt ?? null;
  const editedBoardId = reading?.editedBoardId ?? null;
  const readAt = reading?.readAt ?? null;
  const last = useRef<{ editedAt: number | null; readAt: number | null; inCombat: boolean }>(null);

  useEffect(() => {
    const before = last.current;
    last.current = { editedAt, readAt, inCombat };
    // The app may have ended while the player lined the frame up, with nobody to take it away.
    if (!before) return change({ aligning: false });
    const edited = editedAt !== before.editedAt;
    if (edited && editedAt !== null) {
      change({ shown: true, ...(editedBoardId !== null && { boardId: String(editedBoardId) }) });
    } else if ((inCombat && !before.inCombat) || (readAt !== before.readAt && !edited)) {
      change({ shown: false, aligning: false });
    }
  }, [editedAt, editedBoardId, readAt, inCombat, change]);
}
