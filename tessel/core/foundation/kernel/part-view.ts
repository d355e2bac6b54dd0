import type { Owner, Part, PartContext, PartView, SlotDefinition, Values } from './types';

export function ownerOf(part: Part): Owner {
  return part.owner;
}

export function definitionOf(part: Part): SlotDefinition {
  return part.owner.slots[part.slot] ?? {};
}

/** What a part's attributes and states are computed from. */
export function view(part: Part, props: Values): PartView {
  return { id: part.id, key: part.key, props, api: part.api };
}

/** What a part's handlers get. */
export function context(part: Part, props: Values = part.props): PartContext {
  return {
    el: part.el as HTMLElement,
    id: part.id,
    key: part.key,
    props,
    store: part.store,
    api: part.api,
  };
}
