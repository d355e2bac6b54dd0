import { bindValueInput, hiddenInputStyle, isDisabled } from '../forms/form';
import { flag, openAttrs } from '../kernel/attributes';
import { on } from '../kernel/events';
import type { Attributes, Cleanup } from '../kernel/types';
import type { ListState } from './list-state';
import type { ListApi, ListInternal, ListSlot } from './listbox-parts';

type Limits = Pick<ListState, 'disabled' | 'formDisabled' | 'readOnly'>;

export function formAttrs(state: Limits & Pick<ListState, 'required'>): Attributes {
  return {
    'data-disabled': flag(isDisabled(state)),
    'data-readonly': flag(state.readOnly),
    'data-required': flag(state.required),
  };
}

export function isLocked(state: Limits) {
  return isDisabled(state) || state.readOnly;
}

interface FormRootOptions {
  /** A press on the root itself, beside its parts, focuses the control. */
  focusOnSelfClick?: boolean;
}

export function bindFormRoot(
  el: HTMLElement,
  { api }: { api: Pick<ListApi, 'focus'> },
  { focusOnSelfClick = false }: FormRootOptions = {},
): Cleanup | undefined {
  if (!focusOnSelfClick) return undefined;
  return on(el, 'click', (event) => {
    if (event.target === el) api.focus();
  });
}

export function rootPart(options?: FormRootOptions): ListSlot {
  return {
    attrs: (state) => ({ ...formAttrs(state), ...openAttrs(state.open) }),
    bind: (el, part) => bindFormRoot(el, part, options),
  };
}

/** The value as its form sees it: the keys of what is chosen. */
function formValue({ multiple, value }: ListState, { selection }: ListInternal) {
  const keys = selection.keysOf(value);
  return multiple ? keys.join(',') : (keys[0] ?? '');
}

/** The native field through which the browser validates, resets and fills in the control. */
export function hiddenInputPart(slot: string): ListSlot {
  return {
    attrs: (state, { id, api }) => ({
      id: `${id}-${slot}`,
      // Of several values each has an input of its own.
      name: state.multiple ? undefined : state.name,
      value: formValue(state, api.internal),
      form: state.form,
      autocomplete: state.autoComplete,
      required: flag(state.required),
      disabled: flag(state.disabled),
      'aria-hidden': 'true',
      tabindex: '-1',
      style: hiddenInputStyle,
    }),
    bind(el, { store, api }) {
      const { internal } = api;
      return bindValueInput(el as HTMLInputElement, {
        value: () => formValue(store.get(), internal),
        subscribe: store.subscribe,
        focus: api.focus,
        autofill: internal.autofill,
        reset: internal.reset,
        disabled: internal.setFormDisabled,
      });
    },
  };
}

/** One of several values, for the form. */
export function valueInputPart(): ListSlot<{ value?: string }> {
  return {
    props: { value: 'string' },
    attrs: (state, { props }) => ({
      type: 'hidden',
      name: state.name,
      value: props.value,
      form: state.form,
      disabled: flag(isDisabled(state)),
    }),
  };
}
