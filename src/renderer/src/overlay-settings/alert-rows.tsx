import { Play } from 'lucide-react';
import { useState } from 'react';
import { ALERT_POSITIONS, ALERT_SOUNDS, type OverlaySettings } from '@/shared/overlay/overlay';
import { playAlertSound } from '../ui/alert-sound';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import { Radio, RadioGroup } from '../ui/radio-group';
import { Slider } from '../ui/raised/slider';
import { SettingRow } from '../ui/setting-row';

type Corner = OverlaySettings['alertPosition'];
type Sound = OverlaySettings['alertSound'];

export const POSITION_LABELS: Record<Corner, string> = {
  'top-left': 'Top left',
  'top-right': 'Top right',
  'bottom-left': 'Bottom left',
  'bottom-right': 'Bottom right',
};

export const SOUND_LABELS: Record<Sound, string> = {
  off: 'No sound',
  chime: 'Chime',
  ping: 'Ping',
  pop: 'Pop',
  bell: 'Bell',
};

const CORNER_CLASS: Record<Corner, string> = {
  'top-left': 'items-start justify-start',
  'top-right': 'items-start justify-end',
  'bottom-left': 'items-end justify-start',
  'bottom-right': 'items-end justify-end',
};

type CornerPickerProps = { value: Corner; onChange: (corner: Corner) => void };

/** The screen in small, with a place for the alerts in each corner. */
export function CornerPicker({ value, onChange }: CornerPickerProps) {
  return (
    // Each choice forgets where the alerts were dragged to.
    <RadioGroup
      aria-label="Alert position"
      choosesOnPress
      className="grid h-12.5 w-20 shrink-0 grid-cols-2 rounded-md border border-input bg-control"
    >
      {ALERT_POSITIONS.map((corner) => (
        <Radio
          key={corner}
          aria-label={POSITION_LABELS[corner]}
          checked={corner === value}
          className={cn('group flex rounded-sm p-1', CORNER_CLASS[corner])}
          onClick={() => onChange(corner)}
        >
          <span
            className={cn(
              'h-1.5 w-5 rounded-xs transition-colors',
              corner === value ? 'bg-primary' : 'bg-white/15 group-hover:bg-white/35',
            )}
          />
        </Radio>
      ))}
    </RadioGroup>
  );
}

type AlertSoundRowsProps = {
  sound: Sound;
  volume: number;
  onChange: (change: Partial<OverlaySettings>) => void;
};

export function AlertSoundRows({ sound, volume, onChange }: AlertSoundRowsProps) {
  /** Where the slider is held, until it is let go. */
  const [draft, setDraft] = useState<number | null>(null);

  function chooseSound(chosen: string) {
    const known = ALERT_SOUNDS.find((name) => name === chosen) ?? sound;
    onChange({ alertSound: known });
    playAlertSound(known, volume);
  }

  function commitVolume(chosen: number) {
    onChange({ alertVolume: chosen });
    playAlertSound(sound, chosen);
    setDraft(null);
  }

  const shown = draft ?? volume;
  return (
    <>
      <SettingRow label="Alert sound">
        <select
          aria-label="Alert sound"
          className="h-8 w-32 rounded-lg border border-input bg-control px-2.5 text-xs transition-colors hover:bg-control-hover"
          value={sound}
          onChange={(event) => chooseSound(event.target.value)}
        >
          {ALERT_SOUNDS.map((name) => (
            <option key={name} value={name}>
              {SOUND_LABELS[name]}
            </option>
          ))}
        </select>
        <Tip content="Play">
          <Button
            variant="ghost"
            aria-label="Play alert sound"
            className="size-8 px-0"
            disabled={sound === 'off'}
            onClick={() => playAlertSound(sound, volume)}
          >
            <Play aria-hidden className="size-4" />
          </Button>
        </Tip>
      </SettingRow>
      {sound !== 'off' && (
        <SettingRow label="Volume" detail={`${shown}%`}>
          <Slider
            aria-label="Alert volume"
            className="max-w-44"
            step={5}
            value={shown}
            // A slider that is let go where it was taken commits nothing.
            onValueChange={(next) => setDraft(next === volume ? null : Number(next))}
            onValueCommit={(chosen) => commitVolume(Number(chosen))}
          />
        </SettingRow>
      )}
    </>
  );
}
