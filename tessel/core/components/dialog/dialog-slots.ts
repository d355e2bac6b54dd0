/*
 * Builds the parts a dialog is made of, each with its own attributes, state and event handling.
 * Trigger, content, title, description and shortcut start from parts shared with other popups, and
 * the trigger and content then add what is special to dialogs. The parts read nesting depth and
 * the pending action from the dialog's state and hand key presses, backdrop binding and close
 * presses to the internal API. While the content is bound, its element also follows the store
 * through a style variable and keyboard tracking, both undone when it unbinds.
 */
import { flag, openAttrs, truth } from '../../foundation/kernel/attributes';
import type { Cleanup, SlotMaker, Store } from '../../foundation/kernel/types';
import { trackKeyboard } from '../../foundation/platform/keyboard';
import type { InitialFocus } from '../../foundation/popups/opening/press-opening';
import { ownsEvent } from '../../foundation/popups/popup-elements';
import type { FinalFocus } from '../../foundation/popups/popup-focus';
import {
  contentHandlers,
  popupContent,
  popupDescription,
  popupTitle,
} from '../../foundation/popups/popup-slots';
import { styleReset } from '../../foundation/popups/style-reset';
import {
  type ShortcutTriggerProps,
  shortcutTrigger,
  triggerShortcut,
} from '../../foundation/shortcuts/popup-shortcut';
import type { DialogState } from './dialog';
import type { CloseAction, DialogApi } from './dialog-api';

export interface DialogContentOptions {
  container?: Element | null | undefined;
  initialFocus?: InitialFocus;
  finalFocus?: FinalFocus;
  keepMounted?: boolean | undefined;
  /** Stays where it is in the page. */
  inline?: boolean | undefined;
}

interface DialogCloseOptions {
  id?: string | undefined;
  /** What the dialog is closed with. */
  value?: string | undefined;
  action?: CloseAction | undefined;
}

export interface DialogSlots {
  trigger: ShortcutTriggerProps;
  backdrop: object;
  content: DialogContentOptions;
  title: object;
  description: object;
  close: DialogCloseOptions;
  shortcut: { shortcut?: string | undefined };
  viewport?: object;
}

/** A dialog may stand inside of another one, which then leaves its keys alone. */
const CONTENTS = '[data-slot="dialog-content"], [data-slot="alert-dialog-content"]';

/** Follows a dialog's depth and the on-screen keyboard in the content's styles. */
function followInStyles(el: HTMLElement, store: Store): Cleanup {
  let untrack: Cleanup | undefined;
  // The depth last put in the style. It starts as undefined, so the first update writes even a
  // depth of 0, and later store changes that leave the depth alone don't touch the element.
  let written: number | undefined;

  function update() {
    const { stack, presentation } = store.get();
    if (stack !== written) el.style.setProperty('--dialog-stack', String(stack));
    written = stack;
    // A sheet makes room for the keyboard in its own way.
    if (presentation === 'sheet') {
      untrack?.();
      untrack = undefined;
    } else {
      // Runs on each store change, so an existing tracker is kept rather than a second one
      // started. A switch from sheet to another presentation starts tracking again, because the
      // sheet branch cleared the variable.
      untrack ??= trackKeyboard(el);
    }
  }

  update();
  const unsubscribe = store.subscribe(update);
  return () => {
    unsubscribe();
    untrack?.();
    el.style.removeProperty('--dialog-stack');
  };
}

export function dialogSlots(slot: SlotMaker<DialogState, DialogApi>) {
  const trigger = shortcutTrigger(slot);
  const content = popupContent(slot);

  return {
    trigger: slot<ShortcutTriggerProps>({
      ...trigger,
      attrs(state, part) {
        // Works on a copy, so the shared trigger's own result isn't altered. The test below is for
        // exactly true: any other modal setting keeps aria-expanded.
        const attrs = { ...trigger.attrs?.(state, part) };
        // The trigger of an open modal dialog can't be reached, nor told about.
        if (state.modal === true) attrs['aria-expanded'] = undefined;
        return attrs;
      },
    }),

    backdrop: slot({
      role: 'presentation',
      // With keepMounted the backdrop stays in the page while the dialog is closed, and the hidden
      // attribute below then follows from mounted being false.
      present: ({ mounted }, { api }) => mounted || !!api.internal.contentProps().keepMounted,
      // A depth of 1 or more means another dialog lies above, so nestedOpen describes the dialogs
      // on top, while nested tells that this one was itself opened from a dialog.
      state: ({ open, nested, stack }) => ({ open, nested, nestedOpen: stack > 0 }),
      attrs: ({ open, mounted, nested, stack }) => ({
        hidden: flag(!mounted),
        ...openAttrs(open),
        'data-nested': flag(nested),
        'data-nested-open': flag(stack > 0),
      }),
      bind(el, { api }) {
        styleReset.bind(el);
        return api.internal.popup.backdrop(el);
      },
    }),

    content: slot<DialogContentOptions>({
      ...content,
      props: {
        container: 'value',
        initialFocus: 'string',
        finalFocus: 'string',
        keepMounted: 'boolean',
        inline: 'boolean',
      },
      state: (state, part) => ({
        ...content.state?.(state, part),
        nested: state.nested,
        nestedOpen: state.stack > 0,
        stack: state.stack,
        pending: state.pending !== null,
      }),
      // The shared attributes are spread first, so the two dialog ones win if a name occurs in
      // both. The state above is merged in the same order.
      attrs: (state, part) => ({
        ...content.attrs?.(state, part),
        'data-nested': flag(state.nested),
        'data-nested-open': flag(state.stack > 0),
      }),
      on: {
        ...contentHandlers,
        // Key presses bubble up from dialogs rendered inside this one, so the event is handled
        // here just when this content is the one that owns it.
        keydown(event, { api, el }) {
          if (ownsEvent(el, event, CONTENTS)) api.internal.popup.keydown(event);
        },
      },
      bind(el, part) {
        // Starts before the shared binding and ends after it, so the style variable is there for
        // the whole time that the shared binding is active.
        const unfollow = followInStyles(el, part.store as unknown as Store);
        const unbind = content.bind?.(el, part);
        return () => {
          unbind?.();
          unfollow();
        };
      },
    }),

    title: popupTitle(slot),
    description: popupDescription(slot),

    close: slot<DialogCloseOptions>({
      props: { id: 'id', value: 'string', action: 'action' },
      state: ({ pending, errors }, { key }) => ({
        pending: pending === key,
        error: errors.get(key),
      }),
      // While an action runs, all close parts get aria-disabled, but they look different. With
      // pending "save", the part "save" gets data-pending and aria-busy, and a part "cancel" gets
      // data-disabled. A plain aria-disabled leaves a button focusable, which the disabled
      // attribute wouldn't.
      attrs: ({ pending }, { key }) => ({
        type: 'button',
        'data-pending': flag(pending === key),
        'aria-busy': truth(pending === key),
        'aria-disabled': pending === null ? undefined : 'true',
        'data-disabled': flag(pending !== null && pending !== key),
      }),
      press: ({ api, key, props }, event) => api.internal.pressClose(key, props, event),
    }),

    shortcut: triggerShortcut(slot),
  };
}
