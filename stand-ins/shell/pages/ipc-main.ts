import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import type { WebFrame } from './web-frame';

type Handler = (event: never, ...values: never[]) => unknown;
type RealIpcMain = Pick<Electron.IpcMain, 'handle' | 'handleOnce' | 'removeHandler'>;

class IpcMain extends EventEmitter implements RealIpcMain {
  readonly handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler) {
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: Handler) {
    this.handle(channel, ((event: never, ...values: never[]) => {
      this.removeHandler(channel);
      return handler(event, ...values);
    }) as Handler);
  }

  removeHandler(channel: string) {
    this.handlers.delete(channel);
  }
}

export const ipcMain = new IpcMain();
// A channel named "error" is a message like any other, not a failure of the emitter.
ipcMain.on('error', () => {});

export interface IpcSender {
  send(channel: string, ...values: unknown[]): void;
}

function eventFrom(sender: IpcSender, frame: WebFrame) {
  return {
    type: 'frame' as const,
    sender,
    senderFrame: frame,
    frameId: frame.routingId,
    processId: frame.processId,
    ports: [],
    preventDefault() {},
    defaultPrevented: false,
    reply: (channel: string, ...values: unknown[]) => sender.send(channel, ...values),
  };
}

export function receiveMessage(
  sender: IpcSender,
  frame: WebFrame,
  channel: string,
  values: unknown[],
) {
  ipcMain.emit(channel, eventFrom(sender, frame), ...values);
}

/** The handler's answer, or the sentence that the asking page gets in its place. */
export async function answerRequest(
  sender: IpcSender,
  frame: WebFrame,
  channel: string,
  values: unknown[],
): Promise<{ failure: string | null; value: unknown }> {
  try {
    const handler = ipcMain.handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    const event = eventFrom(sender, frame);
    return { failure: null, value: await handler(event as never, ...(values as never[])) };
  } catch (error) {
    console.error(`Error occurred in handler for '${channel}':`, error);
    return {
      failure: `Error invoking remote method '${channel}': ${String(error)}`,
      value: undefined,
    };
  }
}
