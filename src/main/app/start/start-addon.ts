import { app } from 'electron';
import type { Account } from '@/main/account/account-session';
import { type AddonChannelServices, registerAddonChannels } from '@/main/addon/addon-channels';
import { resolveAddonSourcePath } from '@/main/addon/addon-install';
import { openAddon } from '@/main/addon/open-addon';
import { followWowForeverSession } from '@/main/addon/wow-forever-session';
import { addonResourcesDir, appRootDir } from '@/main/app/app-folders';
import { appState } from '@/main/app/app-state';
import type { Channels } from '@/main/system/handle';
import { sendToPage } from '@/main/system/page-push';

export const RAID_LOG_COLLECT_MS = 5000;

function warn(failure: string) {
  return (error: unknown) => console.warn(failure, error);
}

interface AddonServices extends Pick<AddonChannelServices, 'recordFeatureUse'> {
  account: Account;
}

/** Exchanges data with the game's addon for as long as the app runs. */
export function startAddon(channels: Channels, { account, recordFeatureUse }: AddonServices): void {
  const addon = openAddon(app.getPath('userData'));
  followWowForeverSession((session) =>
    sendToPage(appState.mainWindow, 'wow-forever:session', session),
  );
  registerAddonChannels(channels, {
    addon,
    account,
    mainWindow: () => appState.mainWindow,
    addonSource: () => resolveAddonSourcePath(appRootDir(), addonResourcesDir()),
    recordFeatureUse,
  });
  account.onSession(({ userId }, switched) => {
    // Takes the guild of the account before out of the game.
    if (switched) addon.switchAddonAccount(userId).catch(warn('[addon-guild-data] clear failed'));
  });
  setInterval(() => {
    addon.collectRaidLogs().catch(warn('[raid-logs] collect failed'));
    addon.collectGuildTax().catch(warn('[guild-tax] collect failed'));
    addon.keepAddonSettings().catch(warn('[addon-settings] keep failed'));
    addon.keepAddonGuildData().catch(warn('[addon-guild-data] keep failed'));
    addon.keepAddonReservations().catch(warn('[addon-reservations] keep failed'));
  }, RAID_LOG_COLLECT_MS);
}
