import { definePrimitive } from '../../foundation/kernel/primitive';
import {
  byThumb,
  type SliderApi,
  type SliderOptions,
  type SliderState,
  settings,
  sliderApiBody,
} from './slider-api';
import { type ThumbSlotProps, valueSlots, visibleSlots } from './slider-slots';
import { normalized, type SliderValue } from './slider-values';

interface SliderSlots {
  root: object;
  control: object;
  track: object;
  indicator: object;
  thumb: ThumbSlotProps;
  'thumb-input': ThumbSlotProps;
  value: object;
  input: object;
}

/** Reads numbers that are given as an attribute: "20/80". */
function valueAttribute(text: string | null): SliderValue | undefined {
  const numbers = text?.split('/').map((part) => (part.trim() ? Number(part) : Number.NaN)) ?? [];
  if (numbers.length === 0 || !numbers.every(Number.isFinite)) return undefined;
  return numbers.length === 1 ? numbers[0] : numbers;
}

export const slider = definePrimitive<SliderState, SliderApi, SliderOptions, SliderSlots>({
  name: 'slider',
  options: {
    value: valueAttribute,
    defaultValue: valueAttribute,
    onValueChange: 'callback',
    onValueCommit: 'callback',
    min: 'number',
    max: 'number',
    step: 'number',
    largeStep: 'number',
    minStepsBetweenThumbs: 'number',
    orientation: 'string',
    disabled: 'boolean',
    readOnly: 'boolean',
    required: 'boolean',
    name: 'string',
    form: 'string',
    format: 'value',
    locale: 'string',
    controller: 'value',
    thumbInputId: 'string',
  },
  state(options) {
    const { value, defaultValue } = options;
    const set = settings(options);
    const start = normalized(value ?? defaultValue ?? set.min, set);
    return {
      ...set,
      value: start,
      initial: defaultValue === undefined ? start : normalized(defaultValue, set),
      formDisabled: false,
      pageLocale: null,
      active: null,
      last: null,
      thumbValues: byThumb(start),
    };
  },
  sync(options) {
    const { value, defaultValue } = options;
    const set = settings(options);
    return {
      ...set,
      ...(value !== undefined && { value: normalized(value, set) }),
      ...(defaultValue !== undefined && { initial: normalized(defaultValue, set) }),
    };
  },
  slots: (slot) => ({ ...visibleSlots(slot), ...valueSlots(slot) }),
  api: sliderApiBody,
});
