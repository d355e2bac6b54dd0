/*
 * Describes groups that look for more players and seeds four of them for one guild. The seed lines
 * up the guild's members that have an account, and each draft cuts its own stretch out of that
 * line: a host position and a number of seats. Defaults fill what a draft leaves out. Memberships
 * and characters are read through rows, so the groups follow whatever those tables hold.
 */
import { characters } from './characters';
import { memberships } from './guilds';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE } from './time';

/** A group of WoW Forever players that looks for more. */
export interface LfgGroup extends Entry {
  guildId: string;
  hostCharacterId: string;
  title: string;
  activityId: string;
  note: string | null;
  status: 'forming' | 'ready' | 'started';
  maxSize: number;
  startTime: number;
  createdAt: number;
  members: { characterId: string; roleType: string }[];
  roleComposition: Record<string, number>;
  discordLinked: boolean;
}

/** Requests that were carried out, so that a repetition changes nothing. */
export interface LfgRequest extends Entry {
  answer: { needsDiscordChannel?: boolean };
}

export const LFG_ROLES = [
  { key: 'tank', label: 'Tank' },
  { key: 'healer', label: 'Healer' },
  { key: 'dps', label: 'DPS' },
] as const;

export const LFG_ACTIVITIES = [
  { id: 'sunkencourt', name: 'The Sunken Court', category: 'dungeons', size: 5 },
  { id: 'mooncrag', name: 'Mooncrag Mines', category: 'dungeons', size: 5 },
  { id: 'longwinter', name: 'Halls of the Long Winter', category: 'dungeons', size: 5 },
  { id: 'cinderglass', name: 'Cinderglass Citadel', category: 'raids', size: 25 },
  { id: 'ninthbell', name: 'Vault of the Ninth Bell', category: 'raids', size: 10 },
  { id: 'borderfords', name: 'The Border Fords', category: 'pvp', size: 10 },
  { id: 'questing', name: 'Questing', category: 'adventuring', size: 5 },
] as const;

/** The Discord channel of a guild for such groups, by its id. */
export const LFG_CHANNELS: Readonly<Record<string, string | undefined>> = {
  longway: 'looking-for-group',
};

/**
 * The wanted split for a party of five. Groups without a roleComposition of their own share this
 * one object, so changing it in place would change them all.
 */
const SPLIT = { tank: 1, healer: 1, dps: 3 };
const PARTY = ['tank', 'healer', 'dps', 'dps', 'dps'];

/**
 * host is a position among the players and size the number of members already in, not the number
 * wanted, which is maxSize.
 */
type Start = Partial<LfgGroup> & { host: number; size: number; activityId: string };

export const lfgGroups = defineTable<LfgGroup>('lfgGroups', ({ now, rows }) => {
  // Every membership kept here needs a character with the same id, as the result of find is used
  // unchecked.
  const players = rows(memberships)
    .filter(({ guildId, accountId }) => guildId === 'longway' && accountId)
    .map(({ characterId }) => rows(characters).find(({ id }) => id === characterId)!);
  const starts: Start[] = [
    { host: 2, size: 3, activityId: 'sunkencourt', startTime: now + 25 * MINUTE, note: null },
    {
      host: 8,
      size: 2,
      activityId: 'questing',
      title: 'The whole road from Emberfall to the lighthouse, with every stop on the way',
      note: 'We take it slowly and read the quest texts.\nBring a lantern, some bread and an hour or two.',
      startTime: now + 3 * HOUR,
      roleComposition: {},
      discordLinked: false,
    },
    { host: 15, size: 5, activityId: 'mooncrag', startTime: now - 10 * MINUTE, status: 'ready' },
    {
      host: 20,
      size: 12,
      activityId: 'cinderglass',
      title: 'Citadel, first wing',
      maxSize: 25,
      startTime: now + 2 * DAY,
      roleComposition: { tank: 3, healer: 6, dps: 16 },
    },
  ];
  // host and size are taken out so that they don't end up in the row, and the rest is spread last
  // to win over the defaults. Host 2 with size 3 seats players 2, 3 and 4, the host first and
  // therefore as tank. Roles start over after five places, so the twelve of the citadel group get
  // 3 tanks, 3 healers and 6 dps.
  return starts.map(({ host, size, ...group }, index): LfgGroup => {
    const members = players.slice(host, host + size);
    return {
      id: `lfg${index}`,
      guildId: 'longway',
      hostCharacterId: players[host]!.id,
      title: '',
      note: null,
      status: 'forming',
      maxSize: 5,
      startTime: now,
      createdAt: now - (index + 1) * HOUR,
      members: members.map(({ id: characterId }, place) => ({
        characterId,
        roleType: PARTY[place % PARTY.length]!,
      })),
      roleComposition: SPLIT,
      discordLinked: true,
      ...group,
    };
  });
});

export const lfgRequests = defineTable<LfgRequest>('lfgRequests');
