import { composedTabbables } from '../../focus/tabbable';
import { flag, openAttrs } from '../../kernel/attributes';
import { isFocusFromKeyboard } from '../../kernel/modality';
import type { Attributes, Values } from '../../kernel/types';
import { activeElement, composedContains } from '../../platform/platform';
import type { PopupCore } from '../popup';
import { isActiveTrigger } from '../popup-attributes';
import { enabledTriggers } from './press-opening';

/** Opens the popup for those who reach a trigger with the keyboard. */
export function focusOpening(core: PopupCore) {
  const { store, options, preset } = core;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const clear = () => clearTimeout(timer);
  core.onDestroy(clear);

  return {
    enter(trigger: string, payload: unknown, event: FocusEvent) {
      if (options().disabled || !isFocusFromKeyboard()) return;
      const open = () => {
        const el = core.element(core.triggerSlot, trigger);
        if (options().disabled || core.triggerDisabled(trigger)) return;
        if (!el || !composedContains(el, activeElement(el.ownerDocument))) return;
        core.control.show({ by: 'keyboard', event, reason: 'trigger-focus', trigger, payload });
      };
      const delay = preset.focusDelay ?? options().delay ?? preset.delay ?? 0;
      clear();
      if (store.get().open || delay <= 0) open();
      else timer = setTimeout(open, delay);
    },

    leave(event: FocusEvent) {
      clear();
      if (!store.get().open || core.popup.opener() === 'hover') return;
      const next = event.relatedTarget;
      const stays =
        composedContains(core.popup.element(), next) ||
        enabledTriggers(core).some(({ el }) => composedContains(el, next));
      if (!stays) core.control.hide({ reason: 'focus-out', event, focus: false });
    },

    /** Whether the key is the browser's: a Tab that finds nothing to visit in the popup. */
    keydown(event: KeyboardEvent) {
      const content = core.popup.element();
      return event.key === 'Tab' && (!content || composedTabbables(content).length === 0);
    },

    triggerAttrs(
      state: Values,
      id: string,
      key: string,
      props: Values,
      role: string | undefined,
    ): Attributes {
      const active = isActiveTrigger(state, key);
      return {
        ...openAttrs(active && Boolean(state.open)),
        'aria-describedby': role === 'tooltip' && active ? `${id}-content` : undefined,
        'data-disabled': flag(props.disabled),
      };
    },

    clear,
  };
}

export type FocusOpening = ReturnType<typeof focusOpening>;
