import type { AddonGuildData, AddonMember } from '@/shared/addon/addon-guild-data';
import type { AddonIntentResult } from '@/shared/addon/addon-intents';
import { type LuaData, luaRows, luaValue } from './lua-values';

/** Profiles are written by position: a large guild has thousands of talents, pieces and recipes. */
function memberRow({ discordId, profile, ...row }: AddonMember): LuaData {
  return {
    ...row,
    ...(discordId && { discordId }),
    ...(profile && {
      profileAt: profile.profileAt,
      itemLevel: profile.itemLevel,
      talents: profile.talents.map(({ name, points, picks }) => [
        name,
        points,
        picks.map((pick) => [pick.name, pick.rank, pick.spellId ?? 0]),
      ]),
      gear: profile.gear.map(({ slot, itemId, enchantId, bonusIds }) => [
        slot,
        itemId,
        enchantId ?? 0,
        bonusIds,
      ]),
      professions: profile.professions.map(({ name, skill, max, primary, recipes }) => [
        name,
        skill,
        max,
        primary,
        recipes,
      ]),
    }),
  };
}

function luaLine(key: string, value: LuaData) {
  return `\t${key} = ${luaValue(value)},`;
}

/** The file that the game loads; without a guild it clears what the game knew. */
export function guildDataLua(
  guild: AddonGuildData | null,
  results: readonly AddonIntentResult[],
): string {
  const title = '-- Written by the Brevane app. Manual edits are overwritten.';
  if (!guild) return `${title}\nBrevaneGuildData = nil\n`;
  const { rankings, taxBankDeposits, taxBalance, taxMailSubject } = guild;
  return [
    title,
    'BrevaneGuildData = {',
    luaLine('version', 1),
    luaLine('generatedAt', guild.generatedAt),
    luaLine('guild', guild.guild),
    luaLine('viewer', guild.viewer),
    luaLine('calendarImports', guild.calendarImports),
    ...(rankings ? [luaLine('rankings', rankings)] : []),
    ...(taxBankDeposits ? [luaLine('taxBankDeposits', true)] : []),
    ...(taxBalance ? [luaLine('taxBalance', taxBalance)] : []),
    ...luaRows('members', guild.members.map(memberRow)),
    ...luaRows('pingRoles', guild.pingRoles),
    ...luaRows('taxBankCharacters', guild.taxBankCharacters),
    ...(taxMailSubject ? [luaLine('taxMailSubject', taxMailSubject)] : []),
    ...luaRows('events', guild.events),
    ...luaRows('announcements', guild.announcements),
    ...luaRows('offers', guild.offers),
    ...luaRows('craftingRequests', guild.craftingRequests),
    ...luaRows('lfgActivities', guild.lfgActivities),
    ...luaRows('lfgRoles', guild.lfgRoles),
    ...luaRows('lfgGroups', guild.lfgGroups),
    luaLine('recruitment', guild.recruitment),
    ...luaRows(
      'intentResults',
      results.map(({ id, ok, message }) => ({ id, ok, message })),
    ),
    '}',
    '',
  ].join('\n');
}
