/*
 * Works out what a popup stands next to and how, and bundles this with the positioning functions
 * in one object that can be handed over as a whole.
 */
import type { Values } from '../kernel/types';
import {
  type PositionAnchor,
  type PositionOptions,
  position,
  preparePosition,
} from '../platform/position';

/** What a content's `anchor` setting names: itself, or the first match of a selector. */
export function contentAnchor(
  el: HTMLElement,
  setting: string | PositionAnchor | (() => PositionAnchor),
  fallback: () => PositionAnchor,
): PositionAnchor {
  if (typeof setting === 'function') return setting() ?? fallback();
  if (typeof setting !== 'string') return setting ?? fallback();
  const root = el.getRootNode();
  // Inside a shadow root, a match there comes before one in the document.
  const near = root instanceof ShadowRoot ? root.querySelector(setting) : null;
  // A selector without a match gives undefined, not the fallback.
  return near ?? el.ownerDocument.querySelector(setting) ?? undefined;
}

export function placementOptions(
  props: Values,
  defaults: Pick<PositionOptions, 'side' | 'align' | 'sideOffset' | 'alignOffset'>,
  arrow: PositionOptions['arrow'],
): PositionOptions {
  // `??` keeps an offset of 0: with `sideOffset` 0 the popup touches its anchor, and only a
  // missing one becomes 4.
  return {
    side: props.side ?? defaults.side ?? 'bottom',
    align: props.align ?? defaults.align,
    sideOffset: props.sideOffset ?? defaults.sideOffset ?? 4,
    alignOffset: props.alignOffset ?? defaults.alignOffset ?? 0,
    collisionPadding: props.collisionPadding,
    arrowPadding: props.arrowPadding,
    arrow,
  };
}

/** Lets a popup stand next to its trigger. */
export const placement = {
  position,
  prepare: preparePosition,
  anchor: contentAnchor,
  options: placementOptions,
};

export type Placement = typeof placement;
