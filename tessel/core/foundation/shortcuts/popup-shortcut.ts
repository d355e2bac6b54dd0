import { onProps } from '../kernel/parts';
import type { Cleanup, Part, SlotMaker, SlotPropsSchema } from '../kernel/types';
import { ariaKeyshortcuts } from '../platform/platform';
import type { PopupCore } from '../popups/popup';
import { type PopupSlot, popupTrigger } from '../popups/popup-slots';
import { bindPartShortcut } from './registry';
import { adoptPlatform, shortcutOf, shortcutSlot } from './slots';

// biome-ignore lint/suspicious/noExplicitAny: these fit every component with a popup's api
type AnySlotMaker = SlotMaker<any, any>;

export interface ShortcutTriggerProps {
  id?: string | undefined;
  disabled?: boolean | undefined;
  focusableWhenDisabled?: boolean | undefined;
  payload?: unknown;
  /** Key names joined by "+"; opens and closes the popup from anywhere in the page. */
  shortcut?: string | undefined;
}

function bindShortcut(el: HTMLElement, part: Part): Cleanup {
  const { control } = part.api.internal as PopupCore;

  function run(event: KeyboardEvent) {
    const { disabled, payload } = part.props;
    if (disabled) return;
    const reason = 'shortcut';
    if (part.store.get().open) control.hide({ reason, event });
    else control.show({ by: 'keyboard', event, reason, trigger: part.key, payload });
  }

  return bindPartShortcut(
    () => part.props.shortcut,
    run,
    { layer: el },
    (listener) => onProps(part, listener),
  );
}

/** A popup's trigger with a shortcut that does the same. */
export function shortcutTrigger(slot: AnySlotMaker): PopupSlot {
  const trigger = popupTrigger(slot);
  const props: SlotPropsSchema = { ...trigger.props, shortcut: 'string' };
  return slot({
    ...trigger,
    props,
    attrs: (state, part) => ({
      ...trigger.attrs?.(state, part),
      'aria-keyshortcuts': part.props.shortcut
        ? ariaKeyshortcuts(part.props.shortcut, state.apple)
        : undefined,
    }),
    bind(el, part) {
      adoptPlatform(part.store);
      const unbind = trigger.bind?.(el, part);
      const unregister = bindShortcut(el, part as unknown as Part);
      return () => {
        unregister();
        unbind?.();
      };
    },
  });
}

/** Shows the shortcut of the trigger that it stands in, or next to. */
export function triggerShortcut(slot: AnySlotMaker): PopupSlot {
  return shortcutSlot(slot, (_state, api, el) =>
    shortcutOf(api.internal, 'trigger', el, { beside: true }),
  );
}
