import { join } from 'node:path';
import { openGuildData } from './addon-guild-data';
import { initializeAddonIntents } from './addon-intents';
import { initializeAddonLocation } from './addon-location';
import { openReservations } from './addon-reservations';
import { openAddonSettings } from './addon-settings';
import { openGuildTax } from './guild-tax';
import { openRaidLogs } from './raid-logs';

/** All that the app exchanges with the game's addon, and keeps in its own folder. */
export function openAddon(directory: string) {
  initializeAddonLocation(join(directory, 'addon-location.json'));
  const intents = initializeAddonIntents(directory);
  return {
    ...intents,
    ...openGuildData(intents),
    ...openReservations(),
    ...openAddonSettings(directory),
    ...openGuildTax(directory),
    ...openRaidLogs(directory),
  };
}

export type Addon = ReturnType<typeof openAddon>;
