import { bindValueInput, isDisabled } from '../../foundation/forms/form';
import { css, flag, truth } from '../../foundation/kernel/attributes';
import { subscribe } from '../../foundation/kernel/parts';
import { selects } from '../../foundation/kernel/selects';
import type { Attributes, Cleanup, Part, SlotMaker } from '../../foundation/kernel/types';
import { roundTo } from '../../foundation/number/steps';
import { bindPageLocale } from '../../foundation/text/locale';
import type { SliderApi, SliderState } from './slider-api';
import { formatted, percentOf, thumbBounds, thumbsOf } from './slider-values';

export interface ThumbSlotProps {
  index: number;
  /** The index as text, which tells the thumbs apart. */
  value: string;
}

const thumbProps = { index: 'number', value: 'string' } as const;

const THUMB_INPUT_STYLE =
  'position:absolute;inset:0;width:100%;height:100%;margin:0;padding:0;border:0;opacity:0;' +
  'overflow:hidden;clip-path:inset(50%);white-space:nowrap;pointer-events:none';

function sharedState(state: SliderState) {
  const { readOnly, required, active, orientation } = state;
  return {
    disabled: isDisabled(state),
    readOnly,
    required,
    dragging: active !== null,
    orientation,
  };
}

function publicState(state: SliderState) {
  return { value: state.value, ...sharedState(state) };
}

function sharedAttrs(state: SliderState): Attributes {
  const { disabled, readOnly, required, dragging, orientation } = sharedState(state);
  return {
    'data-orientation': orientation,
    'data-disabled': flag(disabled),
    'data-readonly': flag(readOnly),
    'data-required': flag(required),
    'data-dragging': flag(dragging),
  };
}

function inputId({ thumbInputId }: SliderState, id: string, index: number) {
  return index === 0 && thumbInputId ? thumbInputId : `${id}-thumb-${index}`;
}

function thumbValue({ thumbValues, min }: SliderState, index: number) {
  return thumbValues[index] ?? min;
}

function thumbStyle(state: SliderState, index: number) {
  const percent = percentOf(thumbValue(state, index), state);
  const across =
    state.orientation === 'vertical'
      ? { bottom: `${percent}%`, left: '50%', translate: '-50% 50%' }
      : {
          // Logical, so that it is right where the text runs from right to left.
          'inset-inline': `calc(${percent}% - 50%) calc(50% - ${percent}%)`,
          'margin-inline': 'auto',
          'justify-self': 'center',
          top: '50%',
          translate: '0 -50%',
        };
  return css({
    position: 'absolute',
    '--slider-thumb-position': `${percent}%`,
    ...across,
    'z-index': state.active === index ? 2 : state.last === index ? 1 : undefined,
  });
}

function indicatorStyle(state: SliderState) {
  const values = thumbsOf(state.value);
  const start = values.length > 1 ? percentOf(values[0]!, state) : 0;
  const size = roundTo(percentOf(values.at(-1) ?? state.min, state) - start, 4);
  const across =
    state.orientation === 'vertical'
      ? { bottom: `${start}%`, height: `${size}%`, left: 0, right: 0 }
      : { 'inset-inline-start': `${start}%`, width: `${size}%`, top: 0, bottom: 0 };
  return css({
    position: 'absolute',
    ...across,
    '--slider-indicator-start': `${start}%`,
    '--slider-indicator-size': `${size}%`,
  });
}

function bindThumbInput(
  el: HTMLElement,
  part: Part<SliderState, SliderApi, ThumbSlotProps>,
): Cleanup {
  const sync = () => part.api.internal.syncInput(el as HTMLInputElement, part.props.index);
  sync();
  return subscribe(part, sync);
}

