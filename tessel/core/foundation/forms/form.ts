import { on, trusted } from '../kernel/events';
import { documentOrder } from '../kernel/order';
import type { Cleanup, Store } from '../kernel/types';
import { isBrowser } from '../platform/env';
import { afterReset, tell, writeValue } from './value';

/** What ties a hidden input to its form. */
interface Association {
  /** The component returns to its initial state. */
  reset: () => void;
  /** The hidden input is written again, as the browser has reset it too. */
  write: () => void;
  focus: () => void;
  disabled: (disabled: boolean) => void;
}

interface HiddenInput extends Omit<Association, 'write'> {
  subscribe: (listener: () => void) => Cleanup;
}

interface HiddenCheckbox extends HiddenInput {
  checked: () => boolean;
  indeterminate?: (() => boolean) | undefined;
  /** The visible element. */
  control?: (() => HTMLElement | null | undefined) | undefined;
  activate?: ((event: MouseEvent) => void) | undefined;
}

interface HiddenValue extends HiddenInput {
  value: () => string;
  autofill?: ((text: string) => void) | undefined;
}

const LABEL_IDS = Symbol.for('tessel.label-ids@1');

const LABELABLE = 'button, input, select, textarea, meter, output, progress';

const blocksImplicitSubmission = new Set([
  'text',
  'search',
  'url',
  'tel',
  'email',
  'password',
  'date',
  'month',
  'week',
  'time',
  'datetime-local',
  'number',
]);

export const hiddenInputStyle =
  'position:absolute;width:1px;height:1px;margin:-1px;padding:0;border:0;overflow:hidden;' +
  'clip-path:inset(50%);white-space:nowrap;opacity:0;pointer-events:none';

/** Tells form code about a change, once the component shows it. */
export function dispatchChange(
  el: Element | null | undefined,
  types: readonly string[] = ['input', 'change'],
) {
  if (!el) return;
  queueMicrotask(() => {
    if (!el.isConnected) return;
    if (types.includes('input')) {
      el.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
    }
    if (types.includes('change')) el.dispatchEvent(new Event('change', { bubbles: true }));
  });
}

