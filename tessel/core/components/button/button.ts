/*
 * Runs an action on press and shows its progress and outcome as state of the button. A press
 * passes through `internal.press`, which drops it while the button is disabled or busy, and
 * otherwise hands the action to `runAction`; that reports back through `pending` and `error` in
 * the store. The attributes are derived from the store and from the kind of element, which is
 * known once the root is bound.
 */
import { isDisabled, watchFormDisabled } from '../../foundation/forms/form';
import { announcePending, runAction } from '../../foundation/kernel/actions';
import { flag, truth } from '../../foundation/kernel/attributes';
import { inputSource } from '../../foundation/kernel/change';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { ChangeSource, PrimitiveContext } from '../../foundation/kernel/types';
import {
  type ButtonElementKind,
  buttonElement,
  buttonElementAttrs,
  buttonKeydown,
  buttonKeyup,
  buttonRole,
} from '../../foundation/platform/button';

export interface ActionDetails {
  source: ChangeSource;
}

type ButtonType = 'button' | 'submit' | 'reset';

export interface ButtonOptions {
  disabled?: boolean;
  /** A disabled button keeps its focus, and says that it is disabled instead of losing it. */
  focusableWhenDisabled?: boolean;
  type?: ButtonType;
  /** What screen readers say when the action takes long. */
  pendingAnnouncement?: string;
  /** May answer a promise; until it settles the button is busy. */
  action?(event: Event, details: ActionDetails): unknown;
}

export interface ButtonState {
  disabled: boolean;
  focusableWhenDisabled: boolean;
  type: ButtonType;
  formDisabled: boolean;
  element: ButtonElementKind;
  pending: boolean;
  /** What the last action failed with. */
  error: unknown;
}

export interface ButtonApi {
  internal: {
    press(event: Event, action?: (details: ActionDetails) => unknown): void;
  };
}

/**
 * Used for the first state and for each sync, so options that are left out return to their
 * defaults. Without a type the button is a plain `button`, not the `submit` that HTML would
 * assume.
 */
function mirrored({ disabled, focusableWhenDisabled, type }: ButtonOptions) {
  return {
    disabled: !!disabled,
    focusableWhenDisabled: !!focusableWhenDisabled,
    type: type ?? 'button',
  };
}

export function buttonApiBody(context: PrimitiveContext<ButtonState, ButtonOptions>): ButtonApi {
  const { store } = context;
  const sourceOf = inputSource();
  announcePending(context, () => store.get().pending);

  return {
    internal: {
      // Without an action of its own the caller gets the one from the options, read at the time of
      // the press, so a replaced callback is picked up.
      press(event, action = (details) => context.options().action?.(event, details)) {
        const state = store.get();
        // Preventing the default matters for a submit button: returning alone would still send the
        // form. Checking `pending` keeps a second press from starting the action twice.
        if (isDisabled(state) || state.pending) {
          event.preventDefault();
          return;
        }
        // Cleared before the run, so that the failure of an earlier try isn't shown during the
        // next one.
        store.set({ error: undefined });
        runAction(action, sourceOf('action', event), {
          pending: (pending) => store.set({ pending }),
          done() {},
          failed: (error) => store.set({ error }),
        });
      },
    },
  };
}

export const button = definePrimitive<ButtonState, ButtonApi, ButtonOptions, { root: object }>({
  name: 'button',
  options: {
    disabled: 'boolean',
    focusableWhenDisabled: 'boolean',
    type: 'string',
    pendingAnnouncement: 'string',
    action: 'action',
  },
  // The element stays `unknown` until `bind` has looked at the real one.
  state: (options) => ({
    ...mirrored(options),
    formDisabled: false,
    element: 'unknown',
    pending: false,
    error: undefined,
  }),
  sync: mirrored,
  slots: (slot) => ({
    root: slot({
      ...buttonRole<ButtonState>((state) => state.element),
      state: (state) => ({
        disabled: isDisabled(state),
        pending: state.pending,
        error: state.error,
      }),
      attrs(state) {
        // While pending, `disabled` itself stays false and only `aria-disabled` is set to `true`,
        // so the button isn't natively disabled for being busy. A button that is really disabled
        // keeps what `buttonElementAttrs` decided.
        const disabled = isDisabled(state);
        const attrs = buttonElementAttrs(state.element, {
          type: state.type,
          disabled,
          focusable: state.focusableWhenDisabled,
        });
        return {
          ...attrs,
          'aria-disabled': state.pending && !disabled ? 'true' : attrs['aria-disabled'],
          'aria-busy': truth(state.pending),
          'data-disabled': flag(disabled),
          'data-pending': flag(state.pending),
        };
      },
      press: ({ api }, event) => api.internal.press(event),
      on: {
        keydown: (event, { el }) => buttonKeydown(event, el),
        keyup: (event, { el }) => buttonKeyup(event, el),
      },
      bind(el, { store }) {
        // Writing the kind to the store lets role and attributes be derived again for the real
        // element.
        store.set({ element: buttonElement(el) });
        return watchFormDisabled(el, store);
      },
    }),
  }),
  api: buttonApiBody,
});
