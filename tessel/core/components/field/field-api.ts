/*
 * Keeps the state of a form field: it reads the validity of the controls under the root, decides
 * when errors show, and works out the ids and attributes that tie labels, descriptions and errors
 * to the control. Edits, script writes, DOM changes and changes of the disabled state lead to one
 * batched read, which stores the result. A failed submission instead reads at once, since it must
 * know right away whether the field shows an error itself. The functions outside the API body are
 * pure and derive attributes and flags from that state.
 */
import {
  activateControl,
  controlsIn,
  findControl,
  isRequired,
  ownsControl,
  sameValidity,
  type Validity,
  type ValidityControl,
  type ValidityKey,
  validityOf,
  validRecord,
} from '../../foundation/forms/field-controls';
import {
  claimInvalidFocus,
  fieldControlId,
  invalidFocusClaimed,
  isDisabled,
  isLabelable,
  watchFormDisabled,
} from '../../foundation/forms/form';
import { afterReset, watchValue } from '../../foundation/forms/value';
import { afterBind } from '../../foundation/kernel/after-bind';
import { flag, idPart, truth } from '../../foundation/kernel/attributes';
import { keyWhileBound, later } from '../../foundation/kernel/bound-keys';
import { on } from '../../foundation/kernel/events';
import type { Cleanup, PrimitiveContext } from '../../foundation/kernel/types';
import { announce } from '../../foundation/platform/announce';

export interface FieldOptions {
  name?: string;
  disabled?: boolean;
  /** Overrides what the browser says about the control, and shows at once. */
  invalid?: boolean;
}

export interface FieldState {
  disabled: boolean;
  name: string | undefined;
  /**
   * Holds the invalid option with three meanings: true and false override the browser's verdict,
   * and undefined leaves it to validity and revealed.
   */
  external: boolean | undefined;
  focused: boolean;
  /** Whether someone tried to submit, so that errors may show. */
  revealed: boolean;
  formDisabled: boolean;
  validity: Validity;
  labels: string[];
  descriptions: string[];
  errors: string[];
  bound: boolean;
  controlId: string | null;
  labelable: boolean;
  namedByContent: boolean;
  required: boolean;
}

type IdList = 'labels' | 'descriptions' | 'errors';

export interface ErrorSlotProps {
  id?: string;
  /** When the error shows: always, never, or for one reason only. */
  match?: boolean | ValidityKey;
  value?: string;
}

export interface FieldApi {
  readonly id: string;
  readonly shown: boolean;
  readonly disabled: boolean;
  readonly invalid: boolean;
  readonly control: HTMLElement | undefined;
  activate(event: Event): void;
  internal: {
    errorId(state: FieldState, key: string): string;
    descriptionId(key: string): string;
    bindRoot(el: HTMLElement): Cleanup;
    register(list: IdList, id: string): Cleanup;
    holdError(el: HTMLElement, key: string): Cleanup;
    hasControlPart(): boolean;
    announce(el: HTMLElement): Cleanup;
    adopt(el: HTMLElement): void;
  };
}

/**
 * An external verdict of false falls through to false here as well, since ?? passes on undefined
 * and null but not false. A field declared valid therefore shows nothing even after a submission.
 */
function isShown({ external, revealed }: FieldState) {
  return external ?? revealed;
}

function isBad({ external, validity }: FieldState) {
  return external ?? !validity.valid;
}

/**
 * A boolean match decides alone, even for a disabled field. Otherwise the field must be enabled,
 * shown and bad. A named reason also needs the browser's verdict, because an external one carries
 * no reason: with invalid set to true, a part without match shows, but one matching a single flag
 * doesn't.
 */
export function errorShown(state: FieldState, { match }: ErrorSlotProps): boolean {
  if (typeof match === 'boolean') return match;
  if (isDisabled(state) || !isShown(state) || !isBad(state)) return false;
  return match === undefined || (state.external === undefined && !!state.validity.flags[match]);
}

/**
 * A plain button takes its accessible name from its content, which a label would replace. Buttons
 * with a role are left out.
 */
function isNamedByContent(el: Element) {
  return el.localName === 'button' && !el.hasAttribute('role');
}

