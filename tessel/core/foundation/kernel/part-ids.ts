import { afterBind } from './after-bind';
import { definitionOf, view } from './part-view';
import { renders, touch } from './store';
import type { Attributes, Cleanup, Owner, Part, Store } from './types';

/** Attributes that name other elements by their ids. */
const references = [
  'aria-activedescendant',
  'aria-controls',
  'aria-describedby',
  'aria-details',
  'aria-errormessage',
  'aria-flowto',
  'aria-labelledby',
  'aria-owns',
  'for',
  'headers',
];

/** The id that the kit gives a part when the author gives none. */
function madeId(part: Part) {
  const { attrs } = definitionOf(part);
  const { id: _given, ...props } = part.props;
  return attrs?.(part.store.get(), view(part, props)).id;
}

/** Takes note of a part's id; answers whether references to the part change with it. */
export function rename(part: Part, id: string | undefined) {
  const made = madeId(part);
  const own = id && id !== made ? id : undefined;
  if (own === part.own) return false;
  const { owner } = part;
  part.own = own;
  owner.named ??= new Set();
  if (own) owner.named.add(part);
  else owner.named.delete(part);
  owner.aliases = undefined;
  return made !== undefined;
}

/** Learns the author's id while rendering, before the part has its element. */
export function takeOwnId(part: Part, id: unknown) {
  if (part.el || typeof id !== 'string' || !definitionOf(part).attrs) return;
  if (rename(part, id)) part.owner.tookId = true;
}

function elementId(el: HTMLElement | undefined) {
  // The id property of a form may be a field named "id".
  const id = el?.localName === 'form' ? el.getAttribute('id') : el?.id;
  return id || undefined;
}

/** Reads the ids of the elements that wait for it, and renews all references when one changed. */
function readIds(owner: Owner, store: Store) {
  let changed = owner.tookId ?? false;
  const parts = owner.unread ?? [];
  owner.tookId = false;
  owner.unread = undefined;
  for (const part of parts) if (rename(part, elementId(part.el))) changed = true;
  if (changed) touch(store);
}

export function readIdLater(part: Part) {
  const { owner, store } = part;
  if (!owner.unread) {
    owner.unread = new Set();
    afterBind(() => readIds(owner, store));
  }
  owner.unread.add(part);
}

const followed = new WeakMap<Node, Set<Part>>();
let observer: MutationObserver | undefined;

function observeId(el: HTMLElement) {
  // One observer for all elements: it holds none of them, and making one for each is slow.
  observer ??= new MutationObserver((records) => {
    for (const { target } of records) followed.get(target)?.forEach(readIdLater);
  });
  observer.observe(el, { attributeFilter: ['id'] });
}

/** Notices the id that a part's element has and every other that it gets. */
export function followId(part: Part, el: HTMLElement): Cleanup {
  if (part.own || el.hasAttribute('id')) readIdLater(part);
  let parts = followed.get(el);
  if (!parts) {
    parts = new Set();
    followed.set(el, parts);
    observeId(el);
  }
  parts.add(part);
  return () => {
    parts.delete(part);
  };
}

/** Made id to author's id, for the parts that have one. */
function aliasesOf(owner: Owner, store: Store) {
  const count = renders(store);
  if (owner.aliases?.renders === count) return owner.aliases.ids;
  const ids = new Map<string, string>();
  for (const part of owner.named ?? []) {
    const made = madeId(part);
    if (made && part.own && made !== part.own) ids.set(made, part.own);
  }
  owner.aliases = { renders: count, ids };
  return ids;
}

/** Lets references to parts of the same instance name them by the ids that they have. */
export function aliased(part: Part, attrs: Attributes): Attributes {
  if (!part.owner.named?.size) return attrs;
  const names = references.filter((name) => attrs[name]);
  if (names.length === 0) return attrs;
  const ids = aliasesOf(part.owner, part.store);
  if (ids.size === 0) return attrs;
  const result = { ...attrs };
  for (const name of names) {
    const named = attrs[name]!.split(' ');
    result[name] = named.map((id) => ids.get(id) ?? id).join(' ');
  }
  return result;
}
