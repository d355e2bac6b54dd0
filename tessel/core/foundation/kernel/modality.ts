import { isBrowser } from '../platform/env';
import { on } from './events';
import type { Cleanup, InputSource } from './types';

type Modality = 'pointer' | 'keyboard';

type PointerKind = 'mouse' | 'touch' | 'pen' | 'virtual';

const MODIFIERS = new Set(['Meta', 'Control', 'Alt', 'Shift']);

/** A hand on the mouse is never quite still. */
const JITTER = 2;

let modality: Modality = 'pointer';
let lastPointer: PointerKind = 'mouse';
let pressedNow = false;
let keyTarget: EventTarget | null = null;
let keyTimer: ReturnType<typeof setTimeout> | undefined;
let spaceTarget: EventTarget | undefined;
let movingFocus = false;
let leftWindow = false;
let installed = false;
let scheduled = false;

/** Assistive technology presses without size, pressure or click count. */
function isSynthetic(event: PointerEvent) {
  const { width, height, pressure } = event;
  if (event.type === 'pointermove' || pressure !== 0) return false;
  if (width === 0 && height === 0) return true;
  // Only of a press: a mouse reports no pressure when it is released or hovers either.
  const press = event.type === 'pointerdown' && event.pointerType === 'mouse';
  return press && width === 1 && height === 1 && event.detail === 0;
}

/** Remembers what Enter or Space went to: the click that they cause follows in the same task. */
function noteKeyTarget(event: KeyboardEvent) {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  keyTarget = event.target;
  clearTimeout(keyTimer);
  keyTimer = setTimeout(() => {
    keyTarget = null;
  }, 0);
}

/** Remembers what Space went down on; while it is held, it repeats wherever focus is. */
function noteSpace(event: KeyboardEvent) {
  if (event.key === ' ' && !event.repeat) spaceTarget = event.composedPath()[0];
}

function keydown(event: KeyboardEvent) {
  noteKeyTarget(event);
  noteSpace(event);
  leftWindow = false;
  const shortcut = event.metaKey || event.ctrlKey || event.altKey;
  if (event.key === 'Tab' || (!shortcut && !MODIFIERS.has(event.key))) modality = 'keyboard';
}

function press(event: PointerEvent | TouchEvent) {
  modality = 'pointer';
  leftWindow = false;
  if (!('pointerType' in event)) {
    if (!pressedNow) lastPointer = 'touch';
    return;
  }
  pressedNow = true;
  setTimeout(() => {
    pressedNow = false;
  }, 0);
  if (isSynthetic(event)) lastPointer = 'virtual';
  else lastPointer = isPointerKind(event.pointerType) ? event.pointerType : 'mouse';
}

function isPointerKind(kind: unknown): kind is 'mouse' | 'touch' | 'pen' {
  return kind === 'mouse' || kind === 'touch' || kind === 'pen';
}

/** Starts following the page's input, once for its life. */
export function install() {
  if (installed || !isBrowser) return;
  installed = true;
  on(document, 'keydown', keydown, true);
  on(document, 'keyup', noteKeyTarget, true);
  on(document, 'pointerdown', press, true);
  on(document, 'touchstart', press, { capture: true, passive: true });
  on(window, 'blur', (event) => {
    if (event.target === window) leftWindow = true;
  });
}

/** Installs the listeners soon, without holding up whoever builds a component. */
export function trackInput() {
  if (scheduled || installed) return;
  scheduled = true;
  queueMicrotask(install);
}

function currentSource(): InputSource {
  return modality === 'keyboard' ? 'keyboard' : lastPointer;
}

function clickSource(event: MouseEvent): InputSource {
  if (event.detail > 0) return lastPointer;
  const target = keyTarget as Node | null;
  return target && 'contains' in target && target.contains(event.target as Node)
    ? 'keyboard'
    : 'virtual';
}

/** What kind of input caused an event; without one, what the user works with now. */
export function sourceOf(event?: Event | null): InputSource {
  install();
  if (!event) return currentSource();
  if (!event.isTrusted) return 'programmatic';
  if (event.type.startsWith('key')) return 'keyboard';
  if (event.type.startsWith('touch')) return 'touch';
  if (event.type === 'click') return clickSource(event as MouseEvent);
  const { pointerType } = event as PointerEvent;
  if (isPointerKind(pointerType)) {
    return isSynthetic(event as PointerEvent) ? 'virtual' : pointerType;
  }
  return 'button' in event ? lastPointer : currentSource();
}

/** Whether Space is released where it went down. */
export function isSpacePress(event: KeyboardEvent) {
  return event.key === ' ' && event.composedPath()[0] === spaceTarget;
}

export function isFocusFromKeyboard() {
  install();
  return modality === 'keyboard' && !movingFocus && !leftWindow;
}

/** Runs something that moves focus by itself, which then doesn't count as keyboard focus. */
export function whileMovingFocus(move: () => void) {
  install();
  const outer = movingFocus;
  movingFocus = true;
  try {
    move();
  } finally {
    movingFocus = outer;
  }
}

/** Moves focus for the kit itself. */
export function moveFocus(el: HTMLElement | SVGElement) {
  whileMovingFocus(() => el.focus({ preventScroll: true }));
}

/** Gives focus back to where it was. */
export const restoreFocus = moveFocus;

/** The modality in which a popup opens, by what opened it. */
export function modalityOf(opener: string): Modality {
  return opener === 'pointer' || opener === 'touch' ? 'pointer' : 'keyboard';
}

/** Keeps `data-modality` on an element; keys pressed on the further targets count too. */
export function trackModality(
  el: HTMLElement,
  initial: Modality,
  keyTargets: () => (EventTarget | null | undefined)[] = () => [],
): Cleanup {
  let last: { x: number; y: number } | undefined;

  function write(value: Modality) {
    if (el.dataset.modality !== value) el.dataset.modality = value;
  }

  function key(event: KeyboardEvent) {
    if (!event.metaKey && !event.ctrlKey && !MODIFIERS.has(event.key)) write('keyboard');
  }

  function move({ clientX: x, clientY: y }: PointerEvent) {
    if (last && Math.hypot(x - last.x, y - last.y) > JITTER) write('pointer');
    last = { x, y };
  }

  write(initial);
  const stops = [
    ...[el, ...keyTargets()].filter((target) => !!target).map((to) => on(to, 'keydown', key, true)),
    on(el, 'pointerdown', () => write('pointer'), true),
    on(el, 'pointermove', move, true),
  ];
  return () => {
    for (const stop of stops) stop();
    delete el.dataset.modality;
  };
}
