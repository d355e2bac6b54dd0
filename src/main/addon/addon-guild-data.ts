import { stat } from 'node:fs/promises';
import {
  type AddonGuildData,
  type AddonWriteResult,
  addonGuildData,
} from '@/shared/addon/addon-guild-data';
import type { AddonIntentResult } from '@/shared/addon/addon-intents';
import {
  installedAddonsPath,
  NOT_INSTALLED,
  requireAddonDataFile,
  updateAddonDataFile,
} from './addon-data-folder';
import { guildDataLua } from './addon-guild-data-lua';
import { addonIntentResults, switchAddonIntentAccount } from './addon-intents';
import { inTurn } from './in-turn';

/** Undefined until the main window or an account change has said anything. */
let latestGuild: AddonGuildData | null | undefined;
let guildAccount: string | null = null;
/** Spares reading the file again while nobody else has touched it. */
let lastWrite: { contents: string; mtimeMs: number; size: number } | null = null;
let rendered: { guild: AddonGuildData | null; shownResults: string; text: string } | null = null;
const enqueueWrite = inTurn();

async function isLastWrite(path: string) {
  const status = await stat(path).catch(() => null);
  return status?.mtimeMs === lastWrite?.mtimeMs && status?.size === lastWrite?.size;
}

/**
 * The file's text. That of a large guild takes tenths of a second to make, and it is asked for every
 * few seconds although nothing has changed.
 */
function guildDataText(guild: AddonGuildData | null, results: AddonIntentResult[]): string {
  const shownResults = JSON.stringify(results);
  if (rendered?.guild !== guild || rendered.shownResults !== shownResults)
    rendered = { guild, shownResults, text: guildDataLua(guild, results) };
  return rendered.text;
}

async function writeGuildData(guild: AddonGuildData | null): Promise<AddonWriteResult> {
  try {
    const addonsPath = await installedAddonsPath();
    if (!addonsPath) return { ok: false, error: NOT_INSTALLED };
    const contents = guildDataText(guild, await addonIntentResults());
    const path = await requireAddonDataFile(addonsPath, 'GuildData.lua');
    if (contents === lastWrite?.contents && (await isLastWrite(path)))
      return { ok: true, error: null };

    if (await updateAddonDataFile(addonsPath, path, contents))
      console.info(`[addon-guild-data] wrote ${guild?.members.length ?? 0} member(s)`);
    const { mtimeMs, size } = await stat(path);
    lastWrite = { contents, mtimeMs, size };
    return { ok: true, error: null };
  } catch (error) {
    return { ok: false, error: (error as Error).message };
  }
}

/** Takes what the main window knows of the guild; null clears what the game has. */
export async function writeAddonGuildData(payload: unknown): Promise<AddonWriteResult> {
  const guild = payload === null ? null : addonGuildData(payload);
  latestGuild = guild;
  if (payload !== null && !guild) return { ok: false, error: 'Unreadable guild data.' };
  return enqueueWrite(() => writeGuildData(guild));
}

/** Writes the last guild data again, with what became of the game's requests since. */
export async function keepAddonGuildData(): Promise<void> {
  if (latestGuild === undefined) return;
  const guild = latestGuild;
  const { error } = await enqueueWrite(() => writeGuildData(guild));
  if (error) throw new Error(error);
}

/** Clears the guild of an account that signed out or was replaced by another. */
export async function switchAddonAccount(account: string | null): Promise<void> {
  const previous = guildAccount;
  guildAccount = account;
  switchAddonIntentAccount(account);
  // The first sign-in finds the guild that the last run wrote for the same player.
  if (account === previous || (previous === null && account !== null)) return;
  if (latestGuild !== undefined) latestGuild = null;
  const { error } = await enqueueWrite(() => writeGuildData(null));
  if (error && error !== NOT_INSTALLED) throw new Error(error);
}
