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
import { type AppWindows, senderChecks } from './sender-checks';

function rebuilt(rebuild: readonly Rebuild<unknown>[], values: unknown[]): unknown[] {
  return rebuild.map((argument, index) => argument(values[index]));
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
    const { from, rebuild, otherwise }: Request<unknown[], unknown> = REQUESTS[channel];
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
  function receive<Channel extends SendChannel>(
    channel: Channel,
    listener: (event: IpcMainEvent, ...args: SendArgs<Channel>) => void,
  ): void {
    const { from, rebuild }: Send<unknown[]> = SENDS[channel];
    messages.on(channel, (event, ...values: unknown[]) => {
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

  return { handle, receive, senderName };
}
