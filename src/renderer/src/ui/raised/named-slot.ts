import type { ElementType } from 'react';
import type { Render } from 'tessel/bindings/create-parts';
import { renderElement } from 'tessel/bindings/render-element';
import type { Values } from 'tessel/core/foundation/kernel/types';

/** Renders a part of the kit under another `data-slot` than its own. */
export function namedSlot(tag: ElementType, slot: string, render?: Render): Render {
  return (props: Values, state: Values) =>
    renderElement(tag, { ...props, 'data-slot': slot }, render, state);
}
