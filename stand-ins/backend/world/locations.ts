import { memberships } from './guilds';
import { defineTable, type Entry } from './store';
import { MINUTE } from './time';

/** Where a member was last heard of in the game, by character id. */
export interface MemberLocation extends Entry {
  guildId: string;
  /** Null since the member stopped telling. */
  spot: { uiMapId: number; x: number; y: number } | null;
  heardAt: number;
}

/** Cities and lands where the members like to be, and how many of them are there. */
const HAUNTS = [
  { uiMapId: 1454, x: 0.52, y: 0.66, members: 9 },
  { uiMapId: 1456, x: 0.4, y: 0.52, members: 3 },
  { uiMapId: 1413, x: 0.5, y: 0.4, members: 5 },
  { uiMapId: 1449, x: 0.45, y: 0.5, members: 3 },
  { uiMapId: 1434, x: 0.35, y: 0.3, members: 4 },
  { uiMapId: 1423, x: 0.6, y: 0.5, members: 3 },
] as const;

/** The officer and the member whom one may sign in as haven't told anything yet. */
const SILENT = ['mira', 'tamsin'];

export const memberLocations = defineTable<MemberLocation>(
  'memberLocations',
  ({ now, random, rows }) => {
    const members = rows(memberships).filter(({ guildId, accountId }) => {
      return guildId === 'longway' && accountId && !SILENT.includes(accountId);
    });
    const places = HAUNTS.flatMap((haunt) => Array(haunt.members).fill(haunt) as (typeof haunt)[]);
    const near = (share: number) => share + random.int(-6, 6) / 100;
    return places.slice(0, members.length).map(
      ({ uiMapId, x, y }, index): MemberLocation => ({
        id: members[index]!.characterId,
        guildId: 'longway',
        spot: { uiMapId, x: near(x), y: near(y) },
        heardAt: now - random.int(1, index % 2 ? 14 : 400) * MINUTE,
      }),
    );
  },
);

/** What members chose in the app, by character id. Without a choice, the game's holds. */
export interface SharingChoice extends Entry {
  shares: boolean;
}

export const sharingChoices = defineTable<SharingChoice>('sharingChoices');
