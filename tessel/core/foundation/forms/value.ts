import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

export type ValueElement = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** A script assigned the value, the user (or who acts for one) entered it, or the form was reset. */
export type ValueSource = 'write' | 'input' | 'reset';

type ValueListener = (source: ValueSource) => void;

type Accessor = PropertyDescriptor & Required<Pick<PropertyDescriptor, 'get' | 'set'>>;

const watched = new WeakMap<Element, { listeners: Set<ValueListener>; release: Cleanup }>();

const interceptions = new WeakMap<Element, { set: Accessor['set']; undo: Cleanup }>();

function nativeAccessor(el: ValueElement): Accessor {
  const view = el.ownerDocument.defaultView ?? window;
  const { HTMLInputElement, HTMLTextAreaElement, HTMLSelectElement } = view as typeof globalThis &
    Window;
  const kinds = {
    input: HTMLInputElement,
    textarea: HTMLTextAreaElement,
    select: HTMLSelectElement,
  };
  const { prototype } = kinds[el.localName as keyof typeof kinds];
  return Object.getOwnPropertyDescriptor(prototype, 'value') as Accessor;
}

function ownAccessor(el: ValueElement): Accessor | undefined {
  const own = Object.getOwnPropertyDescriptor(el, 'value');
  return own?.get && own.set ? (own as Accessor) : undefined;
}

/** For what no value property tells of: checks and files. */
export function tell(el: ValueElement, source: ValueSource) {
  for (const listener of watched.get(el)?.listeners ?? []) listener(source);
}

/** Assigning a value raises no event, so the element gets a value property that tells. */
function installAccessor(el: ValueElement) {
  const own = ownAccessor(el);
  const base = own ?? nativeAccessor(el);
  const set = (value: unknown) => {
    base.set.call(el, value);
    tell(el, 'write');
  };
  Object.defineProperty(el, 'value', {
    configurable: true,
    enumerable: base.enumerable ?? false,
    get: () => base.get.call(el),
    set,
  });
  const undo = () => {
    if (own) Object.defineProperty(el, 'value', own);
    else Reflect.deleteProperty(el, 'value');
  };
  interceptions.set(el, { set, undo });
}

function intercept(el: ValueElement): Cleanup {
  if (!interceptions.has(el) || !Object.hasOwn(el, 'value')) installAccessor(el);
  const stops = [
    on(el, 'input', () => tell(el, 'input')),
    on(
      el.ownerDocument,
      'reset',
      (event) => {
        if (event.target === el.form) afterReset(event, () => tell(el, 'reset'));
      },
      true,
    ),
  ];
  return () => {
    for (const stop of stops) stop();
    const installed = interceptions.get(el);
    // Someone may have put an accessor of their own over this one; it needs what lies beneath.
    if (!installed || ownAccessor(el)?.set !== installed.set) return;
    installed.undo();
    interceptions.delete(el);
  };
}

/** Hears every change of a native control's value, those made by scripts too. */
export function watchValue(el: ValueElement, listener: ValueListener): Cleanup {
  const entry = watched.get(el) ?? { listeners: new Set(), release: intercept(el) };
  watched.set(el, entry);
  entry.listeners.add(listener);
  return () => {
    if (!entry.listeners.delete(listener) || entry.listeners.size) return;
    watched.delete(el);
    entry.release();
  };
}

/** Runs once the browser has reset the form's controls, unless someone canceled the reset. */
export function afterReset(event: Event, work: () => void) {
  setTimeout(() => {
    if (!event.defaultPrevented) work();
  });
}

/** `asUser` makes it look like typing, to frameworks that keep watch over the value too. */
export function writeValue(el: ValueElement, value: string, { asUser = false } = {}) {
  if (!asUser) {
    if (el.value !== value) el.value = value;
    return;
  }
  nativeAccessor(el).set.call(el, value);
  el.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
}

/** A component that its owner controls without a default has nothing to go back to. */
export function keepsValueOnReset(value: unknown, defaultValue: unknown): boolean {
  return value !== undefined && defaultValue === undefined;
}
