import { composedTabbables } from '../../focus/tabbable';
import { truth } from '../../kernel/attributes';
import { elements } from '../../kernel/parts';
import type { Attributes, Values } from '../../kernel/types';
import { buttonElement } from '../../platform/button';
import type { PopupCore } from '../popup';
import { disabledTriggerAttrs, openerOf, popupTriggerAttrs } from '../popup-attributes';

/** Where focus goes when a popup opens: "auto", "content", "none", a selector, an element ... */
export type InitialFocus = string | Element | (() => Element | null | undefined) | null | undefined;

/** The connected triggers that may open the popup. */
export function enabledTriggers(core: Pick<PopupCore, 'parts' | 'triggerSlot'>) {
  return elements(core, core.triggerSlot).filter(({ props }) => !props.disabled);
}

function hasPopupOf(role: string | undefined) {
  if (!role) return undefined;
  return role === 'menu' || role === 'listbox' ? role : 'dialog';
}

function focusTarget(
  content: HTMLElement,
  setting: InitialFocus = 'auto',
  preferred?: (el: HTMLElement) => Element | null | undefined,
): Element | null | undefined {
  if (setting === 'none') return undefined;
  if (setting === 'auto') return preferred?.(content) ?? composedTabbables(content)[0] ?? content;
  if (typeof setting === 'function') return setting() ?? content;
  if (typeof setting !== 'string') return setting ?? content;
  return (setting === 'content' ? null : content.querySelector(setting)) ?? content;
}

/** Lets a press on a trigger open and close the popup. */
export function pressOpening(core: PopupCore) {
  const { store, preset } = core;

  function press(trigger: string, { disabled, payload }: Values, event: Event) {
    if (disabled) return;
    const by = openerOf(event);
    const reason = 'trigger-press';
    const { open, trigger: active } = store.get();
    if (!open) {
      core.control.show({ event, by, reason, trigger, payload });
    } else if (active !== null && active !== trigger) {
      core.control.takeOver({ trigger, payload, reason, event });
    } else if (core.popup.opener() === 'hover') {
      // Stays open from now on, wherever the pointer goes.
      core.control.show({ event, by });
    } else {
      core.control.hide({ reason, event });
    }
  }

  return {
    press,

    /** Enter and Space press a trigger that isn't a button; answers whether the key was used. */
    keydown(event: KeyboardEvent, el: HTMLElement, key: string, props: Values) {
      if (buttonElement(el) === 'button') return false;
      if (event.key !== 'Enter' && event.key !== ' ') return false;
      event.preventDefault();
      press(key, props, event);
      return true;
    },

    contains(node: Node, event?: Event) {
      return !!event && enabledTriggers(core).some(({ el }) => el.contains(node));
    },

    initialFocus: focusTarget,

    contentAttrs(state: Values, id: string, role: string | undefined): Attributes {
      const isDialog = role === 'dialog' || role === 'alertdialog';
      return {
        'aria-labelledby': role ? `${id}-${state.titled ? 'title' : 'trigger'}` : undefined,
        'aria-describedby': state.described ? `${id}-description` : undefined,
        'aria-modal': truth(isDialog && state.modal === true),
        'data-presentation': preset.presentation ? state.presentation : undefined,
      };
    },

    triggerAttrs(
      state: Values,
      id: string,
      key: string,
      props: Values,
      role: string | undefined,
    ): Attributes {
      return {
        ...popupTriggerAttrs(state, id, hasPopupOf(role), key),
        type: 'button',
        ...disabledTriggerAttrs(props),
      };
    },
  };
}

export type PressOpening = ReturnType<typeof pressOpening>;
