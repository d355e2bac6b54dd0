import type { PrimitiveContext } from '../../foundation/kernel/types';
import { announce } from '../../foundation/platform/announce';
import { createPopup } from '../../foundation/popups/popup';
import { openerOf } from '../../foundation/popups/popup-attributes';
import { tooltipPreset } from '../../foundation/popups/presets';
import { spokenText } from './tooltip-name';

/** A popup that opens by pointing or focus, and that a press on its trigger closes. */
// biome-ignore lint/suspicious/noExplicitAny: state and options are the definition's
export function tooltipApiBody(context: PrimitiveContext<any, any>) {
  const { store, options, element } = context;
  const popup = createPopup(context, { preset: tooltipPreset });
  const { internal } = popup;
  const { control, hover, group } = internal;

  /** After a press, resting on the trigger doesn't open the tooltip again. */
  let pressed = false;
  /** Those who press a tooltip open may not see it. */
  let speaks = false;

  function speak() {
    const content = element('content');
    if (content && store.get().open) announce(spokenText(content), { doc: content.ownerDocument });
  }

  let wasOpen = store.get().open;
  store.subscribe(() => {
    const { open } = store.get();
    if (open === wasOpen) return;
    wasOpen = open;
    if (!open) return;
    store.set({ instant: group?.instant() ?? false });
    if (speaks) queueMicrotask(speak);
    speaks = false;
  });

  function toggle(trigger: string, payload: unknown, event: Event) {
    const { open } = store.get();
    const reason = 'trigger-press';
    if (open && internal.popup.opener() !== 'hover') {
      control.hide({ reason, event });
    } else if (!options().disabled) {
      speaks = !open;
      const by = openerOf(event);
      if (!control.attempt({ by, event, reason, trigger, payload }).opened) speaks = false;
    }
  }

  return {
    ...popup,
    internal: Object.assign(internal, {
      tooltipPress(trigger: string, payload: unknown, event: Event) {
        const { toggleable, closeOnPress } = options();
        if (toggleable) {
          toggle(trigger, payload, event);
        } else if (closeOnPress !== false) {
          hover?.clear();
          control.hide({ reason: 'trigger-press', event });
          // A finger has left the trigger before its click comes.
          pressed = openerOf(event) === 'pointer';
        }
      },
      enter(event: PointerEvent, trigger: string, payload: unknown) {
        if (!pressed) hover?.enter(event, trigger, payload);
      },
      leave(event: PointerEvent) {
        pressed = false;
        hover?.leave(event);
      },
    }),
  };
}

export type TooltipApi = ReturnType<typeof tooltipApiBody>;
