/** 50 MiB. */
export const FRAME_RECORDING_MAX_BYTES = 52_428_800;

export interface FrameRecordingStatus {
  /** Recording is switched on; frames are written while a capture runs. */
  enabled: boolean;
  active: boolean;
  /** The name of the current or last file. */
  file: string | null;
  bytes: number;
  frames: number;
  maxBytes: number;
  limitReached: boolean;
  /** The collector's word for what stopped the last recording. */
  error: string | null;
}

export const idleRecording: FrameRecordingStatus = {
  enabled: false,
  active: false,
  file: null,
  bytes: 0,
  frames: 0,
  maxBytes: FRAME_RECORDING_MAX_BYTES,
  limitReached: false,
  error: null,
};

/** Names a recording after the local time; a taken name gets a number. */
export function frameRecordingFileName(date: Date, isTaken: (name: string) => boolean): string {
  const digits = (value: number, length = 2) => String(value).padStart(length, '0');
  const day = digits(date.getFullYear(), 4) + digits(date.getMonth() + 1) + digits(date.getDate());
  const time = digits(date.getHours()) + digits(date.getMinutes()) + digits(date.getSeconds());
  const stem = `aion2-frames-${day}-${time}`;
  let name = `${stem}.ndjson`;
  for (let copy = 2; isTaken(name); copy++) name = `${stem}-${copy}.ndjson`;
  return name;
}
