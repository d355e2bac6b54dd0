import { EventEmitter } from 'node:events';
import type Electron from 'electron';

type Handler = (event: never, ...values: never[]) => unknown;
type RealIpcMain = Pick<Electron.IpcMain, 'handle' | 'removeHandler'>;

class IpcMain extends EventEmitter implements RealIpcMain {
  readonly handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler) {
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  removeHandler(channel: string) {
    this.handlers.delete(channel);
  }
}

export const ipcMain = new IpcMain();
// A channel named "error" is a message like any other, not a failure of the emitter.
ipcMain.on('error', () => {});

/** A frame as the browser reports it: the same object while it shows other pages. */
export interface PageFrame {
  url: string;
}

export function receiveMessage(
  sender: object,
  senderFrame: PageFrame,
  channel: string,
  values: unknown[],
) {
  ipcMain.emit(channel, { sender, senderFrame }, ...values);
}

/** The handler's answer, or the sentence that the asking page gets in its place. */
export async function answerRequest(
  sender: object,
  senderFrame: PageFrame,
  channel: string,
  values: unknown[],
): Promise<{ failure: string | null; value: unknown }> {
  try {
    const handler = ipcMain.handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    const event = { sender, senderFrame } as never;
    return { failure: null, value: await handler(event, ...(values as never[])) };
  } catch (error) {
    console.error(`Error occurred in handler for '${channel}':`, error);
    return {
      failure: `Error invoking remote method '${channel}': ${String(error)}`,
      value: undefined,
    };
  }
}