export function fieldApiBody(context: PrimitiveContext<FieldState, FieldOptions>): FieldApi {
  const { id, store } = context;
  let root: HTMLElement | undefined;
  /** The controls whose validity was read last, each with the end of watching it. */
  let controls = new Map<ValidityControl, Cleanup>();
  let isReadPending = false;
  let quietTimer: ReturnType<typeof setTimeout> | undefined;
  /** The error part that has the base id, and keeps it while others come and go. */
  let holder: { el: HTMLElement; key: string } | undefined;

  const partsOf = (slot: string) => context.parts().filter((part) => part.slot === slot);

  function controlPart() {
    return partsOf('control').find(({ el }) => el?.isConnected)?.el;
  }

  // A rendered control part wins. Without one, the root is searched for a control that belongs to
  // this field, so the result is undefined before the root is bound.
  function findOwnControl() {
    const field = root;
    return controlPart() ?? (field && findControl(field, (el) => ownsControl(field, el)));
  }

  /** Also hears of values that scripts write, which raises no event. */
  function watch(now: readonly ValidityControl[]) {
    // Stops just the controls that are gone. Those that remain keep their watcher in the new map
    // below, so reading again doesn't stack up watchers, and an empty list ends them all.
    for (const [control, stop] of controls) if (!now.includes(control)) stop();
    const follow = (control: ValidityControl) =>
      watchValue(control, (source) => {
        // What the user enters is for the control to handle first.
        if (source === 'write') readSoon();
      });
    controls = new Map(now.map((control) => [control, controls.get(control) ?? follow(control)]));
  }

  function read() {
    // A queued read may run after the root was unbound, and then has nothing to do.
    if (!root) return;
    const now = controlsIn(root);
    watch(now);
    const state = store.get();
    const validity = validityOf(now);
    // Keeps the former validity object when the new one says the same, so that comparing by
    // identity finds no change.
    store.set({
      required: now.some(isRequired),
      validity: sameValidity(validity, state.validity) ? state.validity : validity,
    });
  }

  function readSoon() {
    // Many triggers in one task, such as several mutations and an input event, end in a single
    // read in the next microtask. The flag is cleared before reading, so a change caused by the
    // read can queue another.
    if (isReadPending) return;
    isReadPending = true;
    queueMicrotask(() => {
      isReadPending = false;
      read();
    });
  }

  /** Errors that come up with a submission are read with the control that takes focus. */
  function beQuiet() {
    // The timer's being set is itself the signal: error parts that bind before it fires start out
    // silent. Calling again restarts the period.
    clearTimeout(quietTimer);
    quietTimer = setTimeout(() => {
      quietTimer = undefined;
    });
  }

  function formOf(el: HTMLElement) {
    // A control's form property also honours a form attribute that points elsewhere in the page,
    // so it goes before the nearest ancestor form.
    return controlsIn(el)[0]?.form ?? el.closest('form');
  }

  function showsErrors() {
    // A part without an element yet still counts, because its isConnected is undefined rather than
    // false. This matters right after revealing, when the error is due to show but may not be
    // rendered.
    return partsOf('error').some(
      ({ leases, el, props }) =>
        leases > 0 && el?.isConnected !== false && errorShown(store.get(), props),
    );
  }

  function reveal(event: Event, el: HTMLElement) {
    const control = event.target as HTMLElement;
    if (!ownsControl(el, control)) return;
    const form = (control as ValidityControl).form;
    // The order counts. The quiet period has to begin before the state changes, as that change may
    // bring up error parts, and the read has to finish before showsErrors looks at the state.
    beQuiet();
    store.set({ revealed: true });
    read();
    if (showsErrors()) {
      // Cancelling the invalid event keeps the browser's own message bubble away. If this field
      // shows no error itself, the event is cancelled just when an invalid control has already
      // claimed the focus.
      event.preventDefault();
      claimInvalidFocus(control, form);
    } else if (invalidFocusClaimed(control, form)) {
      event.preventDefault();
    }
  }

  function watchRoot(el: HTMLElement): Cleanup {
    if (typeof MutationObserver === 'undefined') return () => {};
    const observer = new MutationObserver(readSoon);
    observer.observe(el, {
      subtree: true,
      childList: true,
      attributeFilter: ['required', 'aria-required', 'disabled', 'pattern'],
    });
    return () => observer.disconnect();
  }

  function bindRoot(el: HTMLElement): Cleanup {
    root = el;
    readSoon();
    // Errors already there when the field first appears aren't announced.
    beQuiet();
    later(store, (patch) => {
      patch.bound = true;
    });
    const doc = el.ownerDocument;
    const edited = ({ target }: Event) => {
      if (el.contains(target as Node)) readSoon();
    };
    let isExternal = store.get().external !== undefined;
    let wasDisabled = isDisabled(store.get());
    // Invalid events don't bubble, so they are caught in the capture phase. Input and change are
    // heard at the document, after handlers on the control itself have run.
    const stops = [
      watchFormDisabled(el, store),
      on(el, 'focusin', () => store.set({ focused: true })),
      on(el, 'focusout', ({ relatedTarget }) => {
        // Moving between elements inside the field keeps it focused. A null relatedTarget, as when
        // focus leaves the page, counts as leaving.
        if (!el.contains(relatedTarget as Node | null)) store.set({ focused: false });
      }),
      on(doc, 'input', edited),
      on(doc, 'change', edited),
      on(el, 'invalid', (event) => reveal(event, el), true),
      on(
        doc,
        'reset',
        (event) => {
          // The listener sits on the document and hears the reset of any form, so others are
          // passed over. The form is looked up at that moment because controls may have come or
          // gone since binding.
          if (event.target !== formOf(el)) return;
          afterReset(event, () => {
            store.set({ revealed: false });
            read();
          });
        },
        true,
      ),
      store.subscribe(() => {
        // Nothing is asked of a disabled control.
        if (isDisabled(store.get()) !== wasDisabled) readSoon();
        wasDisabled = isDisabled(store.get());
        const now = store.get().external !== undefined;
        if (now === isExternal) return;
        // Recorded before the store is written, so a notification caused by that write finds
        // nothing changed and returns instead of looping.
        isExternal = now;
        store.set({ revealed: false });
        readSoon();
      }),
      watchRoot(el),
    ];
    return () => {
      clearTimeout(quietTimer);
      quietTimer = undefined;
      // A new root may have been bound before the old one is released, and it must not be cleared
      // by the old one's cleanup.
      if (root === el) root = undefined;
      watch([]);
      for (const stop of stops) stop();
    };
  }

  function announceErrors(el: HTMLElement): Cleanup {
    if (typeof MutationObserver === 'undefined') return () => {};
    // Taken once at binding, while the quiet timer may still be running. It covers just the first
    // text, as the timer below ends it.
    let isSilent = quietTimer !== undefined;
    let said = '';
    const say = () => {
      const text = (el.textContent ?? '').replace(/\s+/g, ' ').trim();
      if (!text || text === said) return;
      // Remembered even when silent. If "Required" is there at a silent start, it isn't spoken,
      // nor is it later when the same text is rendered again, but a change to "Too short" is.
      said = text;
      if (!isSilent && el.isConnected) announce(text, { doc: el.ownerDocument });
    };
    const timer = setTimeout(() => {
      say();
      isSilent = false;
    });
    const observer = new MutationObserver(say);
    observer.observe(el, { childList: true, characterData: true, subtree: true });
    return () => {
      clearTimeout(timer);
      observer.disconnect();
    };
  }

  return {
    id,
    get shown() {
      return isShown(store.get());
    },
    get disabled() {
      return isDisabled(store.get());
    },
    get invalid() {
      return isBad(store.get());
    },
    get control() {
      return findOwnControl();
    },
    activate(event) {
      const control = findOwnControl();
      if (control && !isDisabled(store.get())) activateControl(control, event);
    },
    internal: {
      // One error part gets the plain base id, the others get their key added. For field "f1" with
      // visible parts "a" and "b" and no holder, "a" becomes "f1-error" and "b" gets a suffix. If
      // "b" already holds the base id, it keeps it when "a" appears before it. Parts with an id of
      // their own aren't considered.
      errorId(state, key) {
        const base = `${id}-error`;
        if (!key) return base;
        const first =
          holder ?? partsOf('error').find(({ props }) => !props.id && errorShown(state, props));
        return first?.key === key ? base : `${base}-${idPart(key)}`;
      },
      descriptionId(key) {
        const base = `${id}-description`;
        return !key || partsOf('description')[0]?.key === key ? base : `${base}-${idPart(key)}`;
      },
      bindRoot,
      register: (list, partId) => keyWhileBound(store, list, partId),
      holdError(el, key) {
        if (el.id !== `${id}-error`) return () => {};
        const held = { el, key };
        holder = held;
        return () => {
          // Waits a microtask, so an element that is unbound and bound again while staying in the
          // page doesn't lose the base id. The comparison with held protects a newer holder.
          queueMicrotask(() => {
            if (holder === held && !el.isConnected) holder = undefined;
          });
        };
      },
      hasControlPart: () => controlPart() !== undefined,
      announce: announceErrors,
      adopt(el) {
        const namedByContent = isNamedByContent(el);
        afterBind(() => {
          store.set({
            controlId: el.id || null,
            namedByContent,
            labelable: isLabelable(el) && !namedByContent,
          });
        });
      },
    },
  };
}

