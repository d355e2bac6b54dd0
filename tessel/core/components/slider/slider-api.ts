import { createDragSession } from '../../foundation/drag-and-drop/pointer';
import { orientationOf } from '../../foundation/focus/collection';
import { dispatchChange, isDisabled } from '../../foundation/forms/form';
import { keepsValueOnReset } from '../../foundation/forms/value';
import { createAnswerWait, createChange, createCommit } from '../../foundation/kernel/change';
import { deriveFromOptions, deriveState } from '../../foundation/kernel/derive';
import { sameValue } from '../../foundation/kernel/store';
import type {
  ChangeDetails,
  Cleanup,
  CommitDetails,
  PrimitiveContext,
} from '../../foundation/kernel/types';
import type { NumberFormat } from '../../foundation/number/format';
import { keyTarget, stepFromKey } from '../../foundation/number/keys';
import { clamp } from '../../foundation/number/steps';
import { isRTL } from '../../foundation/platform/env';
import {
  arranged,
  normalized,
  type SliderRange,
  type SliderValue,
  thumbBounds,
  thumbsOf,
  thumbTarget,
} from './slider-values';

export interface SliderOptions {
  value?: SliderValue;
  defaultValue?: SliderValue;
  onValueChange?(value: SliderValue, details: ChangeDetails): void;
  /** Hears the value once a drag or a series of keys has ended. */
  onValueCommit?(value: SliderValue, details: CommitDetails): void;
  min?: number;
  max?: number;
  step?: number;
  largeStep?: number;
  minStepsBetweenThumbs?: number;
  orientation?: 'horizontal' | 'vertical';
  disabled?: boolean;
  readOnly?: boolean;
  required?: boolean;
  name?: string;
  form?: string;
  /** How values are shown and spoken. */
  format?: NumberFormat;
  locale?: string;
  controller?: object;
  thumbInputId?: string;
}

export interface SliderState extends SliderRange {
  value: SliderValue;
  /** What a form reset returns to. */
  initial: SliderValue;
  largeStep: number;
  orientation: 'horizontal' | 'vertical';
  disabled: boolean;
  readOnly: boolean;
  required: boolean;
  name: string | undefined;
  form: string | undefined;
  format: NumberFormat | undefined;
  locale: string | undefined;
  formDisabled: boolean;
  pageLocale: string | null;
  /** The thumb that is being dragged. */
  active: number | null;
  /** The thumb that moved last, which lies over the others. */
  last: number | null;
  /** By thumb, so that each renders for its own value only. */
  thumbValues: Record<string, number>;
  thumbInputId: string | null;
}

export interface SliderApi {
  getValue(): SliderValue;
  setValue(value: SliderValue, details?: { reason?: string; event?: Event }): boolean;
  focus(thumb?: number): void;
  internal: {
    press(event: PointerEvent, control: HTMLElement): void;
    adjust(thumb: number, target: number, event: Event): void;
    keydown(event: KeyboardEvent, thumb: number, input: HTMLElement): void;
    commitKeys(event: Event): void;
    reset(): void;
    setFormDisabled(formDisabled: boolean): void;
    submitted(): string | null;
    syncInput(input: HTMLInputElement, thumb: number): void;
  };
}

export function settings(options: SliderOptions) {
  const { min = 0, max = 100, step } = options;
  const grid = step && step > 0 ? step : 1;
  return {
    min,
    max,
    step: grid,
    largeStep: options.largeStep ?? grid * 10,
    minStepsBetweenThumbs: options.minStepsBetweenThumbs ?? 0,
    orientation: orientationOf(options.orientation, 'horizontal'),
    disabled: !!options.disabled,
    readOnly: !!options.readOnly,
    required: !!options.required,
    name: options.name,
    form: options.form,
    format: options.format,
    locale: options.locale,
    thumbInputId: options.thumbInputId ?? null,
  };
}

export function byThumb(value: SliderValue): Record<string, number> {
  return Object.fromEntries(thumbsOf(value).map((each, index) => [index, each]));
}

export function isLocked(state: SliderState) {
  return isDisabled(state) || state.readOnly;
}

