import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';
import { isIOS } from '../platform/env';
import { persistentLayers } from '../platform/layers';
import { composedContains, composedParent } from '../platform/platform';
import { setStyle, writeStyle } from '../platform/style';

/** Shared by every load of this code in the page, so that their locks and marks add up. */
interface ModalRecord {
  /** A document's locks. */
  holders: WeakMap<Document, Set<object>>;
  /** Undoes a document's lock styles. */
  thaw: WeakMap<Document, Cleanup>;
  /** How many isolations hold an element inert; none for one that was inert before. */
  inert: WeakMap<Element, number>;
}

interface Scroller {
  scroller: HTMLElement;
  /** The width of its scrollbar. */
  gutter: number;
  padding: number;
}

export interface Isolation {
  (): void;
  /** Keeps one more element usable, until the answer is called. */
  keep(el: HTMLElement): Cleanup;
}

const MODAL = Symbol.for('tessel.modal@2');

const LIVE_REGIONS =
  '[aria-live]:not([aria-live="off"], [data-slot="carousel-content"]), ' +
  '[role="status"], [role="alert"], [role="log"], output';

const SCROLL_GUARD =
  '@layer tessel { [data-scroll-guard], [data-scroll-guard] * { overscroll-behavior: contain } }';

function modalRecord(): ModalRecord {
  const page = globalThis as { [MODAL]?: ModalRecord };
  page[MODAL] ??= { holders: new WeakMap(), thaw: new WeakMap(), inert: new WeakMap() };
  return page[MODAL];
}

function pixels(value: string) {
  return Number.parseFloat(value) || 0;
}

function scrolls(overflow: string) {
  return overflow === 'auto' || overflow === 'scroll';
}

function measureScroller(doc: Document): Scroller {
  const { documentElement: root, body } = doc;
  const bodyScrolls =
    body &&
    getComputedStyle(root).overflowY !== 'visible' &&
    scrolls(getComputedStyle(body).overflowY);
  const scroller = bodyScrolls ? body : root;
  const style = getComputedStyle(scroller);
  const gutter = bodyScrolls
    ? body.offsetWidth -
      body.clientWidth -
      pixels(style.borderLeftWidth) -
      pixels(style.borderRightWidth)
    : (doc.defaultView ?? window).innerWidth - root.clientWidth;
  return { scroller, gutter, padding: pixels(style.paddingRight) };
}

const measuredEarly = new WeakMap<Document, Scroller>();

/** Measures while the page's layout is still clean, for a lock that follows in the same task. */
export function measureScrollerEarly(doc: Document) {
  if (measuredEarly.has(doc)) return;
  measuredEarly.set(doc, measureScroller(doc));
  setTimeout(() => measuredEarly.delete(doc));
}

/** Stops a document's scrolling without moving its content; answers the undo. */
export function freezeScroller(doc: Document): Cleanup {
  const { scroller, gutter, padding } = measuredEarly.get(doc) ?? measureScroller(doc);
  // One by one, as undoing a shorthand would lose an inline value of one axis.
  const restores = [
    setStyle(scroller, 'overflow-x', 'hidden'),
    setStyle(scroller, 'overflow-y', 'hidden'),
    setStyle(scroller, 'scroll-behavior', 'auto'),
  ];
  if (gutter > 0) {
    restores.push(
      CSS.supports('scrollbar-gutter', 'stable')
        ? setStyle(scroller, 'scrollbar-gutter', 'stable')
        : setStyle(scroller, 'padding-right', `${padding + gutter}px`),
      setStyle(doc.documentElement, '--scrollbar-width', `${gutter}px`),
    );
  }
  return () => {
    for (const restore of restores) restore();
  };
}

function isScrollable(el: Element) {
  const { overflowX, overflowY } = getComputedStyle(el);
  return (
    (scrolls(overflowX) && el.scrollWidth > el.clientWidth) ||
    (scrolls(overflowY) && el.scrollHeight > el.clientHeight)
  );
}

function inScrollable(target: Element) {
  const { body, documentElement } = target.ownerDocument;
  for (let at: Element | null = target; at; at = at.parentElement) {
    if (at === body || at === documentElement) return false;
    if (isScrollable(at)) return true;
  }
  return false;
}

