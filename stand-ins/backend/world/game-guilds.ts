import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

/** What a guild tells its members inside WoW Forever, by guild id. */
export interface GameGuild extends Entry {
  inGameName: string | null;
  /** Then Battle.net tells who is in it, and how they rank. */
  battleNetLinked: boolean;
  /** Whether members may ask each other for crafts. */
  craftingUsable: boolean;
  /** Grows with every change of a member's game profile. */
  profilesRevision: number;
  announcements: { title: string; text: string; at: number }[];
  pingRoles: { id: string; name: string }[];
  tax: { bankCharacters: string[]; mailSubject: string; weeklyCopper: number };
}

export const gameGuilds = defineTable<GameGuild>('gameGuilds', ({ now }) => [
  {
    id: 'longway',
    inGameName: null,
    battleNetLinked: true,
    craftingUsable: true,
    profilesRevision: 1,
    announcements: [
      {
        title: 'Raid week',
        text: 'Reserves close an hour before each raid. Bring your own draughts.',
        at: now - 5 * HOUR,
      },
      { title: '', text: 'The guild bank needs Frostpetal.', at: now - 3 * DAY },
    ],
    pingRoles: [{ id: '110000000000000021', name: 'Raiders' }],
    tax: { bankCharacters: ['Barleycorn'], mailSubject: 'Guild tax', weeklyCopper: 50_000 },
  },
]);

/** Events of the game's calendar that became activities, by guild and event id. */
export interface CalendarImport extends Entry {
  guildId: string;
  eventId: string;
  activityId: string;
}

export const calendarImports = defineTable<CalendarImport>('calendarImports');
