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
import type { Request, Send } from '@/shared/channels/channel';
import { maybe, named, type Reader } from '@/shared/readers';
import { type AppWindows, senderChecks } from './sender-checks';

/** Makes clean arguments of what a page sent. */
function argumentsOf(channel: string, readers: readonly Reader<unknown>[]) {
  return named(channel, (values, within) =>
    readers.map((read, step) => read((values as unknown[])[step], { step, within })),
  );
}

/** What carries the messages: the shell's, or in a test one that needs no shell. */
type ChannelCarrier = Pick<IpcMain, 'handle' | 'removeHandler' | 'on'>;

export type Channels = ReturnType<typeof openChannels>;

/** The only way for pages to talk to the main process. */
export function openChannels(messages: ChannelCarrier, windows: AppWindows) {
  const { senderName, refusedSender } = senderChecks(windows);

  /**
   * Answers a request of the pages until the returned function ends that. The handler runs only for
   * the senders that the table of channels names, with arguments that are what their types say.
   */
  function handle<Channel extends RequestChannel>(
    channel: Channel,
    handler: (
      event: IpcMainInvokeEvent,
      ...args: RequestArgs<Channel>
    ) => Answer<Channel> | Promise<Answer<Channel>>,
  ): () => void {
    const { from, args, otherwise }: Request<unknown[], unknown> = REQUESTS[channel];
    const readAll = argumentsOf(channel, args);
    const read = otherwise === undefined ? readAll : maybe(readAll);
    messages.handle(channel, (event, ...values: unknown[]) => {
      const refused = refusedSender(event, from);
      if (refused?.sentence) throw new Error(refused.sentence);
      const clean = refused ? null : read(values);
      return clean ? handler(event, ...(clean as RequestArgs<Channel>)) : (otherwise ?? null);
    });
    return () => messages.removeHandler(channel);
  }

  /** Takes a one-way message of the pages; one that may not come or makes no sense is dropped. */
  function receive<Channel extends SendChannel>(
    channel: Channel,
    listener: (event: IpcMainEvent, ...args: SendArgs<Channel>) => void,
  ): void {
    const { from, args }: Send<unknown[]> = SENDS[channel];
    const read = maybe(argumentsOf(channel, args));
    messages.on(channel, (event, ...values: unknown[]) => {
      const clean = refusedSender(event, from) ? null : read(values);
      if (clean) listener(event, ...(clean as SendArgs<Channel>));
    });
  }

  return { handle, receive, senderName };
}
