import type { Channels } from '@/main/system/handle';
import { EXTERNAL_LINKS } from './external-links';

interface AppChannelServices {
  version: string;
  /** The checked origin of the web app. */
  webAppOrigin: string;
  openAddress(address: string): Promise<void>;
}

export function registerAppChannels(
  { handle }: Channels,
  { version, webAppOrigin, openAddress }: AppChannelServices,
) {
  const openWebApp = (path: string) => openAddress(new URL(path, webAppOrigin).href);

  handle('app:get-version', () => version);
  handle('app:open-discord', () => openAddress(EXTERNAL_LINKS.discord));
  handle('app:open-link', (_event, id) => openAddress(EXTERNAL_LINKS[id]));
  handle('app:open-guild-application', (_event, guildId) => openWebApp(`/g/${guildId}/apply`));
  handle('app:open-characters', () => openWebApp('/characters'));
}
