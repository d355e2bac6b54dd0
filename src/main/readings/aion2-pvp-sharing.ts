import { makeFunctionReference } from 'convex/server';
import { type BackupAccess, backupClient } from '@/main/fights/backups/backup-client';
import type { PvpSession, PvpShare } from '@/shared/readings/aion2-pvp';

const REQUEST_MS = 20_000;

const shareSession = makeFunctionReference<
  'mutation',
  { characterId: string; session: PvpSession },
  PvpShare
>('aion2Pvp/sessions:share');

const revokeSession = makeFunctionReference<'mutation', { sessionId: string }, unknown>(
  'aion2Pvp/sessions:revoke',
);

/** Shares finished sessions with the guild, for as long as the same account is signed in. */
export async function pvpSharing(access: BackupAccess) {
  const token = await access.token();
  if (!token || !access.current()) throw new Error('Sign in again before sharing a session.');
  const client = backupClient(access, token, REQUEST_MS);

  function requireSameAccount() {
    if (!access.current()) throw new Error('The signed-in account changed.');
  }

  return {
    async share(characterId: string, session: PvpSession): Promise<PvpShare> {
      requireSameAccount();
      const share = await client.mutation(shareSession, { characterId, session });
      requireSameAccount();
      return share;
    },
    async revoke(sessionId: string): Promise<void> {
      requireSameAccount();
      await client.mutation(revokeSession, { sessionId });
    },
  };
}
