import { useState } from 'react';
import { HotkeyRecorder } from '@/renderer/src/overlay-settings/hotkey-recorder';
import { HotkeyKeys } from '@/renderer/src/ui/hotkey-keys';
import { hotkeyLabels } from '@/shared/overlay/overlay-hotkey';
import { Sample } from '../../sample';

export const title = 'Hotkeys';

const bridge = { platform: 'win32', setHotkeyRecording() {} };

function Recorder({ start, optional }: { start: string | null; optional?: boolean }) {
  const [hotkey, setHotkey] = useState(start);
  return (
    <HotkeyRecorder
      bridge={bridge}
      value={hotkey}
      onChange={setHotkey}
      defaultValue={optional ? null : undefined}
    />
  );
}

export default function HotkeysDemo() {
  return (
    <>
      <Sample label="Default">
        <Recorder start="Control+Shift+G" />
      </Sample>
      <Sample label="Changed">
        <Recorder start="Control+Alt+Shift+Command+num5" />
      </Sample>
      <Sample label="Optional">
        <Recorder start="F5" optional />
        <Recorder start={null} optional />
      </Sample>
      <Sample label="In a text">
        <p>
          Press <HotkeyKeys keys={hotkeyLabels('Control+Shift+G', 'darwin')} /> in the game.
        </p>
      </Sample>
    </>
  );
}
