/** The games that characters of the local world play. */
export const GAMES = {
  'aion-2': { id: 'game-aion-2', slug: 'aion-2', name: 'AION 2' },
  'wow-forever': { id: 'game-wow-forever', slug: 'wow-forever', name: 'WoW Forever' },
  'rob-run': { id: 'game-rob-run', slug: 'rob-run', name: 'VUD ODO' },
} as const;

export type GameSlug = keyof typeof GAMES;
