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

export function request<Channel extends RequestChannel>(channel: Channel) {
  return (...args: RequestArgs<Channel>): Promise<Answer<Channel>> =>
    ipcRenderer.invoke(channel, ...args);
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
