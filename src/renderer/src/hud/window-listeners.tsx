import { together } from '../ui/hooks/together';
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
  useMountEffect(() =>
    together([
      followOverlayStatus(),
      followPointerPresence(),
      reportPointerEvents(),
      reportPointerSeen(),
      reportMissingPresses(),
    ]),
  );
  return null;
}
