import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import {
  boolean,
  forgiving,
  made,
  matching,
  named,
  number,
  oneOf,
  optional,
  or,
  type Read,
  textUpTo,
  whole,
} from '@/shared/readers';
import { installedAddonsPath, writeAddonDataFile } from './addon-data-folder';
import { detectAddonInstall } from './addon-location';
import { luaValue } from './lua-values';
import { findSavedVariablesFile, readSavedTable, saveKey } from './saved-variables';

const isOn = optional(boolean);
const message = optional(textUpTo(255));

const SETTINGS = {
  minimapButton: isOn,
  tradeTooltipHint: isOn,
  reserveTooltips: isOn,
  lootAnnouncements: isOn,
  welcomeNewMembers: isOn,
  shareProfile: isOn,
  shareLocation: isOn,
  crafterTooltips: isOn,
  discordPings: isOn,
  shareLocationOffAt: optional(whole(1, Number.MAX_SAFE_INTEGER)),
  minimapAngle: optional(made(number, (angle) => Math.round(((angle % 360) + 360) % 360))),
  tradeClick: optional(oneOf('alt', 'ctrl', 'shift', 'off')),
  panelPage: optional(
    oneOf('home', 'roster', 'events', 'trade', 'crafting', 'lfg', 'recruit', 'raid', 'settings'),
  ),
  seenVersion: optional(matching(/^\d+\.\d+\.\d+$/)),
  guildTaxSnooze: optional(matching(/^[A-Za-z0-9_-]{1,64}:\d{1,12}$/)),
  recruitMessage: message,
  welcomeMessage: message,
};
export const addonSettings = forgiving(SETTINGS);
type AddonSettings = Read<typeof addonSettings>;

/** The file that the game loads. */
export function settingsLua(settings: AddonSettings): string {
  return [
    "-- Written by the Brevane app from the addon's settings window.",
    '-- Manual edits are overwritten the next time you change a setting.',
    'BrevaneSettings = {',
    ...Object.entries(settings)
      .sort()
      .map(([key, value]) => `\t${key} = ${luaValue(value)},`),
    '}',
    '',
  ].join('\n');
}

/** When location sharing was last chosen, in the app or in any game account. */
const locationChosenAt = or(number, 0);
const storedSettings = made(
  named('addon settings', forgiving({ ...SETTINGS, locationChosenAt })),
  ({ locationChosenAt, ...settings }) => ({ settings, locationChosenAt }),
);
type StoredSettings = Read<typeof storedSettings>;

const gameSettings = named(
  'saved settings',
  forgiving({ ...SETTINGS, shareLocationAt: or(number, 0) }),
);

/** The stored settings with those of the addon's saved table. */
function withGameSettings(stored: StoredSettings, saved: unknown): StoredSettings {
  const { settings, locationChosenAt } = stored;
  const { shareLocationAt, ...taken } = gameSettings(saved);
  const inGameAt = shareLocationAt * 1000;
  const now = Date.now();
  // Nobody can tell whether one that was made while the clock was ahead is the later one. If the known
  // one is such, only a "no" counts: an older "yes" would show the player again.
  const stops = locationChosenAt > now && taken.shareLocation === false;
  const isLater = inGameAt > (stops ? 0 : locationChosenAt) && inGameAt <= now;
  if (!isLater) {
    delete taken.shareLocation;
    // Positions from after an older moment would pass for ones that the player still shares.
    if ((taken.shareLocationOffAt ?? 0) < (settings.shareLocationOffAt ?? 0))
      delete taken.shareLocationOffAt;
  }
  const names = Object.keys(taken) as (keyof AddonSettings)[];
  if (!isLater && names.every((name) => taken[name] === settings[name])) return stored;
  return {
    settings: { ...settings, ...taken },
    locationChosenAt: isLater ? inGameAt : locationChosenAt,
  };
}

/** The addon's settings, which the player chooses in the game, and in part in the app. */
export function openAddonSettings(directory: string) {
  const file = keptFile(() => join(directory, 'addon-settings.json'), storedSettings, {
    failure: "[addon-settings] couldn't save",
    text: ({ settings, locationChosenAt }) => JSON.stringify({ ...settings, locationChosenAt }),
  });
  /** The save that the settings were taken from last. */
  let collectedSave: string | null = null;

  async function takeGameSettings(clientRoot: string) {
    const newest = await findSavedVariablesFile(clientRoot);
    if (!newest || saveKey(newest) === collectedSave) return;
    const saved = (await readSavedTable(newest))?.settings;
    file.change((stored) => withGameSettings(stored, saved));
    collectedSave = saveKey(newest);
  }

  /** Takes over what the player chose in the game, and writes it where addon updates leave it be. */
  async function keepAddonSettings(): Promise<void> {
    const { path: clientRoot } = await detectAddonInstall();
    if (!clientRoot) return;
    await takeGameSettings(clientRoot);
    const settings = file.known()?.settings ?? {};
    if (Object.keys(settings).length === 0 || !(await installedAddonsPath())) return;
    if (await writeAddonDataFile('Settings.lua', settingsLua(settings)))
      console.info("[addon-settings] wrote the addon's settings");
  }

  function sharesLocation(): boolean {
    const stored = file.known();
    // Saying "no" would be wrong as well: the guild may see the player.
    if (!stored) throw new Error("The addon's settings can't be read right now.");
    return stored.settings.shareLocation === true;
  }

  return {
    keepAddonSettings,
    sharesLocation,

    /** Chooses for the app and the game; the later choice of the two holds. */
    async chooseLocationSharing(on: boolean): Promise<boolean> {
      const now = Date.now();
      file.commit((stored) => {
        const { shareLocationOffAt, ...settings } = stored.settings;
        return {
          settings: {
            ...settings,
            shareLocation: on,
            ...(!on && { shareLocationOffAt: Math.floor(now / 1000) }),
          },
          locationChosenAt: now,
        };
      });
      // It holds from now on. A game whose folder can't be written yet hears of it with a later pass.
      await keepAddonSettings().catch((error) =>
        console.warn('[addon-settings] keep failed', error),
      );
      return sharesLocation();
    },
  };
}
