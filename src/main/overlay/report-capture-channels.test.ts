import { beforeEach, expect, test, vi } from 'vitest';
import { testChannels } from '../../../tests/support/channel-tester';
import { registerReportCaptureChannels } from './report-capture-channels';

vi.mock('electron', () => ({ app: {} }));

const capture = {
  arm: vi.fn(() => 'armed' as const),
  disarm: vi.fn(),
  complete: vi.fn(() => true),
};
let signedIn: boolean;
let pages: ReturnType<typeof testChannels>;

beforeEach(() => {
  vi.clearAllMocks();
  signedIn = true;
  pages = testChannels();
  registerReportCaptureChannels(pages, capture, () => signedIn);
});

test('only a signed-in player arms the capture', async () => {
  const arm = (armed: unknown) => pages.request('main', 'rob-run:capture-armed', armed);
  expect(await arm(true)).toEqual({ state: 'armed' });
  expect(await arm('true')).toEqual({ state: 'signed_out' });
  signedIn = false;
  expect(await arm(true)).toEqual({ state: 'signed_out' });
  expect(capture.arm).toHaveBeenCalledOnce();
  expect(capture.disarm).toHaveBeenCalledTimes(2);
});

test('only the main page reports an outcome, in the words that there are', async () => {
  const report = (...args: unknown[]) => pages.request('main', 'rob-run:capture-outcome', ...args);
  expect(await report(1, 'ready')).toBe(true);
  expect(await report('1', 'ready')).toBe(false);
  expect(await report(1, 'done')).toBe(false);
  await expect(pages.request('toolbar', 'rob-run:capture-outcome', 1, 'ready')).rejects.toThrow(
    'Addon access is only available in the main app window.',
  );
  expect(capture.complete).toHaveBeenCalledExactlyOnceWith(1, 'ready');
});
