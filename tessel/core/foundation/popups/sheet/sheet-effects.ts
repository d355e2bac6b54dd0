import { isBrowser } from '../../platform/env';
import { ahead } from '../../platform/style';
import { type Amounts, amountsOf } from './sheet-amounts';
import type { SheetMotion } from './sheet-driver';

/** An element that follows the sheet; its keyframes play over the last stretch of the way. */
export interface SheetOutlet {
  element: HTMLElement;
  keyframes?: Record<string, readonly (string | number)[]> | undefined;
}

interface EffectTargets {
  sheet: HTMLElement;
  backdrop(): HTMLElement | null | undefined;
  /** An element whose own backdrop dims the page. */
  dimmed?: HTMLElement | undefined;
  outlets(): readonly SheetOutlet[];
  /** The sheets beneath this one, nearest first. */
  ancestors(): readonly HTMLElement[];
  themeColor?: (dim: number) => void;
}

const PROPERTIES = {
  progress: '--drawer-progress',
  dim: '--drawer-dim',
  expand: '--drawer-expand',
} satisfies Record<keyof Amounts, string>;

const STACK = '--drawer-stack';

const NAMES = Object.entries(PROPERTIES) as [keyof Amounts, string][];

const FRAME = 1000 / 60;
const TIMELINE_SAMPLES = 61;

/** An animation that is only ever set to a place in it, in ms. */
const SEEK_RANGE = 1000;

const prepared = new WeakSet<Document>();

/** Only numbers can be animated. */
function registerProperties(doc: Document) {
  const css = (doc.defaultView as (Window & typeof globalThis) | null)?.CSS;
  if (!css || !('registerProperty' in css) || prepared.has(doc)) return;
  prepared.add(doc);
  for (const name of [...Object.values(PROPERTIES), STACK]) {
    try {
      css.registerProperty({ name, syntax: '<number>', inherits: false, initialValue: '0' });
    } catch {
      // Another load of this code has registered it.
    }
  }
}

export function prepareVariables() {
  ahead(() => registerProperties(document));
}

let linear: boolean | undefined;

/** Whether an easing can be given as a list of samples. */
export function supportsLinear() {
  linear ??= isBrowser && CSS.supports('animation-timing-function', 'linear(0, 1)');
  return linear;
}

