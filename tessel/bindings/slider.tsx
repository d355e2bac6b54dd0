import { slider } from 'tessel/core/components/slider/slider';
import type { SliderOptions } from 'tessel/core/components/slider/slider-api';
import type { Values } from 'tessel/core/foundation/kernel/types';
import { createParts, type PartProps } from './create-parts';
import { controlRender, useFieldControl, useFieldControlId } from './field-context';
import { followedBy } from './followed-by';
import { usePart } from './part';
import { useHandle } from './primitive';

const parts = createParts(slider, {
  root: 'div',
  control: 'div',
  track: 'div',
  indicator: 'div',
  value: 'output',
});

/** Takes part in forms for the slider. */
function SliderInput() {
  return usePart(slider, 'input', undefined, undefined, 'input');
}

export type SliderProps = PartProps<'div', Omit<SliderOptions, 'thumbInputId'>>;

export function Slider({ disabled, name, render, children, ...props }: SliderProps) {
  const field = useFieldControl();
  // The field's control is the thumb of a single value, and the whole slider of a range.
  const isRange = Array.isArray(props.value ?? props.defaultValue);
  return (
    <parts.Root
      {...props}
      disabled={disabled || field?.disabled}
      name={name ?? field?.name}
      thumbInputId={useFieldControlId()}
      render={isRange ? controlRender(field, 'div', render) : render}
    >
      {followedBy(children, <SliderInput />)}
    </parts.Root>
  );
}

export const SliderControl = parts.Control;
export const SliderTrack = parts.Track;
export const SliderIndicator = parts.Indicator;
export const SliderValue = parts.Value;

interface Naming {
  'aria-label'?: string;
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
}

/** The native slider inside a thumb, which has the focus and which screen readers know. */
function SliderThumbInput({ index, ...naming }: Naming & { index: number }) {
  const { state } = useHandle(slider);
  const around = useFieldControl();
  const field = Array.isArray(state.value) ? null : around;
  // The kit keeps the value current; the framework must not control it.
  const render = ({ value, ...given }: Values, shown: Values) => {
    const element = { ...given, defaultValue: value };
    const joined = controlRender(field, 'input', undefined);
    return typeof joined === 'function' ? joined(element, shown) : <input {...element} />;
  };
  return usePart(slider, 'thumb-input', { index, value: String(index) }, { ...naming, render });
}

export type SliderThumbProps = PartProps<'div', { index?: number }>;

export function SliderThumb({
  index = 0,
  children,
  'aria-label': label,
  'aria-labelledby': labelledBy,
  'aria-describedby': describedBy,
  ...props
}: SliderThumbProps) {
  const input = (
    <SliderThumbInput
      index={index}
      aria-label={label}
      aria-labelledby={labelledBy}
      aria-describedby={describedBy}
    />
  );
  const slotProps = { index, value: String(index) };
  return usePart(slider, 'thumb', slotProps, { ...props, children: followedBy(children, input) });
}
