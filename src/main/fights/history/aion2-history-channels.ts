import { meterUser, requireHistoryWindow, requireSession } from '@/main/account/account-session';
import { handle } from '@/main/system/handle';

export function registerHistoryChannels(): void {
  handle('aion2:combat-history', async (_event, knownRevision, heldFights) => {
    const history = requireHistoryWindow();
    const user = meterUser();
    const requireSameUser = () => {
      if (requireSession() !== user) throw new Error('Your Brevane session changed.');
    };

    const revision = await history.revision();
    if (revision === knownRevision) {
      requireSameUser();
      return { revision, unchanged: true as const, error: history.status() };
    }
    const fights = Array.isArray(heldFights)
      ? await history.combatsBeyond(new Set(heldFights))
      : { combats: await history.combats() };
    const publications = await history.publications();
    const favorites = await history.favorites();
    requireSameUser();
    return { revision, ...fights, publications, favorites, error: history.status() };
  });
  handle('aion2:combat-delete', (_event, sourceKey) => requireHistoryWindow().remove(sourceKey));
  handle('aion2:combat-clear', () => requireHistoryWindow().clear());
  handle('aion2:combat-favorite', (_event, sourceKey, favorite) =>
    requireHistoryWindow().setFavorite(sourceKey, favorite),
  );
}