function cssName(property: string) {
  if (property.startsWith('--')) return property;
  return property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

function seekable(el: HTMLElement, keyframes: PropertyIndexedKeyframes, pseudoElement?: string) {
  const timing: KeyframeAnimationOptions = { duration: SEEK_RANGE, fill: 'both' };
  const animation = el.animate(keyframes, pseudoElement ? { ...timing, pseudoElement } : timing);
  animation.pause();
  return animation;
}

/** What goes along with a sheet: the page dims, and other elements follow how far it is open. */
export function createSheetEffects(targets: EffectTargets) {
  const { sheet, dimmed, themeColor } = targets;
  const current: Amounts = { dim: 0, progress: 0, expand: 0 };
  const seeking = new Map<HTMLElement, Animation>();
  let extents: readonly number[] = [1];
  let undimmed = -1;
  let running: Animation[] = [];
  let dimming: Animation | undefined;
  let destroyed = false;
  registerProperties(sheet.ownerDocument);

  const compute = (extent: number, into = current) => amountsOf(extent, extents, undimmed, into);

  function stop() {
    const stopped = running;
    running = [];
    for (const animation of stopped) animation.cancel();
  }

  function stopSeeking() {
    for (const animation of seeking.values()) animation.cancel();
    seeking.clear();
  }

  function dimmingOf(el: HTMLElement) {
    dimming ??= seekable(el, { opacity: [0, 1] }, '::backdrop');
    return dimming;
  }

  function writeDim(dim: number) {
    targets.backdrop()?.style.setProperty('opacity', String(dim));
    if (dimmed) dimmingOf(dimmed).currentTime = dim * SEEK_RANGE;
  }

  function writeAmounts(el: HTMLElement, amounts: Amounts) {
    for (const [name, property] of NAMES) el.style.setProperty(property, String(amounts[name]));
  }

  function writeShared(amounts: Amounts) {
    writeDim(amounts.dim);
    writeAmounts(sheet, amounts);
    for (const [depth, el] of targets.ancestors().entries()) {
      el.style.setProperty(STACK, String(depth + amounts.progress));
    }
  }

  function seek({ element, keyframes }: SheetOutlet, expand: number, rest: boolean) {
    if (!keyframes) return;
    const animation =
      seeking.get(element) ?? seekable(element, keyframes as PropertyIndexedKeyframes);
    seeking.set(element, animation);
    animation.currentTime = expand * SEEK_RANGE;
    if (!rest) return;
    try {
      animation.commitStyles();
    } catch {
      // An element that isn't shown has no styles to keep.
    }
    animation.cancel();
    seeking.delete(element);
  }

  function apply(extent: number, { rest = false } = {}) {
    if (destroyed) return;
    stop();
    const amounts = compute(extent);
    writeShared(amounts);
    for (const outlet of targets.outlets()) {
      writeAmounts(outlet.element, amounts);
      seek(outlet, amounts.expand, rest);
    }
    if (rest) themeColor?.(amounts.dim);
  }

  /** What shows once the animations above it are gone. */
  function writeRest(extent: number) {
    const amounts = compute(extent, { ...current });
    writeShared(amounts);
    for (const { element, keyframes = {} } of targets.outlets()) {
      writeAmounts(element, amounts);
      for (const [property, values] of Object.entries(keyframes)) {
        const value = amounts.expand >= 0.5 ? values.at(-1) : values[0];
        element.style.setProperty(cssName(property), String(value));
      }
    }
    themeColor?.(amounts.dim);
  }

  /** The amounts over a motion, as easings. */
  function sampleCurves(motion: SheetMotion): Record<keyof Amounts, string> {
    const isSettle = motion.type === 'settle';
    const count = isSettle ? Math.max(2, Math.ceil(motion.duration / FRAME) + 1) : TIMELINE_SAMPLES;
    const at = (sample: number) =>
      isSettle ? Math.min(motion.duration, sample * FRAME) : sample / (count - 1);
    const samples = Array.from({ length: count }, (_, sample) =>
      compute(motion.extentAt(at(sample)), { ...current }),
    );
    const easing = (name: keyof Amounts) =>
      `linear(${samples.map((amounts) => amounts[name]).join(', ')})`;
    return { dim: easing('dim'), progress: easing('progress'), expand: easing('expand') };
  }

  /** Hands the effects of a motion to the browser, which needs no script to play them. */
  function play(motion: SheetMotion) {
    if (destroyed) return;
    stop();
    stopSeeking();
    const isSettle = motion.type === 'settle';
    if (!supportsLinear()) {
      apply(isSettle ? motion.extentAt(motion.duration) : 0, { rest: true });
      return;
    }
    const curves = sampleCurves(motion);
    const batch: Animation[] = [];
    const timing = isSettle
      ? { duration: Math.max(1, motion.duration) }
      : { timeline: motion.timeline };
    const animate = (
      el: HTMLElement,
      keyframes: PropertyIndexedKeyframes,
      curve: keyof Amounts,
      pseudo?: { pseudoElement: string },
    ) => {
      const options = { ...timing, ...pseudo, fill: 'both', easing: curves[curve] } as const;
      const animation = el.animate(keyframes, options);
      if (isSettle) animation.startTime = motion.startTime;
      batch.push(animation);
    };
    const animateAmounts = (el: HTMLElement) => {
      for (const [name, property] of NAMES) animate(el, { [property]: [0, 1] }, name);
    };

    const backdrop = targets.backdrop();
    if (backdrop) animate(backdrop, { opacity: [0, 1] }, 'dim');
    if (dimmed) {
      // It has to lie beneath this one.
      dimmingOf(dimmed);
      animate(dimmed, { opacity: [0, 1] }, 'dim', { pseudoElement: '::backdrop' });
    }
    animateAmounts(sheet);
    for (const [depth, el] of targets.ancestors().entries()) {
      animate(el, { [STACK]: [depth, depth + 1] }, 'progress');
    }
    for (const { element, keyframes } of targets.outlets()) {
      animateAmounts(element);
      if (keyframes) animate(element, keyframes as PropertyIndexedKeyframes, 'expand');
    }
    running = batch;
    if (!isSettle) return;
    writeRest(motion.extentAt(motion.duration));
    batch[0]!.onfinish = () => {
      if (running === batch) stop();
    };
  }

  return {
    configure(snapExtents: readonly number[], undimmedIndex: number) {
      extents = snapExtents.length ? snapExtents : [1];
      undimmed = undimmedIndex;
    },
    compute,
    apply,
    play,
    sync(startTime: number) {
      for (const animation of running) animation.startTime = startTime;
    },
    stop,
    destroy() {
      destroyed = true;
      stop();
      stopSeeking();
      targets.backdrop()?.style.removeProperty('opacity');
      dimming?.cancel();
      const outlets = targets.outlets();
      for (const el of [sheet, ...outlets.map(({ element }) => element)]) {
        for (const property of Object.values(PROPERTIES)) el.style.removeProperty(property);
      }
      for (const { element, keyframes = {} } of outlets) {
        for (const property of Object.keys(keyframes)) {
          element.style.removeProperty(cssName(property));
        }
      }
    },
  };
}
