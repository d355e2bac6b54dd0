import type { IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import { isAppFrame } from '@/main/app/app-pages';
import { appState } from '@/main/app/app-state';
import type { SenderName, Senders } from '@/shared/channels/channel';
import { hasLivePage } from './page-push';

type PageEvent = Pick<IpcMainEvent | IpcMainInvokeEvent, 'sender' | 'senderFrame'>;

/** Which of the app's windows a message comes from, as things stand right now. */
export function senderName(event: PageEvent): SenderName | null {
  const { mainWindow, overlay } = appState;
  if (hasLivePage(mainWindow) && mainWindow.webContents.id === event.sender.id) return 'main';
  return overlay?.windowName(event.sender.id) ?? null;
}

/** Why a page may not use a channel; null when it may. Some refusals have no sentence. */
export function refusedSender(
  event: PageEvent,
  { windows, refusal, frameRefusal = refusal }: Senders,
): { sentence: string | undefined } | null {
  if (!windows) return null;
  const name = senderName(event);
  if (!name || !windows.includes(name)) return { sentence: refusal };
  const ownPage = isAppFrame(event, appState.vantorPages, name === 'main' ? 'main' : undefined);
  return ownPage ? null : { sentence: frameRefusal };
}
