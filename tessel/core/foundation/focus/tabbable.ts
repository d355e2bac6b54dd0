import { isAfter } from '../kernel/order';

const CANDIDATES = [
  'a[href]',
  'area[href]',
  'button',
  "input:not([type='hidden'])",
  'select',
  'textarea',
  'iframe',
  'summary',
  'audio[controls]',
  'video[controls]',
  "[contenteditable]:not([contenteditable='false'])",
  '[tabindex]',
].join(',');

const FOCUSABLES =
  'a[href],button,input:not([type="hidden"]),select,textarea,iframe,summary,' +
  '[contenteditable]:not([contenteditable="false"]),[tabindex]';

/** Browsers call these unreachable, and yet Tab stops at them. */
const UNDERRATED =
  "audio[controls],video[controls],[contenteditable]:not([contenteditable='false'])";

/** Tab stops at what scrolls and holds no other stop, so that the arrow keys can scroll it. */
function isScrollStop(el: Element): boolean {
  if (el.scrollHeight <= el.clientHeight && el.scrollWidth <= el.clientWidth) return false;
  const { overflowX, overflowY } = getComputedStyle(el);
  if (!/auto|scroll/.test(overflowX + overflowY)) return false;
  return ![...el.querySelectorAll('*')].some(isStop);
}

function tabIndexAllows(el: HTMLElement) {
  if (el.tabIndex >= 0 || el.hasAttribute('tabindex')) return el.tabIndex >= 0;
  return el.matches(UNDERRATED) || isScrollStop(el);
}

function isHtml(node: unknown): node is HTMLElement {
  const view = (node as Node | null)?.ownerDocument?.defaultView ?? globalThis;
  return node instanceof (view as typeof globalThis).HTMLElement;
}

function isVisible(el: HTMLElement) {
  if (typeof el.checkVisibility === 'function') {
    return el.checkVisibility({ visibilityProperty: true });
  }
  return el.getClientRects().length > 0 && getComputedStyle(el).visibility !== 'hidden';
}

/** The radio inputs that an input shares its choice with, itself included. */
export function radioGroup(el: Element): HTMLInputElement[] {
  if (el.localName !== 'input') return [];
  const { type, name, form } = el as HTMLInputElement;
  if (type !== 'radio' || !name) return [];
  const root = el.getRootNode() as Document | ShadowRoot;
  const pool = form
    ? [...form.elements]
    : [...(root.querySelectorAll?.(`input[name="${CSS.escape(name)}"]`) ?? [])];
  return (pool as HTMLInputElement[]).filter(
    (input) =>
      input.localName === 'input' &&
      input.type === 'radio' &&
      input.name === name &&
      input.form === form,
  );
}

/** Whether the Tab key can reach an element. */
export function isTabbable(el: Element): el is HTMLElement {
  if (!isHtml(el) || !tabIndexAllows(el)) return false;
  if (el.matches(':disabled') || el.closest('[inert]')) return false;
  if (el.localName === 'input' && !(el as HTMLInputElement).checked) {
    // Tab goes to a group's checked radio and to no other.
    if (radioGroup(el).some((radio) => radio.checked && isTabbable(radio))) return false;
  }
  return isVisible(el);
}

/** Like `isTabbable`, of any element: a link that leads nowhere says that it takes focus. */
function isStop(el: Element): el is HTMLElement {
  return (el.matches(CANDIDATES) || (el as HTMLElement).tabIndex < 0) && isTabbable(el);
}

/** Tabbable descendants in document order, without those in shadow roots. */
export function tabbables(root: ParentNode): HTMLElement[] {
  return [...root.querySelectorAll('*')].filter(isStop);
}

interface Unit {
  tabIndex: number;
  stops: HTMLElement[];
}

/** Positive tab indexes come first, ascending; sorting keeps tree order among equals. */
function ordered(units: readonly Unit[]) {
  const positive = units.filter((unit) => unit.tabIndex > 0);
  const rest = units.filter((unit) => unit.tabIndex <= 0);
  return [...positive.sort((a, b) => a.tabIndex - b.tabIndex), ...rest];
}

function stopsOf(units: readonly Unit[]) {
  return units.flatMap((unit) => unit.stops);
}