/**
 * The invalid option is passed on as it is, because undefined and false mean different things,
 * whereas disabled is made a plain boolean.
 */
export function fieldFromOptions({ name, disabled, invalid }: FieldOptions) {
  return { name, disabled: !!disabled, external: invalid };
}

export function initialFieldState(options: FieldOptions): FieldState {
  return {
    ...fieldFromOptions(options),
    focused: false,
    revealed: false,
    formDisabled: false,
    validity: validRecord,
    labels: [],
    descriptions: [],
    errors: [],
    bound: false,
    controlId: null,
    labelable: true,
    namedByContent: false,
    required: false,
  };
}

/** The ids that the control refers to; before anything is bound, those that will be there. */
function references({ id, state }: { id: string; state: FieldState }) {
  // Once bound, the lists hold just the ids that parts registered. Before that, the default ids
  // are assumed, so a field "f1" points at "f1-label" and "f1-description", plus "f1-error" if an
  // error would show.
  const { bound, labels, descriptions, errors } = state;
  if (bound) return { labels, described: [...descriptions, ...errors] };
  const error = errorShown(state, {}) ? [`${id}-error`] : [];
  return { labels: [`${id}-label`], described: [`${id}-description`, ...error] };
}

/**
 * Missing and blank lists give an empty array, and extra spaces give no empty entries: " a  b "
 * becomes "a" and "b".
 */
