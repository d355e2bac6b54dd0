import {
  type AddonGuildData,
  type AddonWriteResult,
  addonGuildData,
} from '@/shared/addon/addon-guild-data';
import type { AddonIntentResult } from '@/shared/addon/addon-intents';
import { NOT_INSTALLED, writeAddonDataFile } from './addon-data-folder';
import { guildDataLua } from './addon-guild-data-lua';
import type { AddonIntents } from './addon-intents';

/**
 * The file's text. That of a large guild takes tenths of a second to make, and it is asked for every
 * few seconds although nothing has changed.
 */
function guildDataTexts() {
  let rendered: { guild: AddonGuildData | null; shownResults: string; text: string } | null = null;
  return (guild: AddonGuildData | null, results: AddonIntentResult[]): string => {
    const shownResults = JSON.stringify(results);
    if (rendered?.guild !== guild || rendered.shownResults !== shownResults)
      rendered = { guild, shownResults, text: guildDataLua(guild, results) };
    return rendered.text;
  };
}

/** Tells the game of the guild, and of what became of the requests that were made in the game. */
export function openGuildData(intents: AddonIntents) {
  const textOf = guildDataTexts();
  /** Undefined until the main window or an account change has said anything. */
  let latestGuild: AddonGuildData | null | undefined;
  let guildAccount: string | null = null;

  async function writeGuildData(guild: AddonGuildData | null): Promise<AddonWriteResult> {
    try {
      const text = textOf(guild, intents.addonIntentResults());
      if (await writeAddonDataFile('GuildData.lua', text))
        console.info(`[addon-guild-data] wrote ${guild?.members.length ?? 0} member(s)`);
      return { ok: true, error: null };
    } catch (error) {
      return { ok: false, error: (error as Error).message };
    }
  }

  return {
    /** Takes what the main window knows of the guild; null clears what the game has. */
    async writeAddonGuildData(payload: unknown): Promise<AddonWriteResult> {
      const guild = payload === null ? null : addonGuildData(payload);
      latestGuild = guild;
      if (payload !== null && !guild) return { ok: false, error: 'Unreadable guild data.' };
      return writeGuildData(guild);
    },

    /** Writes the last guild data again, with what became of the game's requests since. */
    async keepAddonGuildData(): Promise<void> {
      if (latestGuild === undefined) return;
      const { error } = await writeGuildData(latestGuild);
      if (error) throw new Error(error);
    },

    /** Clears the guild of an account that signed out or was replaced by another. */
    async switchAddonAccount(account: string | null): Promise<void> {
      const previous = guildAccount;
      guildAccount = account;
      intents.switchAddonIntentAccount(account);
      // The first sign-in finds the guild that the last run wrote for the same player.
      if (account === previous || (previous === null && account !== null)) return;
      if (latestGuild !== undefined) latestGuild = null;
      const { error } = await writeGuildData(null);
      if (error && error !== NOT_INSTALLED) throw new Error(error);
    },
  };
}
