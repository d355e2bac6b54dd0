import { ipcRenderer } from 'electron';
import type {
  Answer,
  PushChannel,
  Pushes,
  RequestArgs,
  RequestChannel,
  SendArgs,
  SendChannel,
} from '@/shared/channels';
import { listen } from './listen';

/** What Electron puts before the reason of a request that failed. */
const AROUND_REASON = /^Error invoking remote method '[^']*': (Error: )?/;

export function request<Channel extends RequestChannel>(channel: Channel) {
  return async (...args: RequestArgs<Channel>): Promise<Answer<Channel>> => {
    try {
      return await ipcRenderer.invoke(channel, ...args);
    } catch (cause) {
      const text = cause instanceof Error ? cause.message : String(cause);
      throw new Error(text.replace(AROUND_REASON, ''));
    }
  };
}

export function send<Channel extends SendChannel>(channel: Channel) {
  return (...args: SendArgs<Channel>): void => ipcRenderer.send(channel, ...args);
}

export function subscribe<Channel extends PushChannel>(channel: Channel) {
  return (listener: (...payload: Pushes[Channel]) => void) => listen(channel, listener);
}

/** A switch that only `true` turns on, whatever a page hands over. */
export function sendSwitch(
  channel: 'overlay:alerts-arrange' | 'overlay:timers-arrange' | 'overlay:healing-window',
) {
  return (on: boolean): void => ipcRenderer.send(channel, on === true);
}
