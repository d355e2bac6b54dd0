import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { VantorBridge } from '@/bridge/api';
import { extractErrorMessage } from '@/lib/error-message-utils';
import type { FrameRecordingStatus } from '@/shared/capture/aion2-frame-recording';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import { localeNumber } from '../ui/locale';

export type RecordingBridge = Pick<
  VantorBridge,
  'getAion2FrameRecording' | 'setAion2FrameRecording'
>;

const RECORDING_REFRESH_MS = 1000;
const IDLE_REFRESH_MS = 5000;
const MIB = 1024 * 1024;

function recordingLine(status: FrameRecordingStatus): string {
  const { enabled, active, file, bytes, frames, limitReached, error } = status;
  if (error) return error;
  if (limitReached) return '50 MiB limit reached. Start a new one.';
  if (active) {
    return `Recording · ${localeNumber(frames)} frames · ${(bytes / MIB).toFixed(1)} MiB`;
  }
  if (enabled) return 'Waiting for the game';
  // The file only comes with its first frame.
  return file && frames > 0 ? `Saved to Desktop: ${file}` : 'Admin only · saves to your Desktop';
}

function dotClass({ enabled, active }: FrameRecordingStatus) {
  if (active) return 'bg-destructive';
  return enabled ? 'bg-warning' : 'bg-faint';
}

export function CombatRecording({ bridge }: { bridge: RecordingBridge }) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const {
    data: status,
    isError,
    refetch,
  } = useQuery({
    queryKey: ['aion2', 'frame-recording'],
    queryFn: () => bridge.getAion2FrameRecording(),
    retry: false,
    refetchInterval: ({ state }) => (state.data?.enabled ? RECORDING_REFRESH_MS : IDLE_REFRESH_MS),
  });
  if (isError || !status?.available) return null;

  async function toggle(enabled: boolean) {
    setBusy(true);
    setError(null);
    try {
      await bridge.setAion2FrameRecording(enabled);
      await refetch();
    } catch (cause) {
      setError(extractErrorMessage(cause) || 'Could not change combat recording.');
    }
    setBusy(false);
  }

  const warning = error !== null || status.error !== null || status.limitReached;
  return (
    <div className="flex min-h-12 items-center gap-3 px-3.5 py-2">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2 text-sm">
          Extended recording
          <span aria-hidden className={cn('size-1.5 rounded-full', dotClass(status))} />
        </div>
        <Tip content="Complete game frames, up to 50 MiB. They can contain character names. Never backed up or uploaded.">
          <p className={cn('truncate text-xs leading-5', warning ? 'text-warning' : 'text-faint')}>
            {error ?? recordingLine(status)}
          </p>
        </Tip>
      </div>
      <Button
        size="sm"
        variant={status.enabled ? 'destructive' : 'outline'}
        disabled={busy}
        onClick={() => void toggle(!status.enabled)}
      >
        {status.enabled ? 'Stop' : 'Record'}
      </Button>
    </div>
  );
}
