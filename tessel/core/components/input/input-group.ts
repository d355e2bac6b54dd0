/*
 * Wraps a text control in a box that mirrors its state and offers a button to empty it. Binding
 * the group element starts a search for the control inside; once found, its value, attributes and
 * fieldsets are watched, and changes go to the store as filled, disabled and readOnly. Both slots
 * render from that store, and clear reads it to decide whether it may act. The control is looked
 * up anew on every access, while the watchers are replaced only when the lookup yields another
 * element.
 */
import { isDisabled, watchFieldsets } from '../../foundation/forms/form';
import {
  fieldSelector,
  type TextControl,
  textAttrs,
  textFields,
} from '../../foundation/forms/text-field';
import { watchValue, writeValue } from '../../foundation/forms/value';
import { trackInput } from '../../foundation/kernel/modality';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { Cleanup, PrimitiveContext } from '../../foundation/kernel/types';

export interface InputGroupState {
  filled: boolean;
  disabled: boolean;
  readOnly: boolean;
}

export interface InputGroupApi {
  readonly control: TextControl | undefined;
  clear(event: Event): void;
  internal: {
    update(patch: Partial<InputGroupState>): void;
  };
}

const INTERACTIVE = 'button, a[href], input, textarea, select, label, [tabindex]';

/** Lets a press on a box's empty area focus the control inside. */
export function focusFromSurroundings(
  { target }: Event,
  group: Element | undefined,
  control: HTMLElement | undefined,
) {
  if (!(target instanceof Element) || !group || !control) return;
  // The closest match may lie outside the group, such as a focusable dialog around it. That does
  // not count as pressing something interactive, so the control still gets focus.
  const pressed = target.closest(INTERACTIVE);
  if (!pressed || !group.contains(pressed)) control.focus();
}

function followControl(control: TextControl, api: InputGroupApi): Cleanup {
  // The fieldset watcher reports only when it is called, so its last answer is kept here for
  // updates that come from the value or the attributes.
  let byFieldset = false;
  const update = () => {
    api.internal.update({
      filled: control.value !== '',
      disabled: isDisabled({ disabled: control.disabled, formDisabled: byFieldset }),
      readOnly: control.readOnly,
    });
  };
  const observer = new MutationObserver(update);
  // Typing changes the value property and no attribute, so this observer would miss it; watchValue
  // below covers that.
  observer.observe(control, { attributeFilter: ['disabled', 'readonly'] });
  const stops = [
    watchValue(control, update),
    watchFieldsets(control, (disabled) => {
      byFieldset = disabled;
      update();
    }),
  ];
  return () => {
    observer.disconnect();
    for (const stop of stops) stop();
  };
}

/** Keeps the group's state that of whichever control it holds. */
function bindGroup(group: HTMLElement, api: InputGroupApi): Cleanup {
  let control: TextControl | undefined;
  let stopFollowing: Cleanup | undefined;
  let released = false;

  function find() {
    // Most mutations in the group leave the control as it was and end here. The released check
    // stops the queued first run from attaching watchers after cleanup.
    if (released || api.control === control) return;
    stopFollowing?.();
    control = api.control;
    stopFollowing = control && followControl(control, api);
  }

  const observer = new MutationObserver(find);
  observer.observe(group, { childList: true, subtree: true });
  queueMicrotask(find);
  return () => {
    released = true;
    observer.disconnect();
    stopFollowing?.();
  };
}

function inputGroupApi(context: PrimitiveContext<InputGroupState>): InputGroupApi {
  const { store } = context;
  trackInput();
  const api: InputGroupApi = {
    get control() {
      return context.element('group')?.querySelector<TextControl>(fieldSelector) ?? undefined;
    },
    clear(event) {
      const { control } = api;
      const { disabled, readOnly } = store.get();
      if (!control || disabled || readOnly) return;
      // A control registered as a text field clears itself through its own api; a plain one has
      // its value written as if the user had done it.
      const field = textFields.get(control);
      if (field) field.internal.clearPress(event);
      else writeValue(control, '', { asUser: true });
      control.focus();
    },
    internal: { update: store.set },
  };
  return api;
}

export const inputGroup = definePrimitive<
  InputGroupState,
  InputGroupApi,
  object,
  { group: object; clear: object }
>({
  name: 'input',
  options: {},
  state: () => ({ filled: false, disabled: false, readOnly: false }),
  slots: (slot) => ({
    group: slot({
      state: (state) => state,
      attrs: textAttrs,
      press({ el, api }, event) {
        focusFromSurroundings(event, el, api.control);
      },
      bind: (el, { api }) => bindGroup(el, api),
    }),
    clear: slot({
      state: (state) => state,
      attrs: (state) => ({ type: 'button', ...textAttrs(state) }),
      present: ({ filled, disabled, readOnly }) => filled && !disabled && !readOnly,
      press: ({ api }, event) => api.clear(event),
    }),
  }),
  api: inputGroupApi,
});
