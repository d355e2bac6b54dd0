import {
  composedTabbables,
  nextTabbable,
  positiveTabStops,
  radioGroup,
  tabbables,
} from '../focus/tabbable';
import { on } from '../kernel/events';
import { moveFocus, restoreFocus } from '../kernel/modality';
import type { Cleanup, Store } from '../kernel/types';
import {
  escapeLayer,
  findLayer,
  type Layer,
  lastClosed,
  layerContains,
  openedSince,
} from '../platform/layers';
import { activeElement, composedClosest, composedContains } from '../platform/platform';
import type { Behavior, TabMode } from './behavior';
import type { Opener } from './popup-attributes';
import { neighbour, pathFrom, type ReturnPath } from './return-path';

/** Whether a closing popup gives focus back; "later": when the press that closed it has ended. */
export type ReturnMode = boolean | 'later';

/** "trigger", "none", a selector, an element, or a function that gives one. */
export type FinalFocus = string | Element | (() => Element | null | undefined) | null | undefined;

/** What a popup layer shows of itself. */
interface FocusHost {
  store: Store;
  behavior: Behavior;
  tab(): TabMode;
  trigger(): HTMLElement | undefined;
  returnTrigger(): HTMLElement | undefined;
  finalFocus(): FinalFocus;
  /** The shown element. */
  element(): HTMLElement | undefined;
  opener(): Opener;
  layer(): Layer | undefined;
  close(reason: string, details: { event?: Event; focus: ReturnMode }): void;
}

type Resolve = () => Element | null | undefined;
type Accepts = (el: HTMLElement) => boolean;
type Inherited = (accepts: Accepts, strict: boolean) => HTMLElement | undefined;

interface Caret {
  range: Range;
  backward: boolean;
}

/** How long a press that closed a popup may last before focus returns anyway, in ms. */
const PRESS_LIMIT = 1000;

const TEXT_TYPES = new Set(['text', 'search', 'url', 'tel', 'email', 'password']);

const noScroll = { preventScroll: true };

function isUsable(el: Element) {
  // What is on its way out of the page may have its inert mark taken by others.
  return el.isConnected && !composedClosest(el, '[inert], [data-ending-style]');
}

function isNowhere(active: Element | null): active is null {
  return !active || active === active.ownerDocument.body;
}

function isFocusLost(doc: Document) {
  const active = activeElement(doc);
  if (isNowhere(active) || !isUsable(active)) return true;
  return active.checkVisibility?.({ visibilityProperty: true }) === false;
}

/** Tab takes a group of radio buttons for one stop. */
function isSameStop(stop: Element, active: Element | null) {
  return stop === active || radioGroup(stop).some((radio) => radio === active);
}

function readCaret(el: HTMLElement | undefined): Caret | undefined {
  const selection = el?.isContentEditable ? el.ownerDocument.getSelection() : null;
  if (!selection?.rangeCount || !el?.contains(selection.anchorNode)) return undefined;
  const range = selection.getRangeAt(0).cloneRange();
  const { endContainer, endOffset } = range;
  const isAtEnd = selection.anchorNode === endContainer && selection.anchorOffset === endOffset;
  return { range, backward: !selection.isCollapsed && isAtEnd };
}

function writeCaret(el: HTMLElement, { range, backward }: Caret) {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  if (!el.contains(startContainer)) return;
  const selection = el.ownerDocument.getSelection();
  if (backward) selection?.setBaseAndExtent(endContainer, endOffset, startContainer, startOffset);
  else selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}

function isFilledText(el: Element): el is HTMLInputElement {
  if (el.localName !== 'input' || el.getAttribute('aria-expanded') === 'true') return false;
  const { type, value } = el as HTMLInputElement;
  return TEXT_TYPES.has(type) && value !== '';
}

