import { buildSettings } from '@/shared/build-settings';

export function updateFeedUrl(): string {
  return buildSettings.updateFeed;
}

/** Where to get the app by hand, as people read it: without the scheme. */
export function downloadPage(): string {
  return `${new URL(buildSettings.productionWebAppOrigin).host}/desktop`;
}
