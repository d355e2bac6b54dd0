import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import type {
  FrameRecorder,
  FrameRecorderProgress,
} from '@/shared/capture/aion2-collector-protocol';
import {
  FRAME_RECORDING_MAX_BYTES,
  type FrameRecordingStatus,
  frameRecordingFileName,
  idleRecording,
} from '@/shared/capture/aion2-frame-recording';
import { lineUpTo, made, maybe, named, record } from '@/shared/readers';

type Metadata = Omit<FrameRecorder['metadata'], 'appVersion'>;

export interface FrameRecordingOptions {
  appVersion: string;
  /** Where the recordings go. It may be out of reach, and is only asked for when one begins. */
  directory(): string;
  applyRecorder(recorder: FrameRecorder | null): void;
  publish(status: FrameRecordingStatus): void;
  log(event: string, fields: object): void;
}

export type FrameRecording = ReturnType<typeof installFrameRecording>;

const UNKNOWN: Metadata = { region: 'unknown', gameBuild: 'unknown' };
const MAX_METADATA = 80;

/** Lets the collector write down the game's frames, one file for each time it is switched on. */
export function installFrameRecording(options: FrameRecordingOptions) {
  const { appVersion, applyRecorder, publish, log } = options;
  let recorder: FrameRecorder | null = null;
  let status = idleRecording;

  function change(next: Partial<FrameRecordingStatus>) {
    status = { ...status, ...next };
    publish(status);
    return status;
  }

  function record(next: FrameRecorder | null) {
    recorder = next;
    applyRecorder(next);
  }

  function start(metadata: Metadata) {
    const directory = options.directory();
    const isTaken = (name: string) => name === status.file || existsSync(join(directory, name));
    const file = frameRecordingFileName(new Date(), isTaken);
    record({
      metadata: { appVersion, ...metadata },
      path: join(directory, file),
      maxBytes: FRAME_RECORDING_MAX_BYTES,
    });
    log('frame-recording-start', { file, maxBytes: FRAME_RECORDING_MAX_BYTES });
    return change({ ...idleRecording, enabled: true, file });
  }

  function stop() {
    const { file, bytes, frames } = status;
    record(null);
    log('frame-recording-stop', { file, bytes, frames });
    return change({ enabled: false, active: false });
  }

  return {
    recording: () => status,

    setEnabled(enabled: boolean, metadata = UNKNOWN): FrameRecordingStatus {
      if (enabled === status.enabled) return status;
      return enabled ? start(metadata) : stop();
    },

    updateProgress({ active, bytes, frames, error, limitReached }: FrameRecorderProgress): void {
      const { file } = status;
      if (!recorder) {
        if (file) change({ active, bytes, frames });
        return;
      }
      const written = { file, bytes, frames };
      const { maxBytes } = recorder;
      if (!active && (limitReached || bytes >= maxBytes)) {
        record(null);
        log('frame-recording-limit', { ...written, maxBytes });
        change({ bytes, frames, enabled: false, active: false, limitReached: true });
      } else if (error) {
        record(null);
        log('frame-recording-error', { ...written, error });
        change({ bytes, frames, enabled: false, active: false, error });
      } else {
        if (active !== status.active) {
          log(active ? 'frame-recording-writing' : 'frame-recording-paused', written);
        }
        change({ bytes, frames, active });
      }
    },
  };
}

const metadataWord = made(lineUpTo(MAX_METADATA), (word) => word.trim() || 'unknown');
const recordingMetadata = maybe(
  named('recording', record({ region: metadataWord, gameBuild: metadataWord })),
);

/** `region` names where the player's character lives, as far as the collector knows. */
export function registerFrameRecordingChannels(
  { handle }: Channels,
  { requireMeterAccess, mayRecordFrames }: Account,
  recording: FrameRecording,
  region: () => string,
) {
  handle('aion2:frame-recording', (_event, enabled, metadata) => {
    requireMeterAccess();
    if (typeof enabled !== 'boolean') throw new Error('Invalid frame recording request');
    if (enabled && !mayRecordFrames()) {
      throw new Error('The combat log is for the Brevane team.');
    }
    const described =
      metadata === undefined ? { ...UNKNOWN, region: region() } : recordingMetadata(metadata);
    if (!described) throw new Error('Invalid recording metadata');
    return recording.setEnabled(enabled, described);
  });
  handle('aion2:frame-recording-status', () => {
    requireMeterAccess();
    return { ...recording.recording(), available: mayRecordFrames() };
  });
}
