import { join } from 'node:path';
import { app } from 'electron';
import { type AddonChannelServices, registerAddonChannels } from '@/main/addon/addon-channels';
import { keepAddonGuildData, switchAddonAccount } from '@/main/addon/addon-guild-data';
import { initializeAddonIntents } from '@/main/addon/addon-intents';
import { initializeAddonLocation } from '@/main/addon/addon-location';
import { keepAddonSettings } from '@/main/addon/addon-settings';
import { collectGuildTax } from '@/main/addon/guild-tax';
import { openAddonStores } from '@/main/addon/json-store';
import { collectRaidLogs } from '@/main/addon/raid-logs';
import { followWowForeverSession } from '@/main/addon/wow-forever-session';
import { appState } from '@/main/app/app-state';
import { sendToPage } from '@/main/system/page-push';

export const RAID_LOG_COLLECT_MS = 5000;

function warn(failure: string) {
  return (error: unknown) => console.warn(failure, error);
}

/** Exchanges data with the game's addon for as long as the app runs. */
export function startAddon(services: AddonChannelServices): void {
  const directory = app.getPath('userData');
  initializeAddonLocation(join(directory, 'addon-location.json'));
  initializeAddonIntents(directory);
  openAddonStores(directory);
  followWowForeverSession((session) =>
    sendToPage(appState.mainWindow, 'wow-forever:session', session),
  );
  registerAddonChannels(services);
  setInterval(() => {
    collectRaidLogs().catch(warn('[raid-logs] collect failed'));
    collectGuildTax().catch(warn('[guild-tax] collect failed'));
  }, RAID_LOG_COLLECT_MS);
  setInterval(() => {
    keepAddonSettings().catch(warn('[addon-settings] keep failed'));
    keepAddonGuildData().catch(warn('[addon-guild-data] keep failed'));
  }, RAID_LOG_COLLECT_MS);
}

/** Takes the guild of the account before out of the game. */
export function switchAddon(userId: string | null): void {
  switchAddonAccount(userId).catch(warn('[addon-guild-data] clear failed'));
}
