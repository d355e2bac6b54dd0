import { type BuildSettings, buildSettings, PAGE_PARAMETERS } from './build-settings';

type PageSettings = Pick<BuildSettings, keyof typeof PAGE_PARAMETERS>;

/** The addresses that a page talks to. */
export function pageSettings(): PageSettings {
  const { backendUrl, webAppOrigin, publicSite, cdnOrigin, analyticsOrigin } = buildSettings;
  return { backendUrl, webAppOrigin, publicSite, cdnOrigin, analyticsOrigin };
}

/** The query with which the main process hands these addresses to the pages it opens. */
export function pageQuery(settings: PageSettings = pageSettings()): string {
  const parameters = Object.entries(PAGE_PARAMETERS).map(([address, parameter]) => [
    parameter,
    settings[address as keyof PageSettings],
  ]);
  return `?${new URLSearchParams(parameters)}`;
}
