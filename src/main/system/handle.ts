import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import {
  type Answer,
  REQUESTS,
  type RequestArgs,
  type RequestChannel,
  SENDS,
  type SendArgs,
  type SendChannel,
} from '@/shared/channels';
import type { Rebuild, Request, Send } from '@/shared/channels/channel';
import { refusedSender } from './sender-checks';

type ChannelCarrier = Pick<IpcMain, 'handle' | 'removeHandler' | 'on'>;

let carrier: ChannelCarrier | null = null;

/** Names what carries the messages: the shell's, or in a test one that needs no shell. */
export function openChannels(messages: ChannelCarrier): void {
  carrier = messages;
}

function opened(): ChannelCarrier {
  if (!carrier) throw new Error('Open the channels before registering a handler.');
  return carrier;
}

function rebuilt(rebuild: readonly Rebuild<unknown>[], values: unknown[]): unknown[] {
  return rebuild.map((argument, index) => argument(values[index]));
}

/**
 * Answers a request of the pages until the returned function ends that. The handler runs only for
 * the senders that the table of channels names, with arguments that are what their types say.
 */
export function handle<Channel extends RequestChannel>(
  channel: Channel,
  handler: (
    event: IpcMainInvokeEvent,
    ...args: RequestArgs<Channel>
  ) => Answer<Channel> | Promise<Answer<Channel>>,
): () => void {
  const { from, rebuild, otherwise }: Request<unknown[], unknown> = REQUESTS[channel];
  const messages = opened();
  messages.handle(channel, (event, ...values: unknown[]) => {
    const refused = refusedSender(event, from);
    if (refused?.sentence) throw new Error(refused.sentence);
    if (refused) return otherwise ?? null;

    let args: unknown[];
    try {
      args = rebuilt(rebuild, values);
    } catch (error) {
      if (otherwise === undefined) throw error;
      return otherwise;
    }
    return handler(event, ...(args as RequestArgs<Channel>));
  });
  return () => messages.removeHandler(channel);
}

/** Takes a one-way message of the pages; one that may not come or makes no sense is dropped. */
export function receive<Channel extends SendChannel>(
  channel: Channel,
  listener: (event: IpcMainEvent, ...args: SendArgs<Channel>) => void,
): void {
  const { from, rebuild }: Send<unknown[]> = SENDS[channel];
  opened().on(channel, (event, ...values: unknown[]) => {
    if (refusedSender(event, from)) return;
    let args: unknown[];
    try {
      args = rebuilt(rebuild, values);
    } catch {
      return;
    }
    listener(event, ...(args as SendArgs<Channel>));
  });
}
