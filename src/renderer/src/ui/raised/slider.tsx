import { ui_slider_value2 } from 'generated/messages';
import {
  Slider as KitSlider,
  type SliderProps as KitSliderProps,
  SliderControl,
  SliderIndicator,
  SliderThumb,
  SliderTrack,
} from 'tessel/bindings/slider';
import { cn } from '@/lib/utils';
import { namedSlot } from './named-slot';

export type SliderProps = Omit<KitSliderProps, 'className' | 'children'> & {
  className?: string;
  /** By thumb. */
  thumbLabels?: readonly string[];
};

function thumbCount(value: unknown, defaultValue: unknown) {
  if (Array.isArray(value)) return value.length;
  return Array.isArray(defaultValue) ? defaultValue.length : 1;
}

export function Slider({ min = 0, max = 100, thumbLabels, className, ...props }: SliderProps) {
  const { value, defaultValue, 'aria-label': label, 'aria-labelledby': labelledBy } = props;
  const nameOf = (index: number) =>
    thumbLabels
      ? { 'aria-label': thumbLabels[index] ?? ui_slider_value2() }
      : { 'aria-label': label, 'aria-labelledby': labelledBy };
  return (
    <KitSlider
      {...props}
      min={min}
      max={max}
      className={cn(
        'data-[orientation=horizontal]:w-full data-[orientation=vertical]:h-full',
        className,
      )}
    >
      <SliderControl
        className={cn(
          'relative flex w-full touch-none select-none items-center data-disabled:opacity-50',
          'before:absolute before:rounded-full before:bg-active',
          'data-[orientation=horizontal]:h-3 data-[orientation=horizontal]:px-1.5 data-[orientation=horizontal]:before:inset-x-0 data-[orientation=horizontal]:before:h-1',
          'data-[orientation=vertical]:h-full data-[orientation=vertical]:min-h-40 data-[orientation=vertical]:w-3 data-[orientation=vertical]:flex-col data-[orientation=vertical]:py-1.5 data-[orientation=vertical]:before:inset-y-0 data-[orientation=vertical]:before:w-1',
        )}
      >
        <SliderTrack
          className="grow data-[orientation=horizontal]:h-1 data-[orientation=vertical]:w-1"
          render={namedSlot('div', 'slider-track')}
        >
          <SliderIndicator
            className="before:absolute before:rounded-full before:bg-primary data-[orientation=horizontal]:before:-inset-x-1.5 data-[orientation=horizontal]:before:inset-y-0 data-[orientation=vertical]:before:inset-x-0 data-[orientation=vertical]:before:-inset-y-1.5"
            render={namedSlot('div', 'slider-range')}
          />
          {Array.from({ length: thumbCount(value, defaultValue) }, (_, index) => (
            <SliderThumb
              key={index}
              index={index}
              {...nameOf(index)}
              className={cn(
                'size-3 rounded-full border border-ring bg-white transition-shadow after:absolute after:-inset-2 motion-reduce:transition-none',
                'ring-ring/50 hover:ring-3 has-focus-visible:ring-3 data-dragging:ring-3 data-disabled:pointer-events-none',
              )}
            />
          ))}
        </SliderTrack>
      </SliderControl>
    </KitSlider>
  );
}
