import { combinedFeatures, type GameFeatures, KNOWN_GAMES } from './overlay/overlay';

function gamesOf(gameSlug: string | null) {
  return KNOWN_GAMES.filter(({ gameSlugs }) => gameSlug !== null && gameSlugs.includes(gameSlug));
}

/** What the app can do for a character's game. */
export function characterGameFeatures(gameSlug: string | null): GameFeatures {
  return combinedFeatures(gamesOf(gameSlug));
}

/**
 * What the app offers beside a character: the features of its game and of the game that runs, and
 * all of them while the character's game isn't known.
 */
export function appGameFeatures(
  gameSlug: string | null,
  runningGameId: string | null,
): GameFeatures {
  if (gameSlug === null) return combinedFeatures(KNOWN_GAMES);
  return combinedFeatures([
    ...gamesOf(gameSlug),
    ...KNOWN_GAMES.filter(({ id }) => id === runningGameId),
  ]);
}
