import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { isFiniteNumber, isRecord, isWholeBetween } from '@/shared/value-rules';
import { installedAddonsPath, writeAddonDataFile } from './addon-data-folder';
import { detectAddonInstall } from './addon-location';
import { luaValue } from './lua-values';
import { findSavedVariablesFile, readSavedTable, saveKey } from './saved-variables';

const TRADE_CLICKS = ['alt', 'ctrl', 'shift', 'off'];
const PANEL_PAGES = [
  'home',
  'roster',
  'events',
  'trade',
  'crafting',
  'lfg',
  'recruit',
  'raid',
  'settings',
];
const MAX_MESSAGE_LENGTH = 255;

type SettingValue = boolean | number | string;
type AddonSettings = Record<string, SettingValue>;
type Rule = (value: unknown) => SettingValue | undefined;

const flag: Rule = (value) => (typeof value === 'boolean' ? value : undefined);
const matching =
  (pattern: RegExp): Rule =>
  (value) =>
    typeof value === 'string' && pattern.test(value) ? value : undefined;
const oneOf =
  (choices: string[]): Rule =>
  (value) =>
    choices.find((choice) => choice === value);
const message: Rule = (value) =>
  typeof value === 'string' && value.length <= MAX_MESSAGE_LENGTH ? value : undefined;

const RULES: Record<string, Rule> = {
  minimapButton: flag,
  tradeTooltipHint: flag,
  reserveTooltips: flag,
  lootAnnouncements: flag,
  welcomeNewMembers: flag,
  shareProfile: flag,
  shareLocation: flag,
  crafterTooltips: flag,
  discordPings: flag,
  shareLocationOffAt: (value) =>
    isWholeBetween(value, 1, Number.MAX_SAFE_INTEGER) ? value : undefined,
  minimapAngle: (value) =>
    isFiniteNumber(value) ? Math.round(((value % 360) + 360) % 360) : undefined,
  tradeClick: oneOf(TRADE_CLICKS),
  panelPage: oneOf(PANEL_PAGES),
  seenVersion: matching(/^\d+\.\d+\.\d+$/),
  guildTaxSnooze: matching(/^[A-Za-z0-9_-]{1,64}:\d{1,12}$/),
  recruitMessage: message,
  welcomeMessage: message,
};

export function addonSettings(value: unknown): AddonSettings {
  const settings: AddonSettings = {};
  if (!isRecord(value)) return settings;
  for (const [key, rule] of Object.entries(RULES)) {
    const accepted = rule(value[key]);
    if (accepted !== undefined) settings[key] = accepted;
  }
  return settings;
}

/** The file that the game loads. */
export function settingsLua(settings: AddonSettings): string {
  return [
    "-- Written by the Brevane app from the addon's settings window.",
    '-- Manual edits are overwritten the next time you change a setting.',
    'BrevaneSettings = {',
    ...Object.keys(settings)
      .sort()
      .map((key) => `\t${key} = ${luaValue(settings[key])},`),
    '}',
    '',
  ].join('\n');
}

interface StoredSettings {
  settings: AddonSettings;
  /** When location sharing was last chosen, in the app or in any game account. */
  locationChosenAt: number;
}

function storedSettings(stored: unknown): StoredSettings {
  const chosenAt = isRecord(stored) ? stored.locationChosenAt : 0;
  return {
    settings: addonSettings(stored),
    locationChosenAt: typeof chosenAt === 'number' ? chosenAt : 0,
  };
}

/** The stored settings with those of the addon's saved table. */
function withGameSettings(stored: StoredSettings, saved: unknown): StoredSettings {
  const { settings, locationChosenAt } = stored;
  const taken = addonSettings(saved);
  const chosenInGame = isRecord(saved) ? saved.shareLocationAt : 0;
  const inGameAt = isFiniteNumber(chosenInGame) ? chosenInGame * 1000 : 0;
  const isLater = inGameAt > locationChosenAt;
  if (!isLater) delete taken.shareLocation;
  const isNew = isLater || Object.keys(taken).some((key) => taken[key] !== settings[key]);
  if (!isNew) return stored;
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
      await keepAddonSettings();
      return sharesLocation();
    },
  };
}
