import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FRAME_RECORDING_MAX_BYTES, idleRecording } from '@/shared/capture/aion2-frame-recording';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import {
  type FrameRecording,
  installFrameRecording,
  registerFrameRecordingChannels,
} from './aion2-frame-recording';

const applyRecorder = vi.fn();
const publish = vi.fn();
const log = vi.fn();
let directory = '';
let recording: FrameRecording;

const written = { active: true, bytes: 100, frames: 2, error: null, limitReached: false };

beforeEach(() => {
  vi.clearAllMocks();
  vi.useFakeTimers({ now: new Date(2026, 6, 4, 9, 5, 6), toFake: ['Date'] });
  directory = mkdtempSync(join(tmpdir(), 'desktop-'));
  onTestFinished(() => {
    vi.useRealTimers();
    rmSync(directory, { recursive: true });
  });
  recording = installFrameRecording({
    appVersion: '1.2.3',
    directory: () => directory,
    applyRecorder,
    publish,
    log,
  });
});

test('every recording gets a file of its own', () => {
  writeFileSync(join(directory, 'aion2-frames-20260704-090506.ndjson'), '');
  const first = recording.setEnabled(true);
  expect(first).toEqual({
    ...idleRecording,
    enabled: true,
    file: 'aion2-frames-20260704-090506-2.ndjson',
  });
  expect(recording.setEnabled(true)).toBe(first);
  expect(applyRecorder.mock.calls).toEqual([
    [
      {
        metadata: { appVersion: '1.2.3', region: 'unknown', gameBuild: 'unknown' },
        path: join(directory, first.file!),
        maxBytes: FRAME_RECORDING_MAX_BYTES,
      },
    ],
  ]);
  recording.updateProgress(written);
  expect(recording.setEnabled(false)).toMatchObject({
    file: first.file,
    bytes: 100,
    active: false,
  });
  expect(applyRecorder).toHaveBeenLastCalledWith(null);
  expect(recording.setEnabled(true).file).toBe('aion2-frames-20260704-090506-3.ndjson');
});

test('a folder that is out of reach matters to nobody who records nothing', () => {
  const gone = installFrameRecording({
    appVersion: '1.2.3',
    directory() {
      throw new Error("Failed to get 'desktop' path");
    },
    applyRecorder,
    publish,
    log,
  });
  expect(gone.recording()).toBe(idleRecording);
  expect(() => gone.setEnabled(true)).toThrow("Failed to get 'desktop' path");
  expect(gone.recording()).toBe(idleRecording);
});

test.each([
  ['at the cap', { active: false, bytes: FRAME_RECORDING_MAX_BYTES }, { limitReached: true }],
  ['when the collector says so', { active: false, limitReached: true }, { limitReached: true }],
  ['on an error', { error: 'disk-full' }, { error: 'disk-full' }],
])('a recording ends %s', (_when, progress, outcome) => {
  recording.setEnabled(true);
  recording.updateProgress({ ...written, bytes: FRAME_RECORDING_MAX_BYTES });
  expect(recording.recording()).toMatchObject({ enabled: true, active: true });
  recording.updateProgress({ ...written, ...progress });
  expect(recording.recording()).toMatchObject({ enabled: false, active: false, ...outcome });
  expect(applyRecorder).toHaveBeenLastCalledWith(null);
  expect(publish).toHaveBeenLastCalledWith(recording.recording());
});

test('pages switch it on for the team only', async () => {
  const pages = testChannels();
  const account = testAccount();
  registerFrameRecordingChannels(pages, account, recording, () => 'eu');
  const set = (...args: unknown[]) => pages.request('main', 'aion2:frame-recording', ...args);
  await expect(set(true)).rejects.toThrow('Sign in to Brevane to use your damage HUD.');
  account.updateSession(sessionOf('mira'));
  await expect(set(true)).rejects.toThrow('The combat log is for the Brevane team.');
  account.updateSession(sessionOf('mira', true));
  await expect(set('yes')).rejects.toThrow('Invalid frame recording request');
  for (const wrong of [null, [], { region: 'eu' }, { region: 'a\nb', gameBuild: '' }]) {
    await expect(set(true, wrong)).rejects.toThrow('Invalid recording metadata');
  }
  await set(true, { region: ' eu ', gameBuild: '  ' });
  const metadata = { appVersion: '1.2.3', region: 'eu', gameBuild: 'unknown' };
  expect(applyRecorder).toHaveBeenLastCalledWith(expect.objectContaining({ metadata }));
  expect(await pages.request('main', 'aion2:frame-recording-status')).toMatchObject({
    available: true,
    enabled: true,
  });
  expect(existsSync(join(directory, recording.recording().file!))).toBe(false);
});
