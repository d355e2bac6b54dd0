import type { Channels } from '@/main/system/handle';
import type { CaptureOutcome } from '@/shared/channels/app';

/** The hotkey that captures a game window for the main window's page to read. */
export interface ReportCapture {
  arm(): 'armed' | 'shortcut_taken' | 'unavailable';
  disarm(): void;
  /** Ends the capture with this id; false when it isn't the one in progress. */
  complete(id: number, outcome: CaptureOutcome): boolean;
}

export function registerReportCaptureChannels(
  { handle }: Channels,
  capture: ReportCapture,
  maySend: () => boolean,
) {
  handle('rob-run:capture-armed', (_event, armed) => {
    if (armed && maySend()) return { state: capture.arm() };
    capture.disarm();
    return { state: 'signed_out' as const };
  });
  handle('rob-run:capture-outcome', (_event, id, outcome) => capture.complete(id, outcome));
}
