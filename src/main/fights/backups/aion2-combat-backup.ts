import { setTimeout as wait } from 'node:timers/promises';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { accountFight } from './aion2-account-fight';
import {
  type BackupAccess,
  type BackupResult,
  backendRefusal,
  backupClient,
  requireCurrent,
  uploadFight,
} from './backup-client';

const ATTEMPTS = 3;
const FIRST_PAUSE_MS = 1000;
const REQUEST_TIMEOUT_MS = 10_000;
/** How the backend answers when a function refused the call: trying again changes nothing. */
const REFUSED_STATUS = 560;

export interface SingleBackupAccess extends BackupAccess {
  pause?(ms: number): Promise<unknown>;
}

function isTransient(status: number) {
  return status === 408 || status === 429 || (status >= 500 && status !== REFUSED_STATUS);
}

function refusalSentence(code: string, reason: string | null) {
  if (code === 'CONFLICT') {
    return 'This fight conflicts with an existing backup. Your local copy is kept.';
  }
  if (code !== 'BAD_REQUEST') {
    return 'Your account could not authorize this backup. Reconnect to Brevane.';
  }
  return reason === 'backupFull'
    ? 'All account backup slots are protected favorites. Unfavorite or remove one to back up this fight; your local copy is kept.'
    : 'This fight could not be backed up because its summary was rejected. Your local copy is kept.';
}

/** Copies one fight into the account. Fails with a sentence for the player. */
export async function backUpCombat(
  fight: StoredCombat,
  access: SingleBackupAccess,
): Promise<BackupResult> {
  const { token, request = fetch, pause = wait } = access;
  const records = accountFight(fight);
  if (!records) throw new Error('This fight cannot be backed up.');
  requireCurrent(access);
  const accountToken = await token();
  requireCurrent(access);
  if (!accountToken) throw new Error('Reconnect your Brevane account to back up this fight.');

  let transient = false;
  const watched: typeof fetch = async (...call) => {
    transient = true;
    const response = await request(...call);
    transient = isTransient(response.status);
    return response;
  };
  const client = backupClient({ ...access, request: watched }, accountToken, REQUEST_TIMEOUT_MS);
  let record = records.upload;
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    requireCurrent(access);
    try {
      const result = await client.mutation(uploadFight, { game: 'aion-2', fight: record });
      requireCurrent(access);
      return result;
    } catch (error) {
      requireCurrent(access);
      const { code, meta } = backendRefusal(error);
      if (code !== null && meta.reason === 'invalidCombatDetail' && record !== records.summary) {
        record = records.summary;
        continue;
      }
      if (code !== null) throw new Error(refusalSentence(code, meta.reason), { cause: error });
      if (!transient || attempt === ATTEMPTS - 1) {
        throw new Error(
          'Could not back up this fight. Check your connection and retry; your local copy is kept.',
          { cause: error },
        );
      }
      await pause(FIRST_PAUSE_MS * 2 ** attempt);
    }
  }
  throw new Error('Could not back up this fight. Your local copy is kept.');
}
