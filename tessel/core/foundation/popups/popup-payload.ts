/*
 * Stores which trigger is active and passes its payload on through `change`. The trigger is set
 * first, so whatever `change` runs already sees the new one.
 */
import type { Change, GivenDetails, Store } from '../kernel/types';
import type { OpenRequest } from './opening/open-steps';

type Details = { reason: string; event?: Event | undefined };

/** Keeps what the active trigger of a popup carries. */
export function createPopupPayload(
  store: Store,
  change: (payload: unknown, details: GivenDetails) => ReturnType<Change>,
) {
  const request = (payload: unknown, details: Details) => change(payload, details as GivenDetails);
  const activate = (trigger: string | undefined) => {
    if (trigger !== undefined) store.set({ trigger });
  };

  return {
    /** Answers how to undo it, for an opening that comes to nothing. */
    opening(trigger: string | undefined, payload: unknown, details: Details) {
      // Read before anything changes, so the undo puts back both the former trigger and its
      // payload.
      const { trigger: lastTrigger, payload: lastPayload } = store.get();
      activate(trigger);
      request(payload, details);
      return () => store.set({ trigger: lastTrigger, payload: lastPayload });
    },
    handOver(trigger: string | undefined, payload: unknown, details: Details) {
      activate(trigger);
      request(payload, details);
    },
    reopening(opening: OpenRequest, details: Details) {
      // Tests for the key, so a payload given as undefined is still passed on; without the key the
      // answer is false.
      return 'payload' in opening && request(opening.payload, details);
    },
  };
}

export type PopupPayload = ReturnType<typeof createPopupPayload>;
