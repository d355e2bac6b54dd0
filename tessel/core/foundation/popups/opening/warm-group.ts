import type { PopupCore } from '../popup';

/** While it is warm, the next tooltip opens without delay, and the open one gives way. */
const record: { close: ((event?: Event) => void) | undefined; closedAt: number } = {
  close: undefined,
  closedAt: Number.NEGATIVE_INFINITY,
};

/** How long the group stays warm after its last member closed, in ms. */
const warmFor = 400;

/** The popups that were opened by pointing at their triggers. */
export const hoverOpened = new Set<PopupCore>();

export function isWarm() {
  return record.close !== undefined || performance.now() - record.closedAt < warmFor;
}

/** Why a tooltip closes when an event opens another one. */
export function takeoverReason(event?: Event) {
  if (!event) return 'imperative';
  if (event.type.startsWith('focus')) return 'focus-out';
  return event.type.startsWith('pointer') ? 'trigger-hover' : 'outside-press';
}

/** Makes popups take turns: at most one of the page's members is open. */
export function warmGroup(core: PopupCore) {
  let instant = false;
  const close = (event?: Event) => {
    core.control.hide({ reason: takeoverReason(event), event });
  };

  core.onDestroy(() => {
    if (record.close === close) record.close = undefined;
  });

  return {
    delay: (ms: number) => (isWarm() ? 0 : ms),
    /** Makes room before this member opens. */
    opening(event?: Event) {
      if (record.close !== close) record.close?.(event);
    },
    change(open: boolean) {
      if (open) {
        instant = isWarm();
        if (record.close !== close) record.close?.();
        record.close = close;
      } else if (record.close === close) {
        record.close = undefined;
        record.closedAt = performance.now();
      }
    },
    /** Whether the group was warm when this member opened last. */
    instant: () => instant,
    /** For a member that was open from the start. */
    join() {
      if (core.store.get().open) record.close ??= close;
    },
  };
}

export type WarmGroup = ReturnType<typeof warmGroup>;
