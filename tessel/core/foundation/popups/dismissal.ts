import { isDismissal } from '../kernel/change';
import type { Values } from '../kernel/types';
import type { PopupRules } from './popup';

/** Asks before a popup closes, and tells the author of closings that were refused. */
export function createDismissal(options: () => Values, rules?: PopupRules) {
  const isDismissible = () => options().dismissible !== false;
  const report = (reason: string, event?: Event) => options().onDismissAttempt?.({ reason, event });

  function refusalOf(reason: string) {
    const own = rules?.refusal?.(reason);
    return own || (isDismissal(reason) && !isDismissible() ? 'attempt' : undefined);
  }

  return {
    allows(reason: string, event?: Event) {
      const refusal = refusalOf(reason);
      if (!refusal) return true;
      // Nobody tries to close a popup by going elsewhere.
      if (refusal === 'attempt' && reason !== 'focus-out' && reason !== 'window-blur') {
        report(reason, event);
        rules?.refused?.(reason);
      }
      return false;
    },
    /** For a popup that is shown as a sheet. */
    sheet: {
      dismissible: isDismissible,
      onDismissAttempt: (event?: Event) => report('swipe', event),
    },
  };
}

export type Dismissal = ReturnType<typeof createDismissal>;
