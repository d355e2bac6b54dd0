import { useState } from 'react';
import { Slider } from '@/renderer/src/ui/raised/slider';
import { Sample } from '../../sample';

export const title = 'Slider';

function clock(seconds: number) {
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

export default function SliderDemo() {
  const [range, setRange] = useState<number | number[]>([45, 210]);
  return (
    <>
      <Sample label="Range">
        <div className="grid w-80 max-w-full gap-2">
          <Slider
            value={range}
            onValueChange={setRange}
            max={372}
            minStepsBetweenThumbs={5}
            format={clock}
            thumbLabels={['Range start', 'Range end']}
          />
          <p className="text-muted text-xs">{[range].flat().map(clock).join(' – ')}</p>
        </div>
      </Sample>
      <Sample label="One value">
        <div className="w-80 max-w-full">
          <Slider defaultValue={[30]} aria-label="Replay time" />
        </div>
      </Sample>
      <Sample label="At the ends">
        <div className="w-80 max-w-full">
          <Slider defaultValue={[0, 100]} aria-label="All" />
        </div>
      </Sample>
      <Sample label="Disabled">
        <div className="w-80 max-w-full">
          <Slider defaultValue={[20, 60]} aria-label="Disabled" disabled />
        </div>
      </Sample>
      <Sample label="Vertical">
        <Slider defaultValue={[20, 60]} aria-label="Height" orientation="vertical" />
      </Sample>
    </>
  );
}
