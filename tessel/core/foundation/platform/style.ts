import type { Cleanup } from '../kernel/types';
import { isBrowser } from './env';

interface AdoptedStyle {
  sheet: CSSStyleSheet;
  css: string;
}

type AdoptedStyles = WeakMap<Document, Map<string, AdoptedStyle>>;

const STYLES = Symbol.for('tessel.styles@1');

/** The adopted sheets, shared by every load of this code in the page. */
function adoptedStyles() {
  const page = globalThis as { [STYLES]?: AdoptedStyles };
  page[STYLES] ??= new WeakMap();
  return page[STYLES];
}

/** Sets one inline property; the restore leaves the value alone when someone changed it since. */
export function setStyle(el: HTMLElement, name: string, value: string): Cleanup {
  const { style } = el;
  const before = style.getPropertyValue(name);
  const priority = style.getPropertyPriority(name);
  style.setProperty(name, value);
  const ours = style.getPropertyValue(name);
  return () => {
    if (style.getPropertyValue(name) !== ours) return;
    if (before) style.setProperty(name, before, priority);
    else style.removeProperty(name);
  };
}

const registered = new Set<string>();

/** Keeps custom properties from being inherited, which spares the page restyling whole subtrees. */
export function registerUninherited(names: readonly string[]) {
  if (!isBrowser || typeof CSS === 'undefined' || !('registerProperty' in CSS)) return;
  for (const name of names) {
    if (registered.has(name)) continue;
    registered.add(name);
    try {
      CSS.registerProperty({ name, syntax: '*', inherits: false });
    } catch {
      // Another load of this code has registered it.
    }
  }
}

const nonces = new WeakMap<Document, { nonce: string | undefined }>();

function findNonce(doc: Document) {
  for (let at: Document | null | undefined = doc; at; at = enclosingDocument(at)) {
    const meta = at.head?.querySelector<HTMLMetaElement>('meta[property="csp-nonce"]');
    if (meta) return meta.nonce || meta.getAttribute('nonce') || '';
  }
  return undefined;
}

function enclosingDocument(doc: Document) {
  try {
    return doc.defaultView?.frameElement?.ownerDocument;
  } catch {
    return undefined;
  }
}

/** The page's nonce for styles: empty when declared without a value, none when not declared. */
export function pageNonce(doc: Document) {
  let known = nonces.get(doc);
  if (!known) {
    known = { nonce: findNonce(doc) };
    nonces.set(doc, known);
  }
  return known.nonce;
}

const written = new WeakMap<Element, string>();

function appendStyle(doc: Document, id: string, css: string) {
  const existing = doc.getElementById(id);
  if (existing) {
    if (written.get(existing) === css) return;
    if (existing.textContent !== css) existing.textContent = css;
    written.set(existing, css);
    return;
  }
  const style = doc.createElement('style');
  style.id = id;
  const nonce = pageNonce(doc);
  if (nonce) style.nonce = nonce;
  style.textContent = css;
  written.set(style, css);
  // The page's own styles must come later, so that they win.
  const last = [...doc.head.children].findLast(
    (child) => child.localName === 'style' && child.id.startsWith('tessel-'),
  );
  if (last) last.after(style);
  else doc.head.prepend(style);
}

export function adoptStyle(
  doc: Document,
  view: Window & typeof globalThis,
  id: string,
  css: string,
) {
  const styles = adoptedStyles();
  let ofDocument = styles.get(doc);
  if (!ofDocument) {
    ofDocument = new Map();
    styles.set(doc, ofDocument);
  }
  let entry = ofDocument.get(id);
  if (!entry) {
    entry = { sheet: new view.CSSStyleSheet(), css: '' };
    ofDocument.set(id, entry);
  }
  if (entry.css !== css) {
    entry.sheet.replaceSync(css);
    entry.css = css;
  }
  if (!doc.adoptedStyleSheets.includes(entry.sheet)) {
    doc.adoptedStyleSheets = [...doc.adoptedStyleSheets, entry.sheet];
  }
}

/** Puts CSS of the kit into a document, once per id, in the way that its security policy allows. */
export function writeStyle(doc: Document, id: string, css: string) {
  if (!doc.head) return;
  const view = doc.defaultView;
  if (view && pageNonce(doc) === '' && 'adoptedStyleSheets' in doc) adoptStyle(doc, view, id, css);
  else appendStyle(doc, id, css);
}

const HIDDEN_RULE =
  '@layer tessel { :where([data-slot][hidden]:not([hidden="until-found"])) ' +
  '{ display: none !important } }';

/** Keeps hidden parts hidden, whatever display the page's styles give them. */
export function enforceHidden(doc: Document) {
  writeStyle(doc, 'tessel-hidden', HIDDEN_RULE);
}

let painted = false;

function hasPainted() {
  painted ||= performance.getEntriesByType('paint').length > 0;
  return painted;
}

let idle: (() => void)[] | undefined;

function runIdle() {
  const jobs = idle ?? [];
  idle = undefined;
  for (const job of jobs) job();
}

/** Runs work at once before the first paint, else when the page is idle. */
export function ahead(work: () => void) {
  if (!isBrowser) return;
  if (!hasPainted()) {
    work();
    return;
  }
  if (idle) {
    idle.push(work);
    return;
  }
  idle = [work];
  if ('requestIdleCallback' in window) requestIdleCallback(runIdle);
  else setTimeout(runIdle, 0);
}

export function afterPaint(work: () => void): Cleanup {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(work, 0);
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
  };
}
