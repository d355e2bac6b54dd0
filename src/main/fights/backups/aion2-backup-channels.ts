import type { Account } from '@/main/account/account-session';
import type { AccountHistory } from '@/main/fights/history/account-history';
import type { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import type { Channels } from '@/main/system/handle';
import { backUpCombat } from './aion2-combat-backup';
import { publishFight, unpublishFight } from './aion2-fight-publishing';
import { accountAccess, type BackupAccess, type BackupResult } from './backup-client';

export interface BackupChannelServices {
  account: Account;
  history: AccountHistory;
  log(event: string, fields: object): void;
}

function notNoted(error: unknown) {
  console.warn('[aion2-history] could not note the state of a backup', error);
}

export function registerBackupChannels(
  { handle }: Channels,
  { account, history: { requireHistoryWindow }, log }: BackupChannelServices,
): void {
  /** Two requests for the same fight share one backup. */
  const running = new WeakMap<Aion2CombatHistory, Map<string, Promise<BackupResult>>>();

  async function upload(history: Aion2CombatHistory, sourceKey: string, access: BackupAccess) {
    const combat = await history.combat(sourceKey);
    if (!access.current()) throw new Error('Your Brevane session changed.');
    if (!combat) throw new Error('This fight is no longer on this PC.');
    return backUpCombat(combat, access);
  }

  function backUp(history: Aion2CombatHistory, sourceKey: string, access: BackupAccess) {
    const backups = running.get(history) ?? new Map<string, Promise<BackupResult>>();
    running.set(history, backups);
    const backup =
      backups.get(sourceKey) ??
      upload(history, sourceKey, access).finally(() => backups.delete(sourceKey));
    backups.set(sourceKey, backup);
    return backup;
  }

  /** The id of a fight's backup, which is made if there is none. */
  async function uploadIdOf(history: Aion2CombatHistory, sourceKey: string, access: BackupAccess) {
    const publication = (await history.publications())[sourceKey];
    if (publication) return publication.uploadId;
    const { uploadId } = await backUp(history, sourceKey, access);
    await history.recordPublication(sourceKey, { uploadId });
    return uploadId;
  }

  handle('aion2:combat-backup', async (_event, sourceKey) => {
    const history = requireHistoryWindow();
    const result = await backUp(history, sourceKey, accountAccess(account));
    const { uploadId } = result;
    await history.recordPublication(sourceKey, { uploadId }).catch(notNoted);
    return result;
  });

  handle('aion2:combat-publish', async (_event, sourceKey) => {
    const history = requireHistoryWindow();
    const access = accountAccess(account);
    const uploadId = await uploadIdOf(history, sourceKey, access);
    const { state } = await publishFight(uploadId, access);
    await history.recordPublication(sourceKey, { uploadId, published: true }).catch(notNoted);
    log('fight-published', { state });
    return { state };
  });

  handle('aion2:combat-unpublish', async (_event, sourceKey) => {
    const history = requireHistoryWindow();
    const access = accountAccess(account);
    const uploadId = await uploadIdOf(history, sourceKey, access);
    const result = await unpublishFight(uploadId, access);
    await history.recordPublication(sourceKey, { uploadId, published: false }).catch(notNoted);
    return result;
  });
}
