import { isComposing, on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';
import { composedContains, composedHops } from './platform';
import { pressedScrollbar } from './scrollbar';

/** One open popup. Several loads of this code may share a page, so the names are a contract. */
export interface Layer {
  /** The layer that this one was opened from; what lies in here counts as inside of it too. */
  parent?: Layer | null | undefined;
  /** No trigger in the parent opened it, so it may stay when that closes. */
  loose?: boolean | undefined;
  active(): boolean;
  /** Closed, but still to be seen. */
  exiting?(): boolean;
  /** Unless false, a press outside that closes the layer does nothing else. */
  modal?: boolean | undefined;
  /** Keeps page shortcuts that were registered beneath it quiet. */
  blocking?: boolean | undefined;
  outsidePress?: 'pointerdown' | 'click' | undefined;
  /** A press outside that closes this layer closes none beneath it. */
  shield?: boolean | undefined;
  /** Nobody presses outside just to be rid of it, so such a press counts for what lies beneath. */
  hint?: boolean | undefined;
  component?: string | undefined;
  id?: string | undefined;
  el?: HTMLElement | null | undefined;
  contains(node: Node, event?: Event): boolean;
  overBackdrop?(x: number, y: number): boolean;
  /** The first element of the layer's return path that a test accepts. */
  returnTarget?(accepts?: (el: HTMLElement) => boolean, strict?: boolean): HTMLElement | undefined;
  onOutsidePress?(event: Event): void;
  onEscape?(event: KeyboardEvent): void;
  /** Hears every Tab that nobody has handled. */
  onTab?(event: KeyboardEvent): void;
  onBlur?(event: Event): void;
  /** Given when pushed; grows from layer to layer. */
  order?: number;
  /** While the layer holds the page inert: exempts one more element, until undone. */
  keep?: ((el: HTMLElement) => Cleanup) | undefined;
}

interface Layers {
  stack: Layer[];
  listening: Map<Document, { layers: number; stop: Cleanup }>;
  pushed?: number;
  persistent?: Set<Element>;
  escapeAt?: number;
  closed?: HTMLElement | null | undefined;
}

interface Press {
  target: Node;
  x: number;
  y: number;
}

const LAYERS = Symbol.for('tessel.layers@2');

/** A finger that moves further than this scrolls or drags, in px. */
const TOUCH_SLOP = 10;

function layers(): Layers {
  const page = globalThis as { [LAYERS]?: Layers };
  page[LAYERS] ??= { stack: [], listening: new Map() };
  return page[LAYERS];
}

function persistent(): Set<Element> {
  const shared = layers();
  shared.persistent ??= new Set();
  return shared.persistent;
}

/** Elements that lie outside of no layer, and stay usable beneath any. */
export function persistentLayers(): Element[] {
  return [...persistent()].filter((el) => el.isConnected);
}

export function inPersistentLayer(node: Node): boolean {
  return [...persistent()].some((el) => composedContains(el, node));
}

/** Bottom first. */
export function activeLayers(): Layer[] {
  return layers().stack.filter((layer) => layer.active());
}

function holds(layer: Layer, hops: readonly Node[], event?: Event): boolean {
  return hops.some((hop) => layer.contains(hop, event));
}

function treeHolds(layer: Layer, hops: readonly Node[], event?: Event): boolean {
  if (holds(layer, hops, event)) return true;
  return activeLayers().some((child) => child.parent === layer && treeHolds(child, hops, event));
}

export function findLayer(node: Node | null | undefined): Layer | undefined {
  const hops = composedHops(node);
  return activeLayers().findLast((layer) => holds(layer, hops));
}

/** Whether a node lies in a layer or in one that was opened from it. */
export function layerContains(layer: Layer, node: Node | null | undefined): boolean {
  return treeHolds(layer, composedHops(node));
}

/** With what `layerCount` answered earlier: whether a layer opened since is still open. */
export function openedSince(order: number): boolean {
  return activeLayers().some((layer) => (layer.order ?? 0) > order);
}

export function layerCount(): number {
  return layers().pushed ?? 0;
}

export function lastEscape(): number {
  return layers().escapeAt ?? Number.NEGATIVE_INFINITY;
}

/** Remembers where a closing layer returns focus to, for popups that open in the same task. */
export function markClosed(target: HTMLElement | null | undefined) {
  const shared = layers();
  shared.closed = target;
  setTimeout(() => {
    if (shared.closed === target) shared.closed = undefined;
  });
}

export function lastClosed(): HTMLElement | undefined {
  return layers().closed ?? undefined;
}

/** The layers that a press closes, topmost first, and whether it is used up by that. */
function planFor({ target, x, y }: Press, event: Event) {
  const dismissed: Layer[] = [];
  let consume = false;
  if (inPersistentLayer(target)) return { dismissed, consume };
  const hops = composedHops(target);
  for (const layer of layers().stack.toReversed()) {
    const open = layer.active();
    if (!open && !layer.exiting?.()) continue;
    if (treeHolds(layer, hops, event)) break;
    if (open) {
      if (layer.modal !== false) consume = true;
      // A press that closes a list in a dialog must not cost what was typed there.
      if (layer.shield && dismissed.some(({ hint }) => !hint)) break;
      dismissed.push(layer);
      if (layer.shield) break;
    } else if (layer.modal !== false) {
      if (layer.overBackdrop?.(x, y)) consume = true;
      break;
    }
  }
  return { dismissed, consume };
}

function dismiss(dismissed: readonly Layer[], event: Event) {
  for (const layer of dismissed) layer.onOutsidePress?.(event);
}

function pressOf(event: MouseEvent): Press {
  const target = event.composedPath()[0] as Node;
  return { target, x: event.clientX, y: event.clientY };
}

function documentOf(layer: Layer): Document {
  return layer.el?.ownerDocument ?? document;
}

function routeEscape(doc: Document, event: KeyboardEvent, only?: Layer) {
  if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return;
  const top = activeLayers().findLast((layer) => documentOf(layer) === doc);
  if (!top?.onEscape || (only && only !== top)) return;
  layers().escapeAt = performance.now();
  top.onEscape(event);
}

/**
 * Offers a Tab to all open layers, topmost first. One that stands elsewhere in the page than what it
 * was opened from gives focus back there, and only then the outer one can tell where it goes on.
 */
function routeTab(event: KeyboardEvent) {
  if (event.key !== 'Tab') return;
  for (const layer of activeLayers().reverse()) {
    if (event.defaultPrevented) return;
    layer.onTab?.(event);
  }
}

export function escapeLayer(layer: Layer, event: KeyboardEvent) {
  routeEscape(documentOf(layer), event, layer);
}

function listen(doc: Document, view: Window): Cleanup {
  let swallowsClick = false;
  let touch: Press | undefined;
  let pending: { layer: Layer; press: Press } | undefined;

  function onPointerDown(event: PointerEvent) {
    swallowsClick = false;
    const press = pressOf(event);
    if (event.pointerType === 'touch') {
      // It may become a scroll; its click will tell.
      touch = press;
      return;
    }
    touch = undefined;
    pending = undefined;
    if (pressedScrollbar(event, press.target)) return;
    const { dismissed, consume } = planFor(press, event);
    const top = dismissed.find(({ hint }) => !hint) ?? dismissed[0];
    const waits = top?.outsidePress === 'click';
    if (waits && event.button !== 0) return;
    if (waits) pending = { layer: top, press };
    if (consume) {
      event.preventDefault();
      swallowsClick = true;
    }
    if (!waits) dismiss(dismissed, event);
  }

  function onPointerUp(event: PointerEvent) {
    const waiting = pending;
    pending = undefined;
    if (!waiting?.layer.active()) return;
    if (treeHolds(waiting.layer, composedHops(pressOf(event).target), event)) return;
    dismiss(planFor(waiting.press, event).dismissed, event);
  }

  function swallow(event: Event) {
    event.preventDefault();
    event.stopPropagation();
  }

  function onClick(event: MouseEvent) {
    const swallows = swallowsClick && event.detail !== 0;
    swallowsClick = false;
    if (swallows) {
      swallow(event);
      return;
    }
    const start = touch;
    touch = undefined;
    if (!start) return;
    if (Math.hypot(event.clientX - start.x, event.clientY - start.y) > TOUCH_SLOP) return;
    const { dismissed, consume } = planFor(start, event);
    dismiss(dismissed, event);
    if (consume) swallow(event);
  }

  const stops = [
    on(view, 'pointerdown', onPointerDown, true),
    on(view, 'pointerup', onPointerUp, true),
    on(doc, 'keydown', (event) => {
      routeEscape(doc, event);
      routeTab(event);
    }),
    on(view, 'blur', (event) => {
      for (const layer of activeLayers().reverse()) layer.onBlur?.(event);
    }),
  ];
  const stopClick = on(view, 'click', onClick, true);

  return () => {
    for (const stop of stops) stop();
    if (!swallowsClick) {
      stopClick();
      return;
    }
    // The press that closed the last layer is still to be followed by its click.
    const ends = [stopClick];
    const end = () => {
      for (const stop of ends) stop();
    };
    ends.push(on(view, 'pointerdown', end, true), on(view, 'click', end, true));
  };
}

/** Hears presses, Escape and loss of focus in a document; all who ask share the listeners. */
export function listenIn(doc: Document): Cleanup {
  const view = doc.defaultView;
  if (!view) return () => {};
  const { listening } = layers();
  const entry = listening.get(doc) ?? { layers: 0, stop: listen(doc, view) };
  entry.layers++;
  listening.set(doc, entry);
  return () => {
    entry.layers--;
    if (entry.layers > 0) return;
    listening.delete(doc);
    entry.stop();
  };
}

/** Puts an opened layer on top; the answer takes it away, wherever it stands by then. */
export function pushLayer(layer: Layer): Cleanup {
  const shared = layers();
  shared.pushed = layerCount() + 1;
  layer.order = shared.pushed;
  shared.stack.push(layer);
  const stopListening = listenIn(documentOf(layer));
  let popped = false;
  return () => {
    if (popped) return;
    popped = true;
    const at = shared.stack.indexOf(layer);
    if (at >= 0) shared.stack.splice(at, 1);
    stopListening();
  };
}
