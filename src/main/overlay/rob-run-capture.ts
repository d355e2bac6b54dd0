import { type BrowserWindow, desktopCapturer, globalShortcut } from 'electron';
import { robRunProcessMatch } from '@/main/games/running-games';
import {
  canObserveForegroundWindow,
  foregroundWindow,
  foregroundWindowBounds,
} from '@/main/overlay/input/foreground-window';
import type { ReportCapture } from '@/main/overlay/report-capture-channels';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import { ROB_RUN_CAPTURE_HOTKEY } from '@/shared/capture/rob-run-capture';
import type { CaptureOutcome } from '@/shared/channels/app';
import type { ForegroundWindow } from './facts';
import { captureToast, type ToastText } from './rob-run-toast';

const CAPTURE_TIMEOUT_MS = 60_000;
const MAX_FRAME_BYTES = 12_000_000;
const MOST_PIXELS = { width: 3840, height: 2160 };

const CAPTURE_MESSAGES: Record<CaptureOutcome, ToastText> = {
  ready: { title: 'Results ready to review', detail: 'Open Guild → Reports in Vantor.' },
  empty: { title: 'No clan results found', detail: "Reports read the What's New feed." },
  unreadable: { title: 'Screenshot could not be read', detail: 'Try capturing again.' },
};

const UNCHECKED: ToastText = {
  title: "Couldn't check the game window",
  detail: 'Try again, or upload in Reports.',
};

const REFUSAL_MESSAGES = {
  foreground_unrecognized_exe: {
    title: 'Switch to VUD ODO first',
    detail: 'Hotkey capture only reads the VUD ODO window.',
  },
  foreground_unavailable: UNCHECKED,
  process_lookup_failed: UNCHECKED,
  game_window_changed: {
    title: 'VUD ODO lost focus',
    detail: 'Keep VUD ODO in front and try again.',
  },
} satisfies Record<string, ToastText>;

const READING: ToastText = {
  title: 'Reading clan results',
  detail: 'Recognizing the captured game frame on this device.',
};

type Refusal = keyof typeof REFUSAL_MESSAGES;

interface Capture {
  id: number;
  target: ForegroundWindow;
  timeout: NodeJS.Timeout;
  restoreThrottling?: () => void;
}

/** What Windows tells of the window in front. */
const windowsForeground = {
  canObserve: () => process.platform === 'win32' && canObserveForegroundWindow(),
  window: foregroundWindow,
  bounds: foregroundWindowBounds,
  match: (processId: number) => robRunProcessMatch(processId),
};

/** The picture of one window among those of all. */
export function robRunCaptureSource<Source extends { id: string }>(
  sources: readonly Source[],
  handle: bigint,
): Source | undefined {
  return sources.find(({ id }) => id.split(':', 2).join(':') === `window:${handle}`);
}

/** Keeps a page that nobody sees at full speed; the answer undoes it. */
function wakePage({ webContents: page }: BrowserWindow) {
  const before = page.getBackgroundThrottling();
  page.setBackgroundThrottling(false);
  return () => {
    if (!page.isDestroyed()) page.setBackgroundThrottling(before);
  };
}

/** Takes a picture of VUD ODO at the press of a key and has the main window's page read it. */
export function robRunCapture(
  mainWindow: () => BrowserWindow | null,
  foreground = windowsForeground,
): ReportCapture & { isArmed(): boolean } {
  let armed = false;
  let sequence = 0;
  let current: Capture | null = null;

  const isInFront = (target: ForegroundWindow) => {
    const front = foreground.window();
    return front?.handle === target.handle && front.processId === target.processId;
  };
  const toast = captureToast({ isInFront, bounds: ({ handle }) => foreground.bounds(handle) });

  function drop() {
    const dropped = current;
    current = null;
    clearTimeout(dropped?.timeout);
    dropped?.restoreThrottling?.();
  }

  function complete(id: number, outcome: CaptureOutcome) {
    if (current?.id !== id) return false;
    const { target } = current;
    drop();
    toast.show(target, CAPTURE_MESSAGES[outcome], true);
    return true;
  }

  function refuse(target: ForegroundWindow | null, reason: Refusal) {
    drop();
    console.warn(`[rob-run-capture] refused: ${reason}`);
    toast.show(target, REFUSAL_MESSAGES[reason], true);
  }

  /** After every wait the capture may have ended, and the player may have gone elsewhere. */
  async function capture(window: BrowserWindow, started: Capture, capturedAt: number) {
    const { id, target } = started;
    const match = await foreground.match(target.processId).catch(() => 'not_found' as const);
    if (current !== started) return;
    if (match === 'unrecognized_exe') return refuse(target, 'foreground_unrecognized_exe');
    if (match === 'not_found') return refuse(target, 'process_lookup_failed');
    if (!isInFront(target)) return refuse(target, 'game_window_changed');

    // It must not be in the picture.
    toast.close();
    const sources = await desktopCapturer.getSources({
      types: ['window'],
      thumbnailSize: MOST_PIXELS,
    });
    if (current !== started) return;
    if (!hasLivePage(window)) return drop();
    if (!isInFront(target)) return refuse(target, 'game_window_changed');

    const picture = robRunCaptureSource(sources, target.handle)?.thumbnail;
    const png = picture && !picture.isEmpty() ? picture.toPNG() : null;
    if (!png || png.length > MAX_FRAME_BYTES) {
      complete(id, 'unreadable');
      return;
    }
    toast.show(target, READING, false);
    started.restoreThrottling = wakePage(window);
    sendToPage(window, 'rob-run:capture-frame', { id, capturedAt, png });
  }

  function captureForeground() {
    const window = mainWindow();
    if (!armed || current || !hasLivePage(window)) return;
    const target = foreground.window();
    if (!target) {
      refuse(null, 'foreground_unavailable');
      return;
    }
    sequence += 1;
    const id = sequence;
    const timeout = setTimeout(() => complete(id, 'unreadable'), CAPTURE_TIMEOUT_MS);
    current = { id, target, timeout };
    capture(window, current, Date.now()).catch((error) => {
      console.warn('[rob-run-capture] failed', error);
      complete(id, 'unreadable');
    });
  }

  return {
    arm() {
      if (!foreground.canObserve()) return 'unavailable';
      armed ||= globalShortcut.register(ROB_RUN_CAPTURE_HOTKEY, captureForeground);
      return armed ? 'armed' : 'shortcut_taken';
    },

    disarm() {
      if (!armed) return;
      armed = false;
      globalShortcut.unregister(ROB_RUN_CAPTURE_HOTKEY);
      drop();
      toast.close();
    },

    complete,
    isArmed: () => armed,
  };
}
