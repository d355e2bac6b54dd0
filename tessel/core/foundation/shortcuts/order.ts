import { isBrowser } from '../platform/env';
import { activeLayers, findLayer, inPersistentLayer } from '../platform/layers';
import { inPopupElement } from '../popups/popup-elements';

/** An element, or how to find it, whose popup a shortcut belongs to. */
export type LayerElement = Element | null | undefined | (() => Element | null | undefined);

/** Inputs that take no text. */
const PRESSED_INPUTS = new Set([
  'button',
  'checkbox',
  'radio',
  'submit',
  'reset',
  'range',
  'color',
  'file',
  'image',
]);

/**
 * The rank of a shortcut among others with the same keys: 0 for the page's, higher the later its
 * popup opened; null while it must not run.
 */
export function shortcutOrder(layer?: LayerElement): number | null {
  if (layer === undefined) return 0;
  const el = typeof layer === 'function' ? layer() : layer;
  if (!el?.isConnected) return null;
  if (inPersistentLayer(el)) return Number.POSITIVE_INFINITY;
  const holder = findLayer(el);
  if (holder) return holder.order ?? 0;
  return inPopupElement(el) ? null : 0;
}

/** The rank beneath which an open popup keeps shortcuts from running. */
export function blockingOrder(): number | undefined {
  const blocking = isBrowser ? activeLayers().findLast((layer) => layer.blocking) : undefined;
  return blocking && (blocking.order ?? 0);
}

export function isShortcutAllowed(order: number | null, blocking?: number): order is number {
  return order !== null && (blocking === undefined || order >= blocking);
}

/** Whether Escape is to close a popup that is above a shortcut. */
export function escapesLayerAbove(order: number) {
  const top = activeLayers().findLast(({ el }) => !el || el.ownerDocument === document);
  return !!top?.onEscape && (top.order ?? 0) > order;
}

export function isTypingIn(target: EventTarget | null | undefined) {
  const el = target as Partial<HTMLInputElement> | null | undefined;
  if (el?.isContentEditable || el?.tagName === 'TEXTAREA' || el?.tagName === 'SELECT') return true;
  return el?.tagName === 'INPUT' && !PRESSED_INPUTS.has(el.type ?? '');
}
