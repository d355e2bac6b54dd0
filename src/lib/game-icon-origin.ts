import { CDN_ORIGIN } from './cdn';

/** Where the game's own icons are served; without a server of theirs, the app's CDN has them. */
const GAME_ICON_ORIGIN = import.meta.env.BV_GAME_ICON_ORIGIN || CDN_ORIGIN;

export function iconUrl(icon: string): string {
  return `${GAME_ICON_ORIGIN}/images/wow/icons/large/${icon}.jpg`;
}