function collect(elements: Iterable<Element>, scope: Unit[]) {
  for (const el of elements) {
    const tabIndex = el.hasAttribute('tabindex') ? (el as HTMLElement).tabIndex : 0;
    const shadow = el.shadowRoot;
    if (el.hasAttribute('inert') || (shadow && tabIndex < 0)) continue;
    const stops = !shadow?.delegatesFocus && isStop(el) ? [el] : [];
    const assigned = el.localName === 'slot' ? (el as HTMLSlotElement).assignedElements() : [];
    if (shadow || assigned.length > 0) {
      const inner: Unit[] = [];
      collect(shadow ? shadow.children : assigned, inner);
      scope.push({ tabIndex, stops: [...stops, ...stopsOf(ordered(inner))] });
    } else {
      scope.push({ tabIndex, stops });
      collect(el.children, scope);
    }
  }
}

/**
 * The tab stops below an element, through open shadow roots and slots. The element's own scope
 * stays in tree order: its positive tab indexes compete with those of the whole page.
 */
export function composedTabbables(root: Element): HTMLElement[] {
  const scope: Unit[] = [];
  collect(root.children, scope);
  return stopsOf(scope);
}

function isSlotted(el: Element, root: Node) {
  for (let at: Element | null = el; at && at !== root; at = at.parentElement) {
    if (at.assignedSlot) return true;
  }
  return false;
}

/** The stops that Tab visits before all others, in the order in which it does. */
export function positiveTabStops(stops: readonly HTMLElement[], root: Node) {
  return stops
    .filter((el) => el.tabIndex > 0 && !isSlotted(el, root))
    .sort((a, b) => a.tabIndex - b.tabIndex);
}

/** The next tabbable of the page after a node, which may be inside it, but not inside `skip`. */
export function nextTabbable(node: Node, skip?: Node | null) {
  const body = node.ownerDocument?.body;
  if (!body) return undefined;
  for (const el of body.querySelectorAll('*')) {
    if (el.contains(node) || skip?.contains(el) || !isAfter(node, el)) continue;
    if (isStop(el)) return el;
  }
  return undefined;
}

function takesFocus(el: Element, root: Node) {
  if (!tabIndexAllows(el as HTMLElement) || el.matches(':disabled')) return false;
  const inert = el.closest('[inert]');
  return !inert || inert === root || !root.contains(inert);
}

/** Whether there is anything inside an element that can have focus. */
export function holdsFocusable(el: ParentNode, root: Node = el) {
  for (const candidate of el.querySelectorAll(FOCUSABLES)) {
    if (takesFocus(candidate, root)) return true;
  }
  return false;
}

/** The elements whose `tabindex` is the kit's; any other is the author's. */
const ownTabStops = new WeakSet<Element>();

/** Lets Tab reach a container, but only while nothing inside it can have focus. */
export function bindTabStop(
  el: HTMLElement,
  wanted: () => boolean,
  { skipWhenHolding = false }: { skipWhenHolding?: boolean } = {},
) {
  let holds = holdsFocusable(el);

  function check() {
    const current = el.getAttribute('tabindex');
    if (current !== null && !ownTabStops.has(el)) return;
    const value = wanted() && !holds ? '0' : skipWhenHolding ? '-1' : null;
    if (value === current) return;
    if (value === null) {
      el.removeAttribute('tabindex');
      ownTabStops.delete(el);
    } else {
      el.setAttribute('tabindex', value);
      ownTabStops.add(el);
    }
  }

  function isFocusable(node: Node) {
    if (node.nodeType !== Node.ELEMENT_NODE) return false;
    const added = node as Element;
    return (added.matches(FOCUSABLES) && takesFocus(added, el)) || holdsFocusable(added, el);
  }

  function follow(records: MutationRecord[]) {
    for (const record of records) {
      if (record.type === 'attributes' && record.target === el) continue;
      if (record.type === 'attributes' || (holds && record.removedNodes.length > 0)) {
        holds = holdsFocusable(el);
        break;
      }
      holds ||= [...record.addedNodes].some(isFocusable);
    }
    check();
  }

  check();
  if (typeof MutationObserver === 'undefined') return { check, stop() {} };
  const observer = new MutationObserver(follow);
  observer.observe(el, {
    subtree: true,
    childList: true,
    attributeFilter: ['tabindex', 'disabled', 'href', 'contenteditable', 'inert'],
  });
  return { check, stop: () => observer.disconnect() };
}
