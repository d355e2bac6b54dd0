import type { Attributes } from './types';

/** Ids that begin so were made by the kit; any other is an author's. */
export const MADE_ID = 'tessel-';

/** Attributes in which the author's value wins over the kit's. */
export const authorOwned: ReadonlySet<string> = new Set([
  'aria-label',
  'aria-labelledby',
  'aria-description',
  'title',
  'autocomplete',
  'autocapitalize',
  'autocorrect',
  'spellcheck',
  'inputmode',
  'enterkeyhint',
]);

/** The attributes without those that the author gives and owns. */
export function yieldToAuthor(attrs: Attributes, given: (name: string) => boolean): Attributes {
  let result = attrs;
  for (const name in attrs) {
    if (attrs[name] === undefined || !authorOwned.has(name) || !given(name)) continue;
    if (result === attrs) result = { ...attrs };
    result[name] = undefined;
  }
  return result;
}

/** Whether a value names elements by ids of the kit only. */
export function madeLabel(value: unknown) {
  return typeof value === 'string' && value.split(/\s+/).every((id) => id.startsWith(MADE_ID));
}

/** An attribute that says something by merely being there. */
export function flag(on: unknown) {
  return on ? '' : undefined;
}

/** An attribute that is "true" or left out. */
export function truth(on: unknown) {
  return on ? 'true' : undefined;
}

export function openAttrs(open: boolean): Attributes {
  return { 'data-open': flag(open), 'data-closed': flag(!open) };
}

export function checkedAttrs(checked: boolean | 'indeterminate'): Attributes {
  return {
    'data-checked': flag(checked === true),
    'data-unchecked': flag(checked === false),
    'data-indeterminate': flag(checked === 'indeterminate'),
  };
}

/** A key as part of an element's id, where white space would end the id in a list of ids. */
export function idPart(value: string) {
  return value.replace(/[\s%]/g, encodeURIComponent);
}

/** Inline style text from properties; unset ones are left out. */
export function css(properties: Record<string, string | number | null | undefined>) {
  return Object.entries(properties)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${name}:${value}`)
    .join(';');
}
