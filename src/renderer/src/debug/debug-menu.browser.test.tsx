import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type FrameRecordingStatus, idleRecording } from '@/shared/capture/aion2-frame-recording';
import { CombatRecording } from './combat-recording';
import { DebugLogRow } from './debug-log-row';

function show(rows: ReactNode) {
  return render(<QueryClientProvider client={new QueryClient()}>{rows}</QueryClientProvider>);
}

function recorder(status: Partial<FrameRecordingStatus & { available: boolean }>) {
  return {
    getAion2FrameRecording: vi.fn(async () => ({ ...idleRecording, available: true, ...status })),
    setAion2FrameRecording: vi.fn(async () => idleRecording),
  };
}

test.each<[Partial<FrameRecordingStatus>, string, string]>([
  [{}, 'Admin only · saves to your Desktop', 'Record'],
  [{ enabled: true }, 'Waiting for the game', 'Stop'],
  [
    { enabled: true, active: true, frames: 1_234_567, bytes: 12 * 1024 * 1024 },
    'Recording · 1,234,567 frames · 12.0 MiB',
    'Stop',
  ],
  [{ file: 'frames.ndjson', frames: 1 }, 'Saved to Desktop: frames.ndjson', 'Record'],
  [{ file: 'frames.ndjson' }, 'Admin only · saves to your Desktop', 'Record'],
  [
    { file: 'frames.ndjson', limitReached: true },
    '50 MiB limit reached. Start a new one.',
    'Record',
  ],
])('a recording that is %j reads "%s"', async (status, line, button) => {
  await show(<CombatRecording bridge={recorder(status)} />);
  await expect.element(page.getByText(line)).toBeVisible();
  await expect.element(page.getByRole('button', { name: button })).toBeEnabled();
});

test('a refused recording gives the reason and nothing of the channel', async () => {
  const bridge = recorder({});
  bridge.setAion2FrameRecording.mockRejectedValueOnce(new Error('Not for you.'));
  await show(<CombatRecording bridge={bridge} />);
  await page.getByRole('button', { name: 'Record' }).click();
  await expect.element(page.getByText('Not for you.', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Record' }).click();
  await expect.element(page.getByText('Admin only · saves to your Desktop')).toBeVisible();
});

test('the debug log shows its newest line first', async () => {
  const bridge = {
    debugLogTail: vi.fn(async () => ({ enabled: true, path: '', lines: ['first', 'second'] })),
    revealDebugLog: vi.fn(() => Promise.reject(new Error('no file manager'))),
    recordFeatureUse: vi.fn(),
  };
  await show(<DebugLogRow bridge={bridge} />);
  await page.getByRole('button', { name: 'Show' }).click();
  const log = page.getByRole('region', { name: 'Debug log, newest first' });
  await expect.element(log).toHaveTextContent(/^second\s+first$/);
  await page.getByRole('button', { name: 'Open file' }).click();
  await expect.element(page.getByText('Could not open the log file.')).toBeVisible();
  expect(bridge.recordFeatureUse).not.toHaveBeenCalled();
});