/** A press that is being followed. */
interface Press {
  /** The value that it started from. */
  from: SliderValue;
  thumb: number | null;
  /** Thumbs at the same place, among which the first movement decides. */
  undecided: number[];
  /** From the thumb's value to where it was taken. */
  offset: number;
  reason: string;
}

export function sliderApiBody(context: PrimitiveContext<SliderState, SliderOptions>): SliderApi {
  const { store, options } = context;
  const change = createChange(context);
  const commit = createCommit(context);
  const whenAnswered = createAnswerWait(context);
  const session = createDragSession(context.onDestroy);
  const input = (thumb: number) => context.element('thumb-input', String(thumb));
  let press: Press | undefined;
  let keys: { from: SliderValue; thumb: number } | undefined;
  /** What was asked for last, which an owner may take a moment to pass on. */
  let asked = store.get().value;
  let stopWaiting: Cleanup | undefined;

  deriveFromOptions(context, ['value'], ({ value, min, max }, state) => {
    if (value !== undefined || min > max) return undefined;
    return { value: normalized(state.value, { min, max }) };
  });
  deriveState(context, ['thumbValues'], ({ value, thumbValues }) => {
    const isSame = sameValue(Object.values(thumbValues), thumbsOf(value));
    return isSame ? undefined : { thumbValues: byThumb(value) };
  });
  context.onDestroy(
    store.subscribe(() => {
      if (press && isLocked(store.get())) session.cancel();
    }),
  );

  const tellForm = (type: 'input' | 'change') => dispatchChange(context.element('input'), [type]);

  function ask(values: number[], thumb: number | null, given: { reason: string; event?: Event }) {
    const { value } = store.get();
    const next = Array.isArray(value) ? values : values[0]!;
    if (!change('value', next, { ...given, thumb })) return false;
    asked = next;
    return true;
  }

  function moveThumb(thumb: number, target: number, given: { reason: string; event?: Event }) {
    const state = store.get();
    const values = thumbsOf(state.value);
    const next = thumbTarget(values, thumb, target, state);
    if (next === values[thumb] || !ask(values.with(thumb, next), thumb, given)) return false;
    store.set({ last: thumb });
    return true;
  }

  /** Reports what has become of a value by now, once its owner has had a say. */
  function commitSince(
    from: SliderValue,
    given: { reason: string; event: Event; thumb: number | null },
    done = () => tellForm('change'),
  ) {
    const wanted = asked;
    const report = () => {
      commit('value', store.get().value, given);
      done();
    };
    stopWaiting?.();
    whenAnswered('value', wanted, () => {
      if (!sameValue(from, store.get().value)) {
        report();
        return;
      }
      if (sameValue(from, wanted)) return;
      // An owner that keeps the old value may also just be slow, until something else is asked for.
      stopWaiting?.();
      stopWaiting = store.subscribe(() => {
        const isTaken = sameValue(store.get().value, wanted);
        if (isTaken || asked !== wanted) stopWaiting?.();
        if (isTaken) report();
      });
    });
  }

  function valueAt({ x, y }: { x: number; y: number }, control: HTMLElement) {
    const { min, max, orientation } = store.get();
    const box = (context.element('track') ?? control).getBoundingClientRect();
    let fraction = (x - box.left) / box.width;
    if (orientation === 'vertical') fraction = (box.bottom - y) / box.height;
    else if (isRTL(control)) fraction = (box.right - x) / box.width;
    return min + (Number.isFinite(fraction) ? clamp(fraction, 0, 1) : 0) * (max - min);
  }

  function grab(thumb: number) {
    store.set({ active: thumb });
    input(thumb)?.focus({ preventScroll: true });
  }

  /** The thumbs at the place that is nearest to a value. */
  function nearest(values: number[], pressed: number) {
    const distances = values.map((value) => Math.abs(value - pressed));
    const place = values[distances.indexOf(Math.min(...distances))];
    return values.flatMap((value, index) => (value === place ? [index] : []));
  }

  function begin(pressed: number, onThumb: number | null, event: PointerEvent) {
    const { value: from } = store.get();
    const values = thumbsOf(from);
    const taken = onThumb === null ? undefined : values[onThumb];
    const candidates =
      taken === undefined
        ? nearest(values, pressed)
        : values.flatMap((value, index) => (value === taken ? [index] : []));
    const place = values[candidates[0]!]!;
    const offset = taken === undefined ? 0 : pressed - taken;
    const isOpen = candidates.length > 1 && (taken !== undefined || pressed === place);
    const thumb = isOpen ? null : pressed > place ? candidates.at(-1)! : candidates[0]!;
    press = { from, thumb, undecided: isOpen ? candidates : [], offset, reason: 'track-press' };
    if (taken === undefined && thumb !== null) {
      if (moveThumb(thumb, pressed, { reason: 'track-press', event })) tellForm('input');
    }
    grab(thumb ?? candidates[0]!);
  }

  function drag(pointed: number, event: PointerEvent) {
    if (!press) return;
    const target = pointed - press.offset;
    if (press.thumb === null) {
      const place = thumbsOf(store.get().value)[press.undecided[0]!]!;
      if (target === place) return;
      press.thumb = target < place ? press.undecided[0]! : press.undecided.at(-1)!;
      grab(press.thumb);
    }
    if (!moveThumb(press.thumb, target, { reason: 'drag', event })) return;
    press.reason = 'drag';
    tellForm('input');
  }

  function end(event: PointerEvent) {
    if (!press) return;
    const { from, thumb, reason } = press;
    press = undefined;
    store.set({ active: null });
    commitSince(from, { reason, event, thumb });
  }

  return {
    getValue: () => store.get().value,
    setValue(value, { reason = 'imperative', event } = {}) {
      const state = store.get();
      if (isLocked(state)) return false;
      const requested = thumbsOf(normalized(value, state));
      return ask(arranged(thumbsOf(state.value), requested, state), null, { reason, event });
    },
    focus: (thumb = 0) => input(thumb)?.focus(),
    internal: {
      press(event, control) {
        // Asked first: it may end a drag whose release was lost.
        if (!session.accepts(event) || isLocked(store.get()) || press) return;
        const target = event.target as Element | null;
        const thumb = target?.closest<HTMLElement>('[data-slot="slider-thumb"]');
        const index = thumb && control.contains(thumb) ? Number(thumb.dataset.index) : null;
        const pointed = valueAt({ x: event.clientX, y: event.clientY }, control);
        event.preventDefault();
        begin(pointed, index, event);
        session.start(control, event, {
          onMove: (sample) => drag(valueAt(sample, control), sample.event),
          onEnd: end,
        });
      },
      adjust(thumb, target, event) {
        const state = store.get();
        if (isLocked(state)) return;
        const given = { reason: 'accessibility-adjust', event };
        if (moveThumb(thumb, target, given))
          commitSince(state.value, { ...given, thumb }, () => {});
      },
      keydown(event, thumb, el) {
        const state = store.get();
        if (isDisabled(state)) return;
        const { key, shiftKey } = event;
        const dir = isRTL(el) ? 'rtl' : 'ltr';
        const move = stepFromKey({ key, shiftKey }, { orientation: state.orientation, dir });
        if (!move) return;
        event.preventDefault();
        if (state.readOnly) return;
        const values = thumbsOf(state.value);
        keys ??= { from: state.value, thumb };
        const bounds = thumbBounds(values, thumb, state);
        const target = keyTarget(move, values[thumb] ?? state.min, state, bounds);
        if (moveThumb(thumb, target, { reason: 'step-key', event })) tellForm('input');
      },
      commitKeys(event) {
        if (!keys) return;
        const { from, thumb } = keys;
        keys = undefined;
        commitSince(from, { reason: 'step-key', event, thumb });
      },
      reset() {
        const { value, defaultValue } = options();
        if (keepsValueOnReset(value, defaultValue)) return;
        change('value', store.get().initial, { reason: 'reset', thumb: null });
      },
      setFormDisabled: (formDisabled) => store.set({ formDisabled }),
      submitted() {
        const { name, value } = store.get();
        return name ? thumbsOf(value).join('/') : null;
      },
      syncInput(el, thumb) {
        const state = store.get();
        const values = thumbsOf(state.value);
        const bounds = thumbBounds(values, thumb, state);
        const write = (name: 'min' | 'max' | 'value', value: number) => {
          if (el[name] !== String(value)) el[name] = String(value);
        };
        write('min', bounds.min);
        write('max', bounds.max);
        write('value', values[thumb] ?? state.min);
      },
    },
  };
}
