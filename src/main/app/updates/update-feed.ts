import { buildSettings, CDN_ORIGIN } from '@/shared/build-settings';

export function updateFeedUrl(): string {
  return process.env.BV_UPDATE_FEED_URL || new URL('/Brevane/desktop/', CDN_ORIGIN).href;
}

/** Where to get the app by hand, as people read it: without the scheme. */
export function downloadPage(): string {
  return `${new URL(buildSettings.productionWebAppOrigin).host}/desktop`;
}
