import { type AutoUploadAccess, fightAutoUpload } from '@/main/fights/backups/aion2-fight-uploads';
import {
  Aion2CombatHistory,
  type SupportContext,
} from '@/main/fights/history/aion2-combat-history';
import { buildSettings } from '@/shared/build-settings';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { account, accountToken } from './account-session';

export interface HistoryServices extends Pick<AutoUploadAccess, 'catalog' | 'log'> {
  directory: string;
  appVersion: string;
  supportContext?: SupportContext;
  keepsFight(combat: StoredCombat): boolean;
  /** Whether kept fights may leave this machine; those of a replay never do. */
  mayUpload(): boolean;
  /** Hears of every fight that was saved. */
  fightKept?(combat: StoredCombat): void;
}

/** The open history and those of earlier accounts that still write. */
const writing = new Set<Aion2CombatHistory>();
let uploads: ReturnType<typeof fightAutoUpload> | null = null;

/** Opens the fights of the next account; the previous one's finish their writes by themselves. */
export function switchHistory(
  userId: string | null,
  current: () => boolean,
  services: HistoryServices,
): void {
  const previous = account.history;
  void previous?.flush().then(() => {
    // What could not be written gets another chance when the app quits.
    if (!previous.saving()) writing.delete(previous);
  });
  uploads?.dispose();
  uploads = null;
  account.history = null;
  if (!userId) return;

  const { directory, appVersion, supportContext, keepsFight, mayUpload, fightKept, catalog, log } =
    services;
  const onKept = (combat: StoredCombat) => {
    if (mayUpload()) own.enqueue(combat);
    fightKept?.(combat);
  };
  const history = new Aion2CombatHistory(
    directory,
    appVersion,
    userId,
    supportContext,
    keepsFight,
    onKept,
  );
  const own = fightAutoUpload(history, {
    url: buildSettings.backendUrl,
    token: () => accountToken(),
    current,
    catalog,
    log,
  });
  uploads = own;
  account.history = history;
  writing.add(history);
}

export function isHistorySaving(): boolean {
  return [...writing].some((history) => history.saving());
}

export async function flushHistories(): Promise<void> {
  await Promise.all([...writing].map((history) => history.flush()));
}

export function areUploadsPending(): boolean {
  return uploads?.pending() ?? false;
}

export async function flushUploads(): Promise<void> {
  await uploads?.flush();
}
