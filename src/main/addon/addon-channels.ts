import { dialog, type OpenDialogOptions } from 'electron';
import { account } from '@/main/account/account-session';
import { addonResourcesDir, appRootDir } from '@/main/app/app-folders';
import { appState } from '@/main/app/app-state';
import { handle } from '@/main/system/handle';
import type { AddonInstallLocation } from '@/shared/addon/addon-location';
import { writeAddonGuildData } from './addon-guild-data';
import {
  failedInstall,
  installAddon,
  installedAddon,
  resolveAddonSourcePath,
} from './addon-install';
import { claimAddonIntents, recordAddonIntentResults } from './addon-intents';
import { detectAddonInstall, saveAddonLocation } from './addon-location';
import { writeAddonReservations } from './addon-reservations';
import { chooseLocationSharing, sharesLocation } from './addon-settings';
import { guildTaxUploads, markGuildTaxUpload } from './guild-tax';
import { markRaidLogUpload, raidLogUploads, savedRaidSnapshot } from './raid-logs';
import { wowForeverSession } from './wow-forever-session';

export type { WowForeverSession } from '@/shared/addon/wow-forever-session';

export interface AddonChannelServices {
  recordFeatureUse(use: { feature: 'addon'; action: 'installed' | 'install_failed' }): void;
}

/** Refuses work that a page began for an account that is no longer signed in. */
export function requireAddonAccount(accountId: unknown): void {
  if (typeof accountId !== 'string' || accountId !== account.session.userId)
    throw new Error('The account changed before the addon sync completed.');
}

const addonSource = () => resolveAddonSourcePath(appRootDir(), addonResourcesDir());

async function chooseFolder(): Promise<AddonInstallLocation | null> {
  const { path } = await detectAddonInstall();
  const options: OpenDialogOptions = {
    title: 'Choose your WoW Forever folder',
    buttonLabel: 'Use folder',
    ...(path && { defaultPath: path }),
    properties: [
      'openDirectory',
      process.platform === 'darwin' ? 'treatPackageAsDirectory' : 'dontAddToRecent',
    ],
  };
  const { mainWindow } = appState;
  if (!mainWindow) return null;
  const { canceled, filePaths } = await dialog.showOpenDialog(mainWindow, options);
  const [folder] = filePaths;
  return canceled || !folder ? null : saveAddonLocation(folder);
}

/** What pages read. The raids alone can be 20 MB, and go out by a channel of their own. */
const PAGE_TABLES = ['character', 'guild', 'locations', 'raidLootProposals'];

function pageTables(db: Record<string, unknown>) {
  return Object.fromEntries(PAGE_TABLES.flatMap((name) => (name in db ? [[name, db[name]]] : [])));
}

export function registerAddonChannels({ recordFeatureUse }: AddonChannelServices): void {
  let choosing = false;

  handle('wow-forever:session', wowForeverSession);
  handle('addon:detect-install', () => detectAddonInstall(true));
  handle('addon:choose-folder', async () => {
    if (choosing) return null;
    choosing = true;
    try {
      return await chooseFolder();
    } finally {
      choosing = false;
    }
  });

  handle('addon:get-installed-status', async () => {
    const { addonsPath } = await detectAddonInstall();
    return installedAddon(addonsPath, addonSource());
  });
  handle('addon:install', async () => {
    const { addonsPath } = await detectAddonInstall();
    if (!addonsPath)
      return failedInstall('WoW Forever folder not found. Choose your game folder and try again.');
    const source = addonSource();
    if (!source)
      return failedInstall(
        'No addon source available. The vendored addons/wow-forever copy is missing.',
      );
    const result = await installAddon(source, addonsPath);
    recordFeatureUse({ feature: 'addon', action: result.ok ? 'installed' : 'install_failed' });
    return result;
  });

  handle('addon:location-sharing', sharesLocation);
  handle('addon:choose-location-sharing', (_event, on) => chooseLocationSharing(on));
  handle('addon:get-saved-snapshot', async () => {
    const { path } = await detectAddonInstall();
    const snapshot = await savedRaidSnapshot(path);
    return { ...snapshot, db: snapshot.db && pageTables(snapshot.db) };
  });

  handle('addon:write-reservations', (_event, payload, accountId) => {
    requireAddonAccount(accountId);
    return writeAddonReservations(payload);
  });
  handle('addon:write-guild-data', (_event, payload, accountId) => {
    requireAddonAccount(accountId);
    return writeAddonGuildData(payload);
  });
  handle('addon:claim-intents', async (_event, character, accountId) => {
    requireAddonAccount(accountId);
    const { path } = await detectAddonInstall();
    requireAddonAccount(accountId);
    return claimAddonIntents(path, character);
  });
  handle('addon:record-intent-results', (_event, results, accountId) => {
    requireAddonAccount(accountId);
    return recordAddonIntentResults(results);
  });

  handle('addon:raid-log-uploads', raidLogUploads);
  handle('addon:mark-raid-log-upload', (_event, segmentId, endedAt, state) =>
    markRaidLogUpload(segmentId, endedAt, state),
  );
  handle('addon:guild-tax-uploads', (_event, guildId) => {
    const { userId } = account.session;
    if (!userId || typeof guildId !== 'string') return { batches: [], held: 0 };
    return guildTaxUploads(guildId, userId);
  });
  handle('addon:mark-guild-tax-upload', (_event, clientId, outcome) => {
    const { userId } = account.session;
    return userId ? markGuildTaxUpload(clientId, outcome, userId) : { ok: false };
  });
}
