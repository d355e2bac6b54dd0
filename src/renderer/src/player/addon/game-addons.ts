/** A game that has an addon of ours. */
export interface GameAddonInfo {
  /** The game's slug. */
  id: string;
  title: string;
}

export const wowForeverAddon: GameAddonInfo = { id: 'wow-forever', title: 'WoW Forever' };

export const gameAddons: readonly GameAddonInfo[] = [wowForeverAddon];

export function gameAddon(gameSlug: string | null | undefined): GameAddonInfo | null {
  return gameAddons.find(({ id }) => id === gameSlug) ?? null;
}
