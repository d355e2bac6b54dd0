import { useState } from 'react';
import {
  Slider,
  SliderControl,
  SliderIndicator,
  type SliderProps,
  SliderThumb,
  SliderTrack,
  SliderValue,
} from 'tessel/bindings/slider';

export const title = 'Slider';

const THUMB =
  'size-4 rounded-full bg-white data-dragging:scale-110 has-focus-visible:outline-2 outline-accent outline-offset-2';

function Range({ names, ...props }: SliderProps & { names: string[] }) {
  return (
    <Slider {...props} className="flex items-center gap-4">
      <SliderControl className="grid items-center data-disabled:opacity-50 data-[orientation=horizontal]:h-6 data-[orientation=vertical]:h-32 data-[orientation=horizontal]:w-64 data-[orientation=vertical]:w-6">
        <SliderTrack className="rounded-full bg-line data-[orientation=horizontal]:h-1 data-[orientation=vertical]:h-full data-[orientation=vertical]:w-1 data-[orientation=vertical]:justify-self-center">
          <SliderIndicator className="rounded-full bg-accent" />
          {names.map((name, index) => (
            <SliderThumb key={name} index={index} aria-label={name} className={THUMB} />
          ))}
        </SliderTrack>
      </SliderControl>
      <SliderValue className="tabular-nums text-muted">{({ text }) => text}</SliderValue>
    </Slider>
  );
}

const seconds = (value: number) => `${value} s`;

export default function SliderDemo() {
  const [committed, setCommitted] = useState('');
  return (
    <div className="grid gap-4">
      <Range names={['Volume']} defaultValue={40} />
      <Range
        names={['Range start', 'Range end']}
        defaultValue={[20, 80]}
        minStepsBetweenThumbs={5}
        format={seconds}
        onValueCommit={(value) => setCommitted(String(value))}
      />
      <output className="text-muted">Committed: {committed}</output>
      <div dir="rtl" className="justify-self-start">
        <Range names={['From the right']} defaultValue={0.3} max={1} step={0.1} />
      </div>
      <Range names={['Upright']} orientation="vertical" defaultValue={25} />
      <Range names={['Disabled']} disabled defaultValue={60} />
    </div>
  );
}
