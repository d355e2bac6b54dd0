/*
 * Keeps the text of an input or textarea in agreement with the store. An edit goes from the
 * control through change, and is undone if refused; setValue goes the other way, asking change
 * first and then writing the control as if typed. bind joins the two: it settles the starting
 * text, then listens for edits, script writes and form resets. While the options hold a value,
 * script writes to the control don't reach the store.
 */
import { flag } from '../kernel/attributes';
import { deriveState } from '../kernel/derive';
import { isComposing, on } from '../kernel/events';
import type { Attributes, Change, ChangeDetails, Cleanup, PrimitiveContext } from '../kernel/types';
import { watchValue, writeValue } from './value';

export interface TextFieldOptions {
  value?: string;
  defaultValue?: string;
  onValueChange?(value: string, details: ChangeDetails): void;
}

export interface TextFieldState {
  value: string;
  filled: boolean;
}

interface TextFieldDetails {
  reason?: string;
  event?: Event;
}

export type TextControl = HTMLInputElement | HTMLTextAreaElement;

export interface TextFieldApi {
  getValue(): string;
  setValue(value: string, details?: TextFieldDetails): boolean;
  clear(details?: TextFieldDetails): boolean;
  focus(): void;
  internal: {
    clearPress(event: Event): void;
    bind(el: TextControl): Cleanup;
  };
}

/** The text controls in the page, so that whoever surrounds one can clear it as its owner would. */
export const textFields = new WeakMap<Element, TextFieldApi>();

export const fieldSelector = 'input:not([type="hidden"]), textarea';

export function textState({ value, defaultValue }: TextFieldOptions): TextFieldState {
  const text = value ?? defaultValue ?? '';
  return { value: text, filled: text !== '' };
}

/**
 * An absent value gives an empty patch, so that new options don't wipe an uncontrolled field; an
 * empty string is a value and does clear it.
 */
export function syncText({ value }: TextFieldOptions): Partial<TextFieldState> {
  return value === undefined ? {} : { value, filled: value !== '' };
}

interface TextFlags {
  filled: boolean;
  disabled?: boolean;
  readOnly?: boolean;
  required?: boolean;
}

export function textAttrs({ filled, disabled, readOnly, required }: TextFlags): Attributes {
  return {
    'data-filled': flag(filled),
    'data-disabled': flag(disabled),
    'data-readonly': flag(readOnly),
    'data-required': flag(required),
  };
}

export function textFieldApi(
  context: PrimitiveContext<TextFieldState, TextFieldOptions>,
  change: Change,
  slot: string,
): TextFieldApi {
  const { store } = context;
  const element = () => context.element(slot) as TextControl | undefined;
  const isControlled = () => context.options().value !== undefined;
  // True while setValue sends its own input event. Listeners run before dispatchEvent returns, so
  // typed sees the flag and doesn't take the event for an edit.
  let writing = false;

  deriveState(context, ['filled'], ({ value }) => ({ filled: value !== '' }));

  function setValue(value: string, { reason = 'imperative', event }: TextFieldDetails = {}) {
    if (!change('value', value, { reason, event })) return false;
    const el = element();
    if (el && el.value !== value) {
      writing = true;
      try {
        writeValue(el, value, { asUser: true });
      } finally {
        writing = false;
      }
    }
    return true;
  }

  /** Puts the text from before a refused edit back, and the caret where the edit began. */
  function undo(el: TextControl) {
    const { selectionStart, value: edited } = el;
    const { value } = store.get();
    writeValue(el, value);
    // Numbers, dates and the like have no selection, and throw when they are given one.
    if (selectionStart === null) return;
    // Typing x into 12 gives 1x2 with the caret at 2, one character too long, so the caret returns
    // to 1. Erasing b from abc leaves it at 1, and it returns to 2.
    const caret = Math.max(0, selectionStart - (edited.length - value.length));
    el.setSelectionRange(caret, caret);
  }

  function typed(el: TextControl, event: Event) {
    if (writing || el.value === store.get().value) return;
    const accepted = change('value', el.value, { reason: 'input-change', event });
    // Text that is still being composed belongs to the input method.
    if (!accepted && !isComposing(event)) undo(el);
  }

  function reset(el: TextControl) {
    const { value } = store.get();
    // The browser has already reset the control, so without a defaultValue its present text is the
    // target. If that equals the stored text or is refused, the stored text is written over what
    // the browser put there.
    const target = context.options().defaultValue ?? el.value;
    if (target === value || !change('value', target, { reason: 'reset' })) writeValue(el, value);
    else if (!isControlled()) writeValue(el, target);
  }

  function bind(el: TextControl) {
    textFields.set(el, api);
    if (!isControlled()) {
      // Text already in the control wins over the store's; only a control with neither text nor a
      // default is filled.
      if (!el.value && !el.defaultValue) writeValue(el, store.get().value);
      store.set({ value: el.value });
    }
    const stops = [
      watchValue(el, (source) => {
        if (source === 'reset') reset(el);
        else if (source === 'write' && !isControlled()) store.set({ value: el.value });
      }),
      on(el, 'input', (event) => typed(el, event)),
      on(el, 'compositionend', (event) => typed(el, event)),
    ];
    return () => {
      // Another field may have bound the same element since, and its entry must stay.
      if (textFields.get(el) === api) textFields.delete(el);
      for (const stop of stops) stop();
    };
  }

  const api: TextFieldApi = {
    getValue: () => store.get().value,
    setValue,
    clear: (details) => setValue('', details),
    focus: () => element()?.focus(),
    internal: {
      clearPress: (event) => void setValue('', { reason: 'clear-press', event }),
      bind,
    },
  };
  return api;
}