/** Moves focus into a popup, keeps Tab in its order, and gives focus back. */
export function createPopupFocus(host: FocusHost) {
  const { store, behavior } = host;
  const startsOpen = Boolean(store.get().open);

  /** Where focus was when the popup opened. */
  let before: HTMLElement | undefined;
  let caret: Caret | undefined;
  /** The popup that focus was in. */
  let around: Layer | undefined;
  let inherited: Inherited = () => undefined;
  let openedWithoutTrigger = startsOpen;
  let pending = startsOpen && behavior.focusOnMount;
  let openedOnPress = false;
  let openedByKey = false;
  let path: ReturnPath = [];
  let searching = false;

  /** Remembers where focus is, and which way back leads on from there. */
  function note(active: Element | null) {
    before = isNowhere(active) ? undefined : (active as HTMLElement);
    caret = readCaret(before);
    const own = host.layer();
    const holding = before && findLayer(before);
    // A popup that reopens while it closes still has its layer, which holds the trigger.
    const outer = (holding && holding === own ? own.parent : holding) ?? undefined;
    around = outer;
    const closed = lastClosed();
    inherited = outer
      ? (accepts, strict) => outer.returnTarget?.(accepts, strict)
      : (accepts) => (closed && accepts(closed) ? closed : undefined);
    openedWithoutTrigger =
      host.opener() === 'imperative' ||
      host.opener() === 'initial' ||
      (openedByKey && !outer && !closed && !composedContains(host.returnTrigger(), before));
  }

  function search(popup: HTMLElement | undefined, accepts: Accepts, strict: boolean) {
    const test = (el: HTMLElement | undefined) => (el && accepts(el) ? el : undefined);
    const returnTrigger = () => test(host.returnTrigger());
    const opener = () => test(before);
    const upstream = () => inherited(accepts, strict);
    const beside = () => test(neighbour(path, popup, strict));
    const trigger = () => test(host.trigger());
    const chain = openedWithoutTrigger
      ? [opener, upstream, returnTrigger, beside, trigger]
      : [returnTrigger, opener, upstream, beside, trigger];
    for (const next of chain) {
      const found = next();
      if (found) return found;
    }
    return undefined;
  }

  /** Popups may have been opened from one another in a circle. */
  function returnTarget(accepts: Accepts = isUsable, strict = false, popup = host.element()) {
    if (searching) return undefined;
    searching = true;
    try {
      return search(popup, accepts, strict);
    } finally {
      searching = false;
    }
  }

  function finalTarget(setting: FinalFocus, doc: Document) {
    if (typeof setting === 'function') return setting();
    return typeof setting === 'string' ? doc.querySelector(setting) : setting;
  }

  function giveBack(
    popup: HTMLElement,
    setting: FinalFocus,
    { saved, strict = false }: { saved?: Caret | undefined; strict?: boolean } = {},
  ) {
    if (setting === 'none') return;
    const doc = popup.ownerDocument;
    const takes = (el: HTMLElement) => {
      if (!isUsable(el) || composedContains(popup, el)) return false;
      const restored = saved && el === before ? (readCaret(el) ?? saved) : undefined;
      restoreFocus(el);
      const active = activeElement(doc);
      if (active !== el && !(el.shadowRoot && composedContains(el, active))) return false;
      if (restored) writeCaret(el, restored);
      return true;
    };
    if (setting && setting !== 'trigger') {
      const wanted = finalTarget(setting, doc);
      if (wanted && takes(wanted as HTMLElement)) return;
    }
    returnTarget(takes, strict, popup);
  }

  function holdsFocus(popup: HTMLElement) {
    const active = activeElement(popup.ownerDocument);
    if (isNowhere(active) || composedContains(popup, active)) return true;
    const layer = host.layer();
    return !!layer && layerContains(layer, active) && !composedContains(host.trigger(), active);
  }

  /** Waits for the end of the press, which may give focus to something else. */
  function afterPress(view: Window, run: () => void) {
    const stops: Cleanup[] = [];
    const end = () => {
      for (const stop of stops) stop();
      setTimeout(run);
    };
    const timer = setTimeout(end, PRESS_LIMIT);
    stops.push(on(view, 'pointerup', end, true), () => clearTimeout(timer));
  }

  /** Focuses the first stop of a popup, or the last one; the popup itself when it has none. */
  function enter(popup: HTMLElement, backward = false) {
    (composedTabbables(popup).at(backward ? -1 : 0) ?? popup).focus(noScroll);
  }

  /** Brings focus back when a Tab that the browser handled has left the popup. */
  function keepInside(popup: HTMLElement, backward: boolean) {
    setTimeout(() => {
      const layer = host.layer();
      if (host.element() !== popup || !store.get().open) return;
      const active = activeElement(popup.ownerDocument);
      if (composedContains(popup, active) || (layer && layerContains(layer, active))) return;
      enter(popup, backward);
    });
  }

  /** Positive tab indexes come first in a popup, as they do in a page. */
  function stepByIndex(
    popup: HTMLElement,
    list: HTMLElement[],
    active: Element | null,
    backward: boolean,
  ) {
    const positive = positiveTabStops(list, popup);
    if (!positive.length) return undefined;
    const order = [...positive, ...list.filter((el) => !positive.includes(el))];
    if (active === popup) return { next: order.at(backward ? -1 : 0) };
    const at = order.indexOf(active as HTMLElement);
    const next = order.at((at + (backward ? -1 : 1)) % order.length);
    const byIndex = positive.includes(active as HTMLElement) || (next && positive.includes(next));
    const entersShadow = !backward && active?.shadowRoot && tabbables(active.shadowRoot).length;
    return { next: at >= 0 && byIndex && !entersShadow ? next : undefined };
  }

  function trapTab(event: KeyboardEvent, popup: HTMLElement) {
    const backward = event.shiftKey;
    const active = activeElement(popup.ownerDocument);
    const list = tabbables(popup);
    const stops = composedTabbables(popup);
    const goTo = (el: HTMLElement) => {
      event.preventDefault();
      el.focus(noScroll);
    };

    const byIndex = stepByIndex(popup, list, active, backward);
    if (byIndex) {
      if (byIndex.next) goTo(byIndex.next);
      else keepInside(popup, backward);
      return;
    }
    const edge = backward ? stops[0] : stops.at(-1);
    if (!edge || active === edge || (backward && active === popup)) {
      goTo(stops.at(backward ? -1 : 0) ?? popup);
      return;
    }
    const at = list.indexOf(active as HTMLElement);
    const next = at < 0 ? undefined : list[at + (backward ? -1 : 1)];
    const group = next && !(next as HTMLInputElement).checked ? radioGroup(next) : [];
    // The browser would go on to the checked radio, which can't have focus.
    if (next && group.some((radio) => radio.checked) && !group.some((radio) => radio === active)) {
      goTo(next);
      return;
    }
    keepInside(popup, backward);
  }

  /** Lets Tab visit the popup as if it stood right after its trigger. */
  function flowTab(event: KeyboardEvent, popup: HTMLElement) {
    const anchor = host.trigger() ?? (before?.isConnected ? before : undefined);
    if (!anchor) return;
    const active = activeElement(popup.ownerDocument);
    const stops = composedTabbables(popup);
    const [first, last] = [stops[0], stops.at(-1)];
    if (event.shiftKey) {
      if (first && !isSameStop(first, active) && active !== popup) return;
      event.preventDefault();
      anchor.focus(noScroll);
    } else if (!last || isSameStop(last, active)) {
      const outer = host.layer()?.parent?.el;
      if (outer && !composedContains(outer, popup)) {
        // From its trigger on it is the outer popup that knows the way.
        anchor.focus(noScroll);
        return;
      }
      const next = nextTabbable(anchor, popup);
      if (!next) return;
      event.preventDefault();
      next.focus();
    }
  }

  /** Moves focus into the popup when that is still due. */
  function initialFocus(resolve?: Resolve) {
    const popup = host.element();
    if (!pending || !popup || !store.get().open || !behavior.movesFocus) return;
    pending = false;
    const opener = host.opener();
    if (opener === 'hover' || (opener === 'initial' && !behavior.focusOnMount)) return;
    const doc = popup.ownerDocument;
    const isShown = () => host.element() === popup && store.get().open;

    const run = () => {
      if (!isShown()) return;
      const target = opener === 'touch' ? popup : (resolve?.() as HTMLElement | null | undefined);
      if (!target) return;
      moveFocus(target);
      if (!isShown()) return;
      const active = activeElement(doc);
      if (!composedContains(target, active) && !composedContains(popup, active)) moveFocus(popup);
      else if (isFilledText(target)) target.select();
    };
    if (!openedOnPress) {
      run();
      return;
    }
    // The press itself still moves focus.
    requestAnimationFrame(() => {
      if (!composedContains(popup, activeElement(doc))) run();
    });
  }

  return {
    holdsFocus,
    returnTarget,
    /** The popup from which this one was opened, for those without a trigger. */
    around: () => (around?.active() ? around : undefined),

    opening(event: Event | undefined) {
      openedOnPress = event?.type === 'pointerdown';
      openedByKey = event?.type === 'keydown';
    },

    opened(doc: Document) {
      pending = true;
      note(activeElement(doc));
    },

    /** Notes what had focus before a popup that was open from the start. */
    shownFromStart(popup: HTMLElement) {
      const active = activeElement(popup.ownerDocument);
      if (!before && !isNowhere(active) && !composedContains(popup, active)) note(active);
    },

    /** Keeps the way back to the trigger, for the case that it is removed meanwhile. */
    attached() {
      const trigger = host.trigger();
      const start = host.returnTrigger() ?? (!trigger && before?.isConnected ? before : undefined);
      if (start || !trigger) path = pathFrom(start);
    },

    /** Asks for the initial focus again when a trapping popup is shown and focus is lost. */
    recover(doc: Document) {
      if (store.get().open && host.tab() === 'trap' && isFocusLost(doc)) pending = true;
    },

    initialFocus,

    /** Moves focus into a trapping popup again when the element that had it became unusable. */
    refocus(last: Element | null, resolve?: Resolve) {
      if (host.tab() !== 'trap' || !last || isUsable(last)) return;
      pending = true;
      initialFocus(resolve);
    },

    keydown(event: KeyboardEvent) {
      const layer = host.layer();
      if (event.key === 'Escape' && layer) escapeLayer(layer, event);
      const popup = host.element();
      if (event.key !== 'Tab' || !popup) return;
      const mode = host.tab();
      if (mode === 'close') host.close('focus-out', { event, focus: false });
      else if (mode === 'trap') trapTab(event, popup);
      else if (mode === 'flow') flowTab(event, popup);
    },

    triggerKeydown(event: KeyboardEvent) {
      const popup = host.element();
      if (event.key !== 'Tab' || event.shiftKey || !popup || !store.get().open) return;
      if (host.tab() !== 'flow') return;
      event.preventDefault();
      enter(popup);
    },

    /** Ends what an opening left to do. */
    closing() {
      pending = false;
      openedOnPress = false;
      openedByKey = false;
    },

    /** Gives focus back from a closed popup. `order`: the count of layers when it closed. */
    closed(popup: HTMLElement, mode: ReturnMode, order: number) {
      const saved = caret;
      caret = undefined;
      if (!mode || !behavior.movesFocus) return;
      const doc = popup.ownerDocument;
      const setting = host.finalFocus();
      if (mode === 'later') {
        // A quick press ends before the browser has taken focus out of the hidden popup.
        afterPress(doc.defaultView ?? window, () => {
          if (isFocusLost(doc)) giveBack(popup, setting, { saved });
        });
        return;
      }
      giveBack(popup, setting, { saved });
      const focused = activeElement(doc);
      setTimeout(() => {
        // The trigger may have been rendered anew because of the closing.
        if (focused?.isConnected || !isFocusLost(doc) || openedSince(order)) return;
        giveBack(popup, setting);
      });
    },

    /** Gives focus back from an open popup whose element was taken out of the page. */
    removed(popup: HTMLElement, setting: FinalFocus, isReplaced: () => boolean) {
      const doc = popup.ownerDocument;
      queueMicrotask(() => {
        if (isReplaced() || popup.isConnected || !isFocusLost(doc)) return;
        giveBack(popup, setting, { saved: caret, strict: true });
      });
    },
  };
}