export function idsOf(list: string | null | undefined) {
  return list?.split(/\s+/).filter(Boolean) ?? [];
}

export interface ControlSlotProps {
  id?: string;
  describedBy?: string;
}

/** What a field writes on its control. */
export function controlAttrs(
  state: FieldState,
  { id, props }: { id: string; props: ControlSlotProps },
) {
  const controlId = props.id ?? fieldControlId(id);
  const { labels, described } = references({ id, state });
  // A control named by its content adds its own id after the labels, so the content stays part of
  // the name. With label "f1-label" and control id "go", the result is "f1-label go".
  const naming = state.namedByContent && labels.length > 0 ? [...labels, controlId] : labels;
  // The caller's ids come first, and the set drops an id that is in both lists. An empty result
  // becomes undefined below, so no blank attribute is written.
  const describing = new Set([...idsOf(props.describedBy), ...described]);
  return {
    id: controlId,
    'aria-labelledby': naming.join(' ') || undefined,
    'aria-describedby': [...describing].join(' ') || undefined,
    'aria-invalid': truth(isShown(state) && isBad(state)),
    disabled: flag(state.disabled),
    ...fieldDataAttrs(state),
  };
}

export function fieldState(state: FieldState) {
  const shown = isShown(state);
  const bad = isBad(state);
  // Both invalid and valid stay false until the verdict may show, so an untouched field is
  // neither. An external verdict of false doesn't make the field valid either, as valid needs the
  // browser's judgement.
  return {
    disabled: isDisabled(state),
    required: state.required,
    focused: state.focused,
    invalid: shown && bad,
    valid: state.external === undefined && shown && !bad,
  };
}

export function fieldDataAttrs(state: FieldState) {
  const { disabled, required, focused, invalid, valid } = fieldState(state);
  return {
    'data-disabled': flag(disabled),
    'data-required': flag(required),
    'data-focused': flag(focused),
    'data-invalid': flag(invalid),
    'data-valid': flag(valid),
  };
}
