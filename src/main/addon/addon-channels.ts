import { type BrowserWindow, dialog, type OpenDialogOptions } from 'electron';
import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import type { AddonInstallLocation } from '@/shared/addon/addon-location';
import { failedInstall, installAddon, installedAddon } from './addon-install';
import { detectAddonInstall, saveAddonLocation } from './addon-location';
import type { Addon } from './open-addon';
import { wowForeverSession } from './wow-forever-session';

export interface AddonChannelServices {
  addon: Addon;
  account: Account;
  mainWindow(): BrowserWindow | null;
  /** Where the addon lies that ships with the app; null in a build without it. */
  addonSource(): string | null;
  recordFeatureUse(use: { feature: 'addon'; action: 'installed' | 'install_failed' }): void;
}

async function chooseFolder(
  mainWindow: BrowserWindow | null,
): Promise<AddonInstallLocation | null> {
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

export function registerAddonChannels(
  { handle }: Channels,
  { addon, account, mainWindow, addonSource, recordFeatureUse }: AddonChannelServices,
): void {
  let choosing = false;

  /** Refuses work that a page began for an account that is no longer signed in. */
  function requireAddonAccount(accountId: unknown): void {
    if (typeof accountId !== 'string' || accountId !== account.meterUser())
      throw new Error('The account changed before the addon sync completed.');
  }

  handle('wow-forever:session', wowForeverSession);
  handle('addon:detect-install', () => detectAddonInstall(true));
  handle('addon:choose-folder', async () => {
    if (choosing) return null;
    choosing = true;
    try {
      return await chooseFolder(mainWindow());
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

  handle('addon:location-sharing', addon.sharesLocation);
  handle('addon:choose-location-sharing', (_event, on) => addon.chooseLocationSharing(on));
  handle('addon:get-saved-snapshot', async () => {
    const { path } = await detectAddonInstall();
    const snapshot = await addon.savedRaidSnapshot(path);
    return { ...snapshot, db: snapshot.db && pageTables(snapshot.db) };
  });

  handle('addon:write-reservations', (_event, payload, accountId) => {
    requireAddonAccount(accountId);
    return addon.writeAddonReservations(payload);
  });
  handle('addon:write-guild-data', (_event, payload, accountId) => {
    requireAddonAccount(accountId);
    return addon.writeAddonGuildData(payload);
  });
  handle('addon:claim-intents', async (_event, character, accountId) => {
    requireAddonAccount(accountId);
    const { path } = await detectAddonInstall();
    requireAddonAccount(accountId);
    return addon.claimAddonIntents(path, character);
  });
  handle('addon:record-intent-results', (_event, results, accountId) => {
    requireAddonAccount(accountId);
    return addon.recordAddonIntentResults(results);
  });

  handle('addon:raid-log-uploads', addon.raidLogUploads);
  handle('addon:mark-raid-log-upload', (_event, segmentId, endedAt, state) =>
    addon.markRaidLogUpload(segmentId, endedAt, state),
  );
  handle('addon:guild-tax-uploads', (_event, guildId) => {
    const userId = account.meterUser();
    if (!userId || typeof guildId !== 'string') return { batches: [], held: 0 };
    return addon.guildTaxUploads(guildId, userId);
  });
  handle('addon:mark-guild-tax-upload', (_event, clientId, outcome) => {
    const userId = account.meterUser();
    return userId ? addon.markGuildTaxUpload(clientId, outcome, userId) : { ok: false };
  });
}
