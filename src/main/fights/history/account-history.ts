import type { Account } from '@/main/account/account-session';
import { type AutoUploadAccess, fightAutoUpload } from '@/main/fights/backups/aion2-fight-uploads';
import { accountAccess } from '@/main/fights/backups/backup-client';
import { onShutdown } from '@/main/system/shutdown';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { Aion2CombatHistory, type CombatHistoryOptions } from './aion2-combat-history';

const UPLOAD_FLUSH_MS = 5000;

export interface HistoryServices
  extends Omit<CombatHistoryOptions, 'userId' | 'kept'>,
    Pick<AutoUploadAccess, 'catalog' | 'log'> {
  /** Whether kept fights may leave this machine; those of a replay never do. */
  mayUpload(): boolean;
  /** Hears of every fight that was saved while its account is still signed in. */
  fightKept(combat: StoredCombat): void;
}

export type AccountHistory = ReturnType<typeof openAccountHistory>;

/** Also while an older version of the app, if it were started next, would not find them all. */
const hasUnsaved = (history: Aion2CombatHistory) => history.saving() || history.unmerged();

/** The saved fights of whoever is signed in, and their way to the account. */
export function openAccountHistory(account: Account, services: HistoryServices) {
  const { mayUpload, fightKept, catalog, log, ...rest } = services;
  /** The open history and those of earlier accounts that still write. */
  const writing = new Set<Aion2CombatHistory>();

  const open = account.perAccount(
    (userId, isCurrent) => {
      const history = new Aion2CombatHistory({
        ...rest,
        userId,
        kept(combat) {
          if (!isCurrent()) return;
          if (mayUpload()) uploads.enqueue(combat);
          fightKept(combat);
        },
      });
      const uploads = fightAutoUpload(history, {
        ...accountAccess(account, isCurrent),
        catalog,
        log,
      });
      writing.add(history);
      return { history, uploads };
    },
    ({ history, uploads }) => {
      void history.leave().then(() => {
        // What could not be written gets another chance when the app quits.
        if (!hasUnsaved(history)) writing.delete(history);
      });
      uploads.dispose();
    },
  );

  // Asked last: what is saved now may be on its way to the account.
  onShutdown(({ join }) => {
    const uploads = open()?.uploads;
    if (uploads?.pending()) join('boss fights on their way', uploads.flush(), UPLOAD_FLUSH_MS);
  });
  onShutdown(({ join }) => {
    const unsaved = [...writing].filter(hasUnsaved);
    if (unsaved.length > 0)
      join('unsaved fights', Promise.all(unsaved.map((history) => history.leave())));
  });

  const history = () => open()?.history ?? null;
  return {
    history,
    /** The fights of the signed-in account, for the channels that read or change them. */
    requireHistoryWindow(): Aion2CombatHistory {
      account.requireSession();
      const opened = history();
      if (!opened) throw new Error('Your fight history is unavailable.');
      return opened;
    },
  };
}
