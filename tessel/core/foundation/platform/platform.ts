import { isBrowser } from './env';

export function supportsTopLayer() {
  return isBrowser && 'showPopover' in HTMLElement.prototype;
}

/** Where a popup is moved to; nowhere when the top layer can show it in place. */
export function portalTarget(container?: Element | null) {
  if (container) return container;
  return isBrowser && !supportsTopLayer() ? document.body : undefined;
}

/** The focused element, also when it lies in open shadow roots. */
export function activeElement(doc: Document | undefined = isBrowser ? document : undefined) {
  let active = doc?.activeElement ?? null;
  while (active?.shadowRoot?.activeElement) active = active.shadowRoot.activeElement;
  return active;
}

/** Asked by shape: nodes of other frames have other constructors. */
function isNode(value: EventTarget | null | undefined): value is Node {
  return !!value && 'nodeType' in value;
}

function hopFrom(node: Node) {
  for (let at: Node | null = node; at; at = at.parentNode) {
    const slot = (at as Element).assignedSlot;
    if (slot) return slot;
    if (at.nodeType === Node.DOCUMENT_FRAGMENT_NODE) return (at as ShadowRoot).host ?? null;
  }
  return null;
}

/** The node, and each slot or host through which its composed path leaves the parent chain. */
export function composedHops(node: Node | null | undefined) {
  const hops: Node[] = [];
  for (let at = node ?? null; at; at = hopFrom(at)) hops.push(at);
  return hops;
}

/** The element around, from a shadow root on to its host. */
export function composedParent(el: Element): Element | null {
  const parent = el.parentNode;
  return parent instanceof ShadowRoot ? parent.host : el.parentElement;
}

export function composedContains(
  container: Node | null | undefined,
  node: EventTarget | null | undefined,
) {
  if (!container || !isNode(node)) return false;
  // Nearly every question is answered without a walk.
  return container.contains(node) || composedHops(node).some((hop) => container.contains(hop));
}

/** The closest match on the way up, across shadow roots. */
export function composedClosest<Found extends Element = HTMLElement>(
  node: EventTarget | null | undefined,
  selector: string,
): Found | null {
  if (!isNode(node)) return null;
  for (const hop of composedHops(node)) {
    const from = 'closest' in hop ? (hop as Element) : hop.parentElement;
    const found = from?.closest<Found>(selector);
    if (found) return found;
  }
  return null;
}

let apple: boolean | undefined;

export function isApple() {
  if (!isBrowser) return false;
  apple ??= /Mac|iPhone|iPad|iPod/.test(navigator.platform || navigator.userAgent);
  return apple;
}

/** What stores assume until they are bound in a page. */
export const initialApple = false;

export const keyNames: Record<string, string> = {
  alt: 'Alt',
  option: 'Alt',
  opt: 'Alt',
  shift: 'Shift',
  ctrl: 'Control',
  control: 'Control',
  cmd: 'Meta',
  command: 'Meta',
  meta: 'Meta',
  backspace: 'Backspace',
  delete: 'Delete',
  del: 'Delete',
  enter: 'Enter',
  return: 'Enter',
  escape: 'Escape',
  esc: 'Escape',
  tab: 'Tab',
  space: 'Space',
  up: 'ArrowUp',
  arrowup: 'ArrowUp',
  down: 'ArrowDown',
  arrowdown: 'ArrowDown',
  left: 'ArrowLeft',
  arrowleft: 'ArrowLeft',
  right: 'ArrowRight',
  arrowright: 'ArrowRight',
  home: 'Home',
  end: 'End',
  pageup: 'PageUp',
  pagedown: 'PageDown',
};

const appleGlyphs: Record<string, string> = {
  Meta: '\u2318',
  Control: '\u2303',
  Alt: '\u2325',
  Shift: '\u21e7',
  Backspace: '\u232b',
  Delete: '\u2326',
  Enter: '\u21a9',
  Escape: '\u238b',
  Tab: '\u21e5',
  Space: '\u2423',
  ArrowUp: '\u2191',
  ArrowDown: '\u2193',
  ArrowLeft: '\u2190',
  ArrowRight: '\u2192',
  PageUp: '\u21de',
  PageDown: '\u21df',
  Home: '\u2196',
  End: '\u2198',
};

const shortNames: Record<string, string> = {
  Control: 'Ctrl',
  Delete: 'Del',
  Escape: 'Esc',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
};

function canonicalKey(written: string, onApple: boolean) {
  const lower = written.toLowerCase();
  if (lower === 'mod') return onApple ? 'Meta' : 'Control';
  if (Object.hasOwn(keyNames, lower)) return keyNames[lower]!;
  return written.charAt(0).toUpperCase() + written.slice(1);
}

/** The `aria-keyshortcuts` form of a shortcut such as "mod+shift+p". */
export function ariaKeyshortcuts(shortcut: string, onApple = isApple()) {
  return shortcut
    .split('+')
    .map((key) => canonicalKey(key, onApple))
    .join('+');
}

/** A shortcut as people read it, isolated so that it keeps its order in right-to-left text. */
export function formatShortcut(shortcut: string, onApple = isApple()) {
  if (!shortcut) return '';
  const names = onApple ? appleGlyphs : shortNames;
  const keys = ariaKeyshortcuts(shortcut, onApple)
    .split('+')
    .map((key) => names[key] ?? key);
  return `\u2066${keys.join(onApple ? '' : '+')}\u2069`;
}

/** Whether a key event's key is a canonical key, on any keyboard layout. */
export function matchesKey(event: KeyboardEvent, key: string) {
  const typed = event.key.length === 1 ? event.key.toLowerCase() : event.key;
  if (key === 'Space') return typed === ' ';
  const lower = key.toLowerCase();
  if (!/^[A-Z0-9]$/.test(key)) return typed.toLowerCase() === lower;
  if (typed === lower) return true;
  if (/^[a-z0-9]$/.test(typed)) return false;
  // Another alphabet, or a character made with a modifier: the physical key decides.
  return event.code === (/\d/.test(key) ? `Digit${key}` : `Key${key}`);
}

const parsed = { apple: new Map<string, string[]>(), other: new Map<string, string[]>() };

function keysOf(shortcut: string, onApple: boolean) {
  const known = onApple ? parsed.apple : parsed.other;
  let keys = known.get(shortcut);
  if (!keys) {
    keys = ariaKeyshortcuts(shortcut, onApple).split('+');
    known.set(shortcut, keys);
  }
  return keys;
}

/** Whether a key event is exactly the shortcut, without further modifiers. */
export function matchesShortcut(event: KeyboardEvent, shortcut: string, onApple = isApple()) {
  if (typeof event.key !== 'string') return false;
  const keys = keysOf(shortcut, onApple);
  return (
    matchesKey(event, keys.at(-1)!) &&
    event.metaKey === keys.includes('Meta') &&
    event.ctrlKey === keys.includes('Control') &&
    event.altKey === keys.includes('Alt') &&
    event.shiftKey === keys.includes('Shift')
  );
}

export function hasCommandModifier(shortcut: string) {
  return keysOf(shortcut, true).some((key) => key === 'Meta' || key === 'Control' || key === 'Alt');
}