/** The parts by which a slider is seen and pressed. */
export function visibleSlots(slot: SlotMaker<SliderState, SliderApi>) {
  return {
    root: slot({
      role: 'group',
      state: publicState,
      attrs: (state, { id }) => ({
        id: state.thumbInputId && thumbsOf(state.value).length > 1 ? `${id}-group` : undefined,
        ...sharedAttrs(state),
      }),
      bind: (el, { store }) => bindPageLocale(el, (pageLocale) => store.set({ pageLocale })),
    }),
    control: slot({
      state: publicState,
      attrs: (state) => ({ ...sharedAttrs(state), style: 'touch-action:none' }),
      on: { pointerdown: (event, { el, api }) => api.internal.press(event, el) },
    }),
    track: slot({
      state: publicState,
      attrs: (state) => ({ ...sharedAttrs(state), style: 'position:relative' }),
    }),
    indicator: slot({
      state: publicState,
      attrs: (state) => ({ ...sharedAttrs(state), style: indicatorStyle(state) }),
    }),
    thumb: slot<ThumbSlotProps>({
      props: thumbProps,
      state: (state, { props: { index } }) => ({
        ...sharedState(state),
        index,
        thumbValue: thumbValue(state, index),
        percent: percentOf(thumbValue(state, index), state),
      }),
      attrs: (state, { props: { index } }) => ({
        ...sharedAttrs(state),
        'data-index': String(index),
        'data-dragging': flag(state.active === index),
        style: thumbStyle(state, index),
      }),
      selects: selects({
        value: [],
        thumbValues: ({ props }) => [String(props.index)],
        last: ({ props }) => [props.index],
      }),
    }),
  };
}

/** The parts through which keys, screen readers and forms know the slider. */
export function valueSlots(slot: SlotMaker<SliderState, SliderApi>) {
  return {
    'thumb-input': slot<ThumbSlotProps>({
      role: 'slider',
      props: thumbProps,
      attrs(state, { id, props: { index } }) {
        const bounds = thumbBounds(thumbsOf(state.value), index, state);
        const value = thumbValue(state, index);
        const disabled = flag(isDisabled(state));
        return {
          type: 'range',
          id: inputId(state, id, index),
          min: String(bounds.min),
          max: String(bounds.max),
          step: String(state.step),
          value: String(value),
          'aria-valuetext': formatted(value, state),
          'aria-orientation': state.orientation,
          disabled,
          'data-disabled': disabled,
          'aria-readonly': truth(state.readOnly),
          'data-readonly': flag(state.readOnly),
          style: THUMB_INPUT_STYLE,
        };
      },
      selects: selects({
        value: [],
        active: [],
        last: [],
        thumbValues: ({ props: { index } }) => [index - 1, index, index + 1].map(String),
      }),
      on: {
        keydown: (event, { el, props, api }) => api.internal.keydown(event, props.index, el),
        keyup: (event, { api }) => api.internal.commitKeys(event),
        focusout: (event, { api }) => api.internal.commitKeys(event),
        input(event, { el, props, api }) {
          const input = el as HTMLInputElement;
          api.internal.adjust(props.index, input.valueAsNumber, event);
          api.internal.syncInput(input, props.index);
        },
      },
      bind: bindThumbInput,
    }),
    value: slot({
      role: 'status',
      state: (state) => ({
        ...publicState(state),
        text: thumbsOf(state.value)
          .map((value) => formatted(value, state))
          .join(' \u2013 '),
      }),
      attrs: (state, { id }) => ({
        for: thumbsOf(state.value)
          .map((_value, index) => inputId(state, id, index))
          .join(' '),
        'aria-live': 'off',
        ...sharedAttrs(state),
      }),
    }),
    input: slot({
      attrs: ({ name, form, disabled }, { api }) => ({
        type: 'hidden',
        name,
        value: api.internal.submitted() ?? '',
        form,
        disabled: flag(disabled),
      }),
      bind(el, { store, api }) {
        const { internal } = api;
        return bindValueInput(el as HTMLInputElement, {
          value: () => internal.submitted() ?? '',
          subscribe: store.subscribe,
          focus: () => api.focus(),
          reset: internal.reset,
          disabled: internal.setFormDisabled,
        });
      },
    }),
  };
}