/** Keeps a finger from scrolling the page behind a modal element. */
export function guardTouch(modal: HTMLElement): Cleanup {
  const doc = modal.ownerDocument;
  const view = doc.defaultView ?? window;
  writeStyle(doc, 'tessel-scroll-guard', SCROLL_GUARD);
  const marks = !modal.hasAttribute('data-scroll-guard');
  if (marks) modal.setAttribute('data-scroll-guard', '');

  let owner: 'browser' | 'element' | 'page' = 'browser';
  function ownerOf({ touches, target }: TouchEvent) {
    const zoomed = (view.visualViewport?.scale ?? 1) !== 1;
    if (touches.length > 1 || zoomed) return 'browser';
    const el = target instanceof Element ? target : undefined;
    const own = el && (inScrollable(el) || el.closest('input[type="range"]'));
    return own || doc.getSelection()?.type === 'Range' ? 'element' : 'page';
  }
  const stops = [
    on(
      doc,
      'touchstart',
      (event) => {
        owner = ownerOf(event);
      },
      { capture: true, passive: true },
    ),
    on(
      doc,
      'touchmove',
      (event) => {
        if (owner === 'page' && event.cancelable) event.preventDefault();
      },
      { passive: false },
    ),
  ];
  return () => {
    for (const stop of stops) stop();
    if (marks) modal.removeAttribute('data-scroll-guard');
  };
}

/** Locks a document's scrolling until every lock on it is undone. */
export function lockScroll(doc: Document = document, modal?: HTMLElement | null): Cleanup {
  const { holders, thaw } = modalRecord();
  const token = {};
  const held = holders.get(doc) ?? new Set();
  holders.set(doc, held);
  if (!held.size) thaw.set(doc, freezeScroller(doc));
  held.add(token);
  const stopGuard = modal && isIOS() ? guardTouch(modal) : undefined;
  return () => {
    if (!held.delete(token)) return;
    stopGuard?.();
    if (held.size) return;
    thaw.get(doc)?.();
    thaw.delete(doc);
  };
}

/** Makes everything inert but the kept elements and what announces news; answers the release. */
export function applyInert(keep: readonly HTMLElement[]): Cleanup {
  const { inert } = modalRecord();
  const doc = keep[0]?.ownerDocument ?? document;
  const usable = new Set([...keep, ...doc.querySelectorAll(LIVE_REGIONS), ...persistentLayers()]);
  const roots = [...usable].filter(
    (el) => ![...usable].some((other) => other !== el && composedContains(other, el)),
  );
  const kept = new Set<Element>();
  for (const root of roots) {
    for (let at: Element | null = root; at; at = composedParent(at)) kept.add(at);
  }

  const changed = new Set<HTMLElement>();
  for (const root of roots) {
    for (let at: Element | null = root; at && at !== doc.body; at = composedParent(at)) {
      for (const sibling of at.parentNode?.children ?? []) {
        if (kept.has(sibling) || changed.has(sibling as HTMLElement)) continue;
        if (!(sibling instanceof HTMLElement)) continue;
        const count = inert.get(sibling) ?? (sibling.inert ? undefined : 0);
        if (count === undefined) continue;
        if (!count) sibling.inert = true;
        inert.set(sibling, count + 1);
        changed.add(sibling);
      }
    }
  }

  let released = false;
  return () => {
    if (released) return;
    released = true;
    for (const el of changed) {
      const count = inert.get(el) ?? 0;
      if (count > 1) {
        inert.set(el, count - 1);
      } else if (count) {
        el.inert = false;
        inert.delete(el);
      }
    }
  };
}

/** Like `applyInert`, for a set of kept elements that can change. */
export function inertOutside(keep: readonly HTMLElement[]): Isolation {
  let list = [...keep];
  let release = applyInert(list);
  let released = false;

  /** The new isolation comes first, so that nothing becomes usable in between. */
  function swap(next: HTMLElement[]) {
    const previous = release;
    list = next;
    release = applyInert(list);
    previous();
  }

  function stop() {
    released = true;
    release();
  }

  return Object.assign(stop, {
    keep(el: HTMLElement): Cleanup {
      if (released) return () => {};
      swap([...list, el]);
      let dropped = false;
      return () => {
        if (released || dropped) return;
        dropped = true;
        // Others may keep the same element.
        swap(list.toSpliced(list.lastIndexOf(el), 1));
      };
    },
  });
}
