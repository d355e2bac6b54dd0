import type { IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import type { SenderName, Senders } from '@/shared/channels/channel';
import { type AppPages, isAppFrame } from './app-pages';

type PageEvent = Pick<IpcMainEvent | IpcMainInvokeEvent, 'sender' | 'senderFrame'>;

export interface AppWindows {
  /** Where the pages of all windows lie. */
  pages: AppPages;
  /** The window that a page belongs to as things stand right now; null for a stranger. */
  nameOf(pageId: number): SenderName | null;
}

export function senderChecks({ pages, nameOf }: AppWindows) {
  /** Which of the app's windows a message comes from. */
  const senderName = ({ sender }: PageEvent) => nameOf(sender.id);

  /** Why a page may not use a channel; null when it may. Some refusals have no sentence. */
  function refusedSender(
    event: PageEvent,
    { windows, refusal, frameRefusal = refusal }: Senders,
  ): { sentence: string | undefined } | null {
    if (!windows) return null;
    const name = senderName(event);
    if (!name || !windows.includes(name)) return { sentence: refusal };
    const ownPage = isAppFrame(event, pages, name === 'main' ? 'main' : undefined);
    return ownPage ? null : { sentence: frameRefusal };
  }

  return { senderName, refusedSender };
}