export function associate(input: HTMLInputElement, callbacks: Association): Cleanup {
  const stops = [
    on(
      input.ownerDocument,
      'reset',
      (event) => {
        if (event.target !== input.form) return;
        afterReset(event, () => {
          callbacks.reset();
          callbacks.write();
        });
      },
      true,
    ),
    on(input, 'focus', () => callbacks.focus()),
    watchFieldsets(input, callbacks.disabled),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

export function fieldsetDisabled(el: Element): boolean {
  for (let at = el.parentElement; at; at = at.parentElement) {
    if (at.localName !== 'fieldset' || !(at as HTMLFieldSetElement).disabled) continue;
    const legend = [...at.children].find((child) => child.localName === 'legend');
    if (!legend?.contains(el)) return true;
  }
  return false;
}

/** Reports whether a fieldset disables the element: first when it starts, then on each change. */
export function watchFieldsets(el: Element, onChange: (disabled: boolean) => void): Cleanup {
  const observer =
    typeof MutationObserver === 'undefined' ? undefined : new MutationObserver(check);
  let stopped = false;
  let last: boolean | undefined;

  function check() {
    observer?.disconnect();
    for (let at = el.parentElement; at?.closest('fieldset'); at = at.parentElement) {
      observer?.observe(at, { childList: true, attributeFilter: ['disabled'] });
    }
    const disabled = fieldsetDisabled(el);
    if (disabled === last) return;
    last = disabled;
    onChange(disabled);
  }

  if (el.isConnected) {
    check();
  } else {
    queueMicrotask(() => {
      if (!stopped) check();
    });
  }
  return () => {
    stopped = true;
    observer?.disconnect();
  };
}

export function isDisabled(state: { disabled?: unknown; formDisabled?: unknown }): boolean {
  return state.disabled === true || state.formDisabled === true;
}

export function watchFormDisabled(el: Element, store: Pick<Store, 'set'>): Cleanup {
  return watchFieldsets(el, (formDisabled) => store.set({ formDisabled }));
}

/** Keeps a hidden checkbox in step with the toggle that it stands for in its form. */
export function bindHiddenInput(input: HTMLInputElement, toggle: HiddenCheckbox): Cleanup {
  function write() {
    const checked = toggle.checked();
    const indeterminate = toggle.indeterminate?.() ?? false;
    if (input.indeterminate !== indeterminate) input.indeterminate = indeterminate;
    if (input.checked === checked) return;
    input.checked = checked;
    tell(input, 'write');
  }
  /** The visible control, when the browser ties no labels to it. */
  function unlabelable() {
    const control = toggle.control?.();
    return control && !isLabelable(control) ? control : undefined;
  }
  let released = false;
  write();
  const stops = [
    toggle.subscribe(write),
    associate(input, { ...toggle, write }),
    on(input, 'click', (event) => {
      if (!unlabelable()) return;
      event.preventDefault();
      toggle.focus();
      toggle.activate?.(event);
      // After a prevented click the browser puts the checkbox back to what it was before.
      setTimeout(() => {
        if (!released) write();
      });
    }),
  ];
  queueMicrotask(() => {
    const control = released ? undefined : unlabelable();
    if (control) stops.push(labelledBy(control, () => labelsOf(input)));
  });
  return () => {
    released = true;
    for (const stop of stops) stop();
  };
}

/** Keeps a hidden input in step with a component's value, and passes on what the browser fills in. */
export function bindValueInput(input: HTMLInputElement, component: HiddenValue): Cleanup {
  const write = () => writeValue(input, component.value());
  write();
  const stops = [
    component.subscribe(write),
    on(input, 'change', (event) => {
      if (!trusted(event) || input.value === component.value()) return;
      component.autofill?.(input.value);
      write();
    }),
    associate(input, { ...component, write }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** In document order; the browser's own list leaves out labels in other parts of a shadow tree. */
export function labelsOf(el: Element): HTMLLabelElement[] {
  const root = el.getRootNode() as Partial<ParentNode>;
  const around = el.closest('label');
  const naming = el.id
    ? (root.querySelectorAll?.<HTMLLabelElement>(`label[for="${CSS.escape(el.id)}"]`) ?? [])
    : [];
  return [...new Set([...(around ? [around] : []), ...naming])]
    .filter((label) => label.control === el)
    .sort(documentOrder);
}

function labelId(label: Element): string {
  if (!label.id) {
    const page = globalThis as { [LABEL_IDS]?: { count: number } };
    page[LABEL_IDS] ??= { count: 0 };
    page[LABEL_IDS].count++;
    label.id = `tessel-label-${page[LABEL_IDS].count}`;
  }
  return label.id;
}

/** Names an element by labels that the browser doesn't tie to it; an author's name wins. */
export function labelledBy(
  el: Element,
  findLabels: () => readonly Element[],
  watchedEl: Element = el,
): Cleanup {
  let written: string | null = null;
  let stopped = false;
  function update() {
    const current = el.getAttribute('aria-labelledby');
    if (el.hasAttribute('aria-label') || (current !== null && current !== written)) return;
    const ids = findLabels().map(labelId).join(' ');
    if (ids) {
      written = ids;
      if (current !== ids) el.setAttribute('aria-labelledby', ids);
    } else if (written !== null) {
      written = null;
      el.removeAttribute('aria-labelledby');
    }
  }
  queueMicrotask(() => {
    if (!stopped) update();
  });
  const stopListening = on(watchedEl, 'focusin', update);
  return () => {
    stopped = true;
    stopListening();
  };
}

export function isLabelable(el: Element): boolean {
  return el.matches(LABELABLE);
}

export function fieldControlId(fieldId: string): string {
  return `${fieldId}-control`;
}

/** Takes in what was typed before the component was bound. */
export function takeTypedText(
  input: HTMLInputElement | HTMLTextAreaElement,
  shown: () => readonly string[],
  take: () => void,
) {
  if (input.value !== input.defaultValue && !shown().includes(input.value)) take();
}

const missingMessages = new Map<string, string>();

/** What the browser says, in its own language, of a required control of that type that is empty. */
export function valueMissingMessage(type: string) {
  if (!isBrowser) return '';
  let message = missingMessages.get(type);
  if (message === undefined) {
    const control = document.createElement(type === 'select' ? 'select' : 'input');
    if (type !== 'select') (control as HTMLInputElement).type = type;
    control.name = 'message';
    control.required = true;
    message = control.validationMessage;
    missingMessages.set(type, message);
  }
  return message;
}

/** Submits a form as the Enter key does in a text field. */
export function submitImplicitly(form: HTMLFormElement | null | undefined) {
  if (!form) return;
  const root = form.getRootNode() as Partial<ParentNode>;
  const buttons = root.querySelectorAll?.<HTMLButtonElement | HTMLInputElement>(
    'button, input[type="submit"], input[type="image"]',
  );
  const button = [...(buttons ?? [])].find(
    ({ form: owner, type }) => owner === form && (type === 'submit' || type === 'image'),
  );
  if (button) {
    if (!button.matches(':disabled')) button.click();
    return;
  }
  const blocking = [...form.elements].filter(
    (el) => el.localName === 'input' && blocksImplicitSubmission.has((el as HTMLInputElement).type),
  );
  if (blocking.length <= 1) form.requestSubmit();
}

const claims = new WeakSet<object>();

/** Of all invalid controls of one submission, only the first one that asks takes focus. */
export function claimInvalidFocus(control: HTMLElement, form?: HTMLFormElement | null) {
  const owner = form ?? control.ownerDocument;
  if (claims.has(owner)) return;
  claims.add(owner);
  setTimeout(() => claims.delete(owner));
  control.focus();
}

export function invalidFocusClaimed(control: HTMLElement, form?: HTMLFormElement | null): boolean {
  return claims.has(form ?? control.ownerDocument);
}
