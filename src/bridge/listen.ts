import { type IpcRendererEvent, ipcRenderer } from 'electron';
import type { PushChannel, Pushes } from '@/shared/channels';

/** Follows what the main process tells on a channel; the answer ends exactly this subscription. */
export function listen<Channel extends PushChannel>(
  channel: Channel,
  listener: (...payload: Pushes[Channel]) => void,
): () => void {
  const follow = (_event: IpcRendererEvent, ...payload: unknown[]) =>
    listener(...(payload as Pushes[Channel]));
  ipcRenderer.on(channel, follow);
  return () => void ipcRenderer.off(channel, follow);
}
