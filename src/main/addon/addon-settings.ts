import { readFileSync } from 'node:fs';
import { unlessMissing } from '@/main/system/unless-missing';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { isRecord, isWholeBetween } from '@/shared/value-rules';
import {
  installedAddonsPath,
  requireAddonDataFile,
  updateAddonDataFile,
} from './addon-data-folder';
import { detectAddonInstall } from './addon-location';
import { storePath } from './json-store';
import { luaValue } from './lua-values';
import { findSavedVariablesFile, readSavedTable } from './saved-variables';

const STORE_FILE_NAME = 'addon-settings.json';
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
    typeof value === 'number' && Number.isFinite(value)
      ? Math.round(((value % 360) + 360) % 360)
      : undefined,
  tradeClick: oneOf(TRADE_CLICKS),
  panelPage: oneOf(PANEL_PAGES),
  seenVersion: matching(/^\d+\.\d+\.\d+$/),
  guildTaxSnooze: matching(/^[A-Za-z0-9_-]{1,64}:\d{1,12}$/),
  recruitMessage: message,
  welcomeMessage: message,
};

/** When the newest saved file was written that the settings were taken from. */
let collectedMtime = 0;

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

function readStore(): unknown {
  let text: string;
  try {
    text = readFileSync(storePath(STORE_FILE_NAME), 'utf8');
  } catch (error) {
    // Taking a locked file for a missing one would forget that the player shares no location.
    return unlessMissing(error as NodeJS.ErrnoException);
  }
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function storedSettings() {
  const stored = readStore();
  const chosenAt = isRecord(stored) ? stored.locationChosenAt : 0;
  return {
    settings: addonSettings(stored),
    /** When the app's own choice of location sharing was made, in epoch milliseconds. */
    locationChosenAt: typeof chosenAt === 'number' ? chosenAt : 0,
  };
}

function storeSettings(settings: AddonSettings, locationChosenAt: number) {
  writeFileAtomically(
    storePath(STORE_FILE_NAME),
    JSON.stringify({ ...settings, locationChosenAt }),
  );
}

async function takeGameSettings(clientRoot: string) {
  const file = await findSavedVariablesFile(clientRoot);
  if (!file || file.mtimeMs === collectedMtime) return;
  const saved = (await readSavedTable(file))?.settings;
  const taken = addonSettings(saved);
  const chosenInGame = isRecord(saved) ? saved.shareLocationAt : 0;

  // From here on nothing waits: a choice made in the app must not fall in between.
  const { settings, locationChosenAt } = storedSettings();
  const inGameAt = typeof chosenInGame === 'number' ? chosenInGame * 1000 : 0;
  if (inGameAt <= locationChosenAt) delete taken.shareLocation;
  if (Object.keys(taken).length > 0) storeSettings({ ...settings, ...taken }, locationChosenAt);
  collectedMtime = file.mtimeMs;
}

/** Takes over what the player chose in the game, and writes it where addon updates leave it be. */
export async function keepAddonSettings(): Promise<void> {
  const { path: clientRoot } = await detectAddonInstall();
  if (!clientRoot) return;
  await takeGameSettings(clientRoot);
  if (Object.keys(storedSettings().settings).length === 0) return;

  const addonsPath = await installedAddonsPath();
  if (!addonsPath) return;
  const path = await requireAddonDataFile(addonsPath, 'Settings.lua');
  if (await updateAddonDataFile(addonsPath, path, settingsLua(storedSettings().settings)))
    console.info("[addon-settings] wrote the addon's settings");
}

export function sharesLocation(): boolean {
  return storedSettings().settings.shareLocation === true;
}

/** Chooses for the app and the game; the later choice of the two holds. */
export async function chooseLocationSharing(on: boolean): Promise<boolean> {
  const { shareLocationOffAt, ...settings } = storedSettings().settings;
  const now = Date.now();
  storeSettings(
    {
      ...settings,
      shareLocation: on,
      ...(!on && { shareLocationOffAt: Math.floor(now / 1000) }),
    },
    now,
  );
  await keepAddonSettings();
  return sharesLocation();
}
