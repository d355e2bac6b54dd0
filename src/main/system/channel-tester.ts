import type { IpcMainEvent, IpcMainInvokeEvent, WebContents, WebFrameMain } from 'electron';
import { appState } from '@/main/app/app-state';
import type { Overlay } from '@/main/overlay/overlay';
import type { RequestChannel, SendChannel } from '@/shared/channels';
import { OVERLAY_WINDOWS, type SenderName } from '@/shared/channels/channel';
import { openChannels } from './handle';

const WINDOWS: readonly SenderName[] = ['main', ...OVERLAY_WINDOWS];

export interface TestSender {
  /** A window of the app, or a page that belongs to none of them. */
  window: SenderName | 'stranger';
  /** Where the page went; its own address when absent. */
  address?: string;
  /** Whether a frame inside the page sends, not the page itself. */
  embedded?: boolean;
}

/**
 * Lets a test speak to registered handlers as a page would, checks included, without a shell. Make
 * it before registering; it fills in the app's windows.
 */
export function testChannels() {
  const handlers = new Map<string, (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown>();
  const listeners = new Map<string, (event: IpcMainEvent, ...args: unknown[]) => void>();
  openChannels({
    handle(channel, handler) {
      if (handlers.has(channel)) throw new Error(`${channel} already has a handler.`);
      handlers.set(channel, handler);
    },
    removeHandler: (channel) => void handlers.delete(channel),
    on(channel, listener) {
      listeners.set(channel, listener);
      return this as Electron.IpcMain;
    },
  });

  const pushed: { channel: string; payload: unknown[] }[] = [];
  const pages = WINDOWS.map((name, id) => {
    const address = name === 'main' ? appState.vantorPages.main : appState.vantorPages.overlay;
    const page = {
      id,
      mainFrame: { url: address },
      isDestroyed: () => false,
      isLoading: () => false,
      send: (channel: string, ...payload: unknown[]) => void pushed.push({ channel, payload }),
    };
    return page as unknown as WebContents;
  });
  appState.mainWindow = {
    webContents: pages[0],
    isDestroyed: () => false,
  } as Electron.BrowserWindow;
  const windowName = (id: number) => OVERLAY_WINDOWS[id - 1] ?? null;
  appState.overlay = { windowName } as Overlay;

  function eventFrom(sender: SenderName | TestSender) {
    const { window, address, embedded } = typeof sender === 'string' ? { window: sender } : sender;
    const page = pages[WINDOWS.indexOf(window as SenderName)] ?? { id: -1, mainFrame: { url: '' } };
    const frame = { url: address ?? page.mainFrame.url } as WebFrameMain;
    return { sender: embedded ? page : { ...page, mainFrame: frame }, senderFrame: frame };
  }

  return {
    /** What the app's pages were told. */
    pushed,
    async request(sender: SenderName | TestSender, channel: RequestChannel, ...args: unknown[]) {
      const handler = handlers.get(channel);
      if (!handler) throw new Error(`${channel} has no handler.`);
      return handler(eventFrom(sender) as IpcMainInvokeEvent, ...args);
    },
    send(sender: SenderName | TestSender, channel: SendChannel, ...args: unknown[]) {
      listeners.get(channel)?.(eventFrom(sender) as IpcMainEvent, ...args);
    },
  };
}
