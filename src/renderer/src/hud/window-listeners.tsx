import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { followOverlayStatus } from './overlay-state';
import {
  followPointerPresence,
  reportMissingPresses,
  reportPointerEvents,
  reportPointerSeen,
} from './pointer-signals';

/** Stands in every widget's window while it has something to show. */
export function FollowOverlayStatus() {
  useMountEffect(() => {
    const stops = [
      followOverlayStatus(),
      followPointerPresence(),
      reportPointerEvents(),
      reportPointerSeen(),
      reportMissingPresses(),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  });
  return null;
}
