import type { IpcMainEvent, IpcMainInvokeEvent, WebContents, WebFrameMain } from 'electron';
import { openChannels } from '@/main/system/handle';
import type { RequestChannel, SendChannel } from '@/shared/channels';
import { OVERLAY_WINDOWS, type SenderName } from '@/shared/channels/channel';

const WINDOWS: readonly SenderName[] = ['main', ...OVERLAY_WINDOWS];
const PAGES = { main: 'file:///app/index.html', overlay: 'file:///app/overlay.html' };

export interface TestSender {
  /** A window of the app, or a page that belongs to none of them. */
  window: SenderName | 'stranger';
  /** Where the page went; its own address when absent. */
  address?: string;
  /** Whether a frame inside the page sends, not the page itself. */
  embedded?: boolean;
}

/** Lets a test speak to registered handlers as a page would, checks included, without a shell. */
export function testChannels() {
  const handlers = new Map<string, (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown>();
  const listeners = new Map<string, (event: IpcMainEvent, ...args: unknown[]) => void>();
  const carrier = {
    handle(channel: string, handler: (event: IpcMainInvokeEvent, ...args: unknown[]) => unknown) {
      if (handlers.has(channel)) throw new Error(`${channel} already has a handler.`);
      handlers.set(channel, handler);
    },
    removeHandler: (channel: string) => void handlers.delete(channel),
    on(channel: string, listener: (event: IpcMainEvent, ...args: unknown[]) => void) {
      listeners.set(channel, listener);
      return this as unknown as Electron.IpcMain;
    },
  };

  const pushed: { channel: string; payload: unknown[] }[] = [];
  const pages = WINDOWS.map((name, id) => {
    const page = {
      id,
      mainFrame: { url: name === 'main' ? PAGES.main : PAGES.overlay },
      isDestroyed: () => false,
      isLoading: () => false,
      send: (channel: string, ...payload: unknown[]) => void pushed.push({ channel, payload }),
    };
    return page as unknown as WebContents;
  });

  function eventFrom(sender: SenderName | TestSender) {
    const { window, address, embedded } = typeof sender === 'string' ? { window: sender } : sender;
    const page = pages[WINDOWS.indexOf(window as SenderName)] ?? { id: -1, mainFrame: { url: '' } };
    const frame = { url: address ?? page.mainFrame.url } as WebFrameMain;
    return { sender: embedded ? page : { ...page, mainFrame: frame }, senderFrame: frame };
  }

  return {
    ...openChannels(carrier, { pages: PAGES, nameOf: (id) => WINDOWS[id] ?? null }),
    mainWindow: { webContents: pages[0], isDestroyed: () => false } as Electron.BrowserWindow,
    /** What the main window's page was told. */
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
