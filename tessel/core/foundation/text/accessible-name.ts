/** The first match gives the role of an element that declares none. */
const implicitRoles: readonly (readonly [selector: string, role: string])[] = [
  ['button', 'button'],
  ['a[href]', 'link'],
  ['input[type=checkbox][switch]', 'switch'],
  ['input[type=checkbox]', 'checkbox'],
  ['input[type=radio]', 'radio'],
  ['input[type=range]', 'slider'],
  ['dialog', 'dialog'],
  ['h1, h2, h3, h4, h5, h6', 'heading'],
];

const namedByContent = new Set([
  'button',
  'cell',
  'checkbox',
  'columnheader',
  'gridcell',
  'heading',
  'link',
  'menuitem',
  'menuitemcheckbox',
  'menuitemradio',
  'option',
  'radio',
  'row',
  'rowheader',
  'switch',
  'tab',
  'treeitem',
]);

function styleOf(el: Element): CSSStyleDeclaration | undefined {
  return el.ownerDocument.defaultView?.getComputedStyle(el);
}

export function roleOf(el: Element): string {
  const declared = el.getAttribute('role')?.trim().split(/\s+/)[0];
  return declared || (implicitRoles.find(([selector]) => el.matches(selector))?.[1] ?? '');
}

export function isHidden(el: Element): boolean {
  if (el.hasAttribute('hidden') || el.getAttribute('aria-hidden') === 'true') return true;
  const style = styleOf(el);
  return style?.display === 'none' || style?.visibility === 'hidden';
}

function labelledByOf(el: Element): string {
  const ids = el.getAttribute('aria-labelledby')?.split(/\s+/).filter(Boolean) ?? [];
  const root = el.getRootNode() as Partial<Document>;
  return ids
    .map((id) => root.getElementById?.(id))
    .filter((label) => label != null)
    .map((label) => label.getAttribute('aria-label') ?? contentOf(label, true))
    .join(' ');
}

function labelsTextOf(el: Element): string {
  const labels = (el as Partial<HTMLInputElement>).labels ?? [];
  return [...labels].map((label) => contentOf(label)).join(' ');
}

function embeddedName(el: Element): string {
  if (el.localName === 'img') return el.getAttribute('alt') ?? '';
  if (el.localName !== 'svg') return '';
  return [...el.children].find((child) => child.localName === 'title')?.textContent ?? '';
}

/** Whether a child's text is a word of its own, as blocks are and inline text isn't. */
function isSetApart(el: Element, text: string): boolean {
  const display = styleOf(el)?.display;
  if (!display || display === 'inline') return false;
  return !display.startsWith('inline') || text.trim() !== '';
}

/** What a descendant adds to the name of the element around it. */
export function nameWithin(el: Element, labelling: boolean, hidden: boolean): string {
  if (el.matches('input, select, textarea')) return '';
  const own =
    (labelling ? '' : labelledByOf(el)) ||
    el.getAttribute('aria-label')?.trim() ||
    embeddedName(el);
  if (own) return ` ${own} `;
  if (el.localName === 'svg') return '';
  const content = contentOf(el, labelling, hidden);
  if (content) return content;
  const title = el.getAttribute('title');
  return title ? ` ${title} ` : '';
}

/**
 * The text of an element's content. While `labelling`, references to other labels aren't followed;
 * `hidden` reads hidden parts too, as an element that is itself hidden may still name another.
 */
export function contentOf(el: Element, labelling = false, hidden = isHidden(el)): string {
  let text = '';
  for (const node of el.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) text += node.nodeValue;
    if (!(node instanceof Element) || (!hidden && isHidden(node))) continue;
    const part = nameWithin(node, labelling, hidden);
    text += isSetApart(node, part) ? ` ${part} ` : part;
  }
  return text;
}

const nameSources: readonly ((el: Element) => string | null)[] = [
  labelledByOf,
  (el) => el.getAttribute('aria-label'),
  labelsTextOf,
  embeddedName,
  (el) => (namedByContent.has(roleOf(el)) ? contentOf(el) : ''),
  (el) => el.getAttribute('title'),
];

/** The text by which a screen reader announces an element. */
export function accessibleName(el: Element): string {
  for (const source of nameSources) {
    const name = (source(el) ?? '').replace(/\s+/g, ' ').trim();
    if (name) return name;
  }
  return '';
}
