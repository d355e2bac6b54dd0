import { flag, truth } from '../kernel/attributes';
import { withSource } from '../kernel/change';
import { trusted } from '../kernel/events';
import { isSpacePress } from '../kernel/modality';
import type { Attributes, PartView, Values } from '../kernel/types';

export type ButtonElementKind = 'button' | 'link' | 'other' | 'unknown';

export function buttonElement(el: Element): ButtonElementKind {
  if (el.localName === 'button') return 'button';
  return el.matches('a[href]') ? 'link' : 'other';
}

/** The part of a slot definition that makes an element which is neither button nor link a button. */
export function buttonRole<State extends object = Values>(
  kindOf: (state: State, view: PartView) => ButtonElementKind,
) {
  return {
    role: (state: State, view: PartView) =>
      kindOf(state, view) === 'other' ? 'button' : undefined,
  };
}

export function buttonElementAttrs(
  kind: ButtonElementKind,
  {
    type,
    disabled = false,
    focusable = false,
    tabindex,
  }: { type?: string; disabled?: boolean; focusable?: boolean; tabindex?: string } = {},
): Attributes {
  const unfocusable = disabled && !focusable;
  const mayBeNative = kind === 'button' || kind === 'unknown';
  const byAttribute = kind === 'button' && unfocusable;
  let stop = tabindex;
  if (!mayBeNative) stop ??= unfocusable ? '-1' : kind === 'other' ? '0' : undefined;
  return {
    type: mayBeNative ? type : undefined,
    disabled: flag(mayBeNative && unfocusable),
    'aria-disabled': truth(disabled && !byAttribute),
    tabindex: stop,
  };
}

function handles(event: KeyboardEvent, el: HTMLElement) {
  return event.target === el && buttonElement(el) === 'other';
}

function keyClick(event: KeyboardEvent, el: HTMLElement) {
  const click = () => {
    if (typeof el.click === 'function') el.click();
    else el.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  };
  // The click is a script's, but what it changes is the keyboard's doing.
  if (trusted(event)) withSource('keyboard', click);
  else click();
}

export function buttonKeydown(event: KeyboardEvent, el: HTMLElement) {
  if (!handles(event, el)) return;
  if (event.key === 'Enter') {
    event.preventDefault();
    if (!event.repeat) keyClick(event, el);
  } else if (event.key === ' ') {
    event.preventDefault();
  }
}

export function buttonKeyup(event: KeyboardEvent, el: HTMLElement) {
  if (isSpacePress(event) && handles(event, el)) keyClick(event, el);
}

/** Whether a click on a link leaves this page as it is. */
export function opensElsewhere(event: Event | undefined, el: Element | null | undefined) {
  if (!event || !('button' in event) || !el?.matches('a[href]')) return false;
  const { metaKey, ctrlKey, shiftKey, altKey, button } = event as MouseEvent;
  if (metaKey || ctrlKey || shiftKey || altKey || button !== 0) return true;
  const target = el.getAttribute('target');
  return el.hasAttribute('download') || (!!target && target !== '_self');
}
