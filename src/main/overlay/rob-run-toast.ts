import { BrowserWindow, screen } from 'electron';
import type { ForegroundWindow } from './facts';
import { displayWith } from './windows/players-display';

export const TOAST_WIDTH = 320;
export const TOAST_HEIGHT = 76;
const MARGIN = 20;
const FOLLOW_MS = 200;
const FINAL_MS = 5500;

export interface ToastText {
  title: string;
  detail: string;
}

/** What is in front, as far as Windows tells. */
export interface Foreground {
  isInFront(target: ForegroundWindow): boolean;
  /** In the screen's own pixels. */
  bounds(target: ForegroundWindow): Electron.Rectangle | null;
}

const page = ({ title, detail }: ToastText) => `<!doctype html>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
<title>${title}</title>
<style>
  body {
    margin: 0;
    height: 100vh;
    box-sizing: border-box;
    padding: 0 16px;
    display: flex;
    flex-direction: column;
    justify-content: center;
    gap: 4px;
    overflow: hidden;
    background: #1a1c23;
    color: #f2f3f5;
    font: 13px/1.3 system-ui, sans-serif;
  }
  p { margin: 0; color: #b5bac1; font-size: 12px; }
</style>
<strong role="status">${title}</strong>
<p>${detail}</p>`;

/** Where the toast goes: beside the window that it is about, else on the main display. */
function toastPlace(around: Electron.Rectangle | null): Electron.Rectangle {
  const display = around ? displayWith(around) : screen.getPrimaryDisplay();
  const { x, y, width } = display.workArea;
  return {
    x: x + width - TOAST_WIDTH - MARGIN,
    y: y + MARGIN,
    width: TOAST_WIDTH,
    height: TOAST_HEIGHT,
  };
}

/** One small notice at a time, over a game that the player doesn't leave for it. */
export function captureToast({ isInFront, bounds }: Foreground) {
  let current: { window: BrowserWindow; timers: NodeJS.Timeout[] } | null = null;

  function close() {
    const closing = current;
    current = null;
    closing?.timers.forEach(clearTimeout);
    if (closing && !closing.window.isDestroyed()) closing.window.destroy();
  }

  /** A final toast closes by itself; the others are replaced by one. */
  function show(target: ForegroundWindow | null, text: ToastText, final: boolean) {
    close();
    const around = target && isInFront(target) ? bounds(target) : null;
    const follows = around ? target : null;
    if (!follows && !final) return;

    const window = new BrowserWindow({
      ...toastPlace(around),
      show: false,
      frame: false,
      focusable: false,
      alwaysOnTop: true,
      skipTaskbar: true,
      resizable: false,
      backgroundColor: '#1a1c23',
      webPreferences: { javascript: false, sandbox: true, contextIsolation: true },
    });
    window.setAlwaysOnTop(true, 'screen-saver');
    window.setIgnoreMouseEvents(true);
    const toast = { window, timers: [] as NodeJS.Timeout[] };
    current = toast;
    const closeThis = () => {
      if (current === toast) close();
    };
    const closeWhenLeft = () => {
      if (follows && !isInFront(follows)) closeThis();
    };
    if (follows) toast.timers.push(setInterval(closeWhenLeft, FOLLOW_MS));
    if (final) toast.timers.push(setTimeout(closeThis, FINAL_MS));
    window.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(page(text))}`).then(() => {
      closeWhenLeft();
      if (current === toast) window.showInactive();
    }, closeThis);
  }

  return { show, close };
}
