import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import type { AccountHistory } from './account-history';

export function registerHistoryChannels(
  { handle }: Channels,
  account: Account,
  { requireHistoryWindow }: AccountHistory,
): void {
  /** The history of the account, and a check that it still is the one that is signed in. */
  function openHistory() {
    const history = requireHistoryWindow();
    const isCurrent = account.sameAccount();
    function requireSameUser() {
      account.requireSession();
      if (!isCurrent()) throw new Error('Your Brevane session changed.');
    }
    return { history, requireSameUser };
  }

  handle('aion2:combat-history', async (_event, knownRevision, heldFights) => {
    const { history, requireSameUser } = openHistory();
    const revision = await history.revision();
    if (revision === knownRevision) {
      requireSameUser();
      return { revision, unchanged: true as const, error: history.status() };
    }
    const fights = Array.isArray(heldFights)
      ? await history.listedBeyond(new Set(heldFights))
      : { combats: await history.listed() };
    const publications = await history.publications();
    const favorites = await history.favorites();
    requireSameUser();
    return { revision, ...fights, publications, favorites, error: history.status() };
  });
  handle('aion2:combat', async (_event, sourceKey) => {
    const { history, requireSameUser } = openHistory();
    const combat = await history.combat(sourceKey);
    requireSameUser();
    return combat;
  });
  handle('aion2:combat-delete', (_event, sourceKey) => requireHistoryWindow().remove(sourceKey));
  handle('aion2:combat-clear', () => requireHistoryWindow().clear());
  handle('aion2:combat-favorite', (_event, sourceKey, favorite) =>
    requireHistoryWindow().setFavorite(sourceKey, favorite),
  );
}
