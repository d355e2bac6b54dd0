import { type KeyboardEvent, useEffect, useState } from 'react';
import { DEFAULT_HOTKEY, hotkeyFromKeys, hotkeyLabels } from '@/shared/overlay/overlay-hotkey';
import { cn } from '../ui/cn';
import { KeyCap } from '../ui/hotkey-keys';
import { LiveText } from '../ui/live-text';

export const MODIFIER_CODE = /^(?:Shift|Control|Alt|Meta|OS)(?:Left|Right)?$/;

export interface HotkeyBridge {
  readonly platform: string;
  setHotkeyRecording(recording: boolean): void;
}

type HotkeyRecorderProps = {
  value: string | null;
  onChange: (hotkey: string | null) => void;
  /** What the second button restores; null makes the hotkey optional. */
  defaultValue?: string | null;
  label?: string;
  bridge: HotkeyBridge;
};

export function HotkeyRecorder({
  value,
  onChange,
  defaultValue = DEFAULT_HOTKEY,
  label = 'Panel',
  bridge,
}: HotkeyRecorderProps) {
  const [recording, setRecording] = useState(false);
  const [hint, setHint] = useState<string | null>(null);

  // The app's own hotkeys are released meanwhile, so that they can be pressed here.
  useEffect(() => {
    if (!recording) return;
    bridge.setHotkeyRecording(true);
    return () => bridge.setHotkeyRecording(false);
  }, [recording, bridge]);

  function record(event: KeyboardEvent) {
    if (!recording) return;
    event.preventDefault();
    if (event.repeat) return;
    if (event.code === 'Escape') return setRecording(false);
    const hotkey = hotkeyFromKeys(event);
    if (hotkey) {
      onChange(hotkey);
      setRecording(false);
    } else if (!MODIFIER_CODE.test(event.code)) {
      setHint('Hold Ctrl, Alt, or Shift with it');
    }
  }

  const keys = value === null ? [] : hotkeyLabels(value, bridge.platform);
  return (
    <div className="flex flex-col items-end gap-1">
      <div className="flex items-center gap-1">
        {!recording && value !== defaultValue && (
          <button
            type="button"
            className="rounded-sm px-1.5 py-1 text-faint text-xs transition-colors hover:text-foreground"
            onClick={() => onChange(defaultValue)}
          >
            {defaultValue === null ? 'Clear' : 'Reset'}
          </button>
        )}
        <button
          type="button"
          aria-label={
            recording
              ? 'Recording. Press the new hotkey, or Escape to cancel.'
              : `${label} hotkey: ${keys.join(' ') || 'not set'}. Click to change.`
          }
          className={cn(
            'inline-flex h-11 min-w-24 items-center justify-center gap-1 rounded-md border px-1.5 text-xs transition-colors sm:h-10',
            recording
              ? 'border-primary bg-accent text-accent-foreground'
              : 'border-input bg-control hover:bg-control-hover',
          )}
          onClick={() => {
            setHint(null);
            setRecording(!recording);
          }}
          data-records-keys={recording || undefined}
          onBlur={() => setRecording(false)}
          onKeyDown={record}
        >
          {recording && <span className="text-white motion-safe:animate-pulse">Press keys…</span>}
          {!recording && value === null && <span className="text-muted">Not set</span>}
          {!recording && keys.map((key) => <KeyCap key={key} label={key} />)}
        </button>
      </div>
      <LiveText className="text-[0.6875rem] text-warning">{recording && hint}</LiveText>
    </div>
  );
}
