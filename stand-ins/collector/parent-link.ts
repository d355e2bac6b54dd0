import type { CollectorCommand } from '@/shared/capture/aion2-collector-protocol';

/** How a utility process of the desktop shell talks to the main process. */
interface ParentPort {
  on(event: 'message', listener: (event: { data: CollectorCommand }) => void): unknown;
  postMessage(message: unknown): void;
}

export interface CollectorRecord {
  kind: string;
  [field: string]: unknown;
}

export interface ParentLink {
  /** Settles when the record is on its way, so that a slow reader slows the sender down. */
  send(record: CollectorRecord): Promise<void>;
  receive(listener: (command: CollectorCommand) => void): void;
}

/** The main process, whichever way it started this one. */
export function parentLink(): ParentLink {
  const port = (process as unknown as { parentPort?: ParentPort }).parentPort;
  if (port) {
    return {
      async send(record) {
        port.postMessage({ protocol: 1, ...record });
        await new Promise(setImmediate);
      },
      receive: (listener) => void port.on('message', ({ data }) => listener(data)),
    };
  }
  // Without the app there is nobody to capture for.
  process.on('disconnect', () => process.exit());
  return {
    send: (record) =>
      new Promise((resolve) => {
        if (process.connected) process.send?.({ protocol: 1, ...record }, () => resolve());
        else resolve();
      }),
    receive: (listener) => void process.on('message', listener),
  };
}
