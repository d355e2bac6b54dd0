import { makeFunctionReference } from 'convex/server';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import type { AttendanceFigures } from '../player/attendance';

export interface CharacterMetric {
  id: string;
  name: string;
  shortLabel?: string;
  balance: number;
  decimalPlaces: number;
  /** "percentage" adds a percent sign. */
  displayFormat: string;
}

interface HistoryMoment {
  id: string;
  occurredAt: number;
  title: string;
}

/** Something that happened to a character. */
export type HistoryEvent = HistoryMoment &
  (
    | { kind: 'activity'; status: string }
    | { kind: 'reward'; amount: number; metricName: string }
    | {
        kind: 'loot';
        itemImage?: string;
        lootKind: 'auction' | 'roll';
        lootId: string;
        outcome: string;
      }
  );

/** A page of a record. What `nextCursor` gives comes back as `before`. */
interface RecordPage {
  nextCursor?: string | null;
}

type RecordArgs = {
  characterId: string;
  limit: number;
  before?: string;
};

// The backend keeps answers by the hour, so `now` has to be the start of one.

export const characterOverview = makeFunctionReference<
  'query',
  { characterId: string; now: number },
  {
    identity: { characterName: string; guildName: string; gameName: string };
    attendance: AttendanceFigures;
    metrics: CharacterMetric[];
    primaryMetricChange30Days?: number | null;
    recentHistory: HistoryEvent[];
  }
>('characters/progress:getOverview');

export const characterAttendance = makeFunctionReference<
  'query',
  RecordArgs & { now: number; range: '30' | '90' | 'all' },
  RecordPage & {
    summary: AttendanceFigures & { noShow: number; noReply: number };
    events: HistoryEvent[];
  }
>('characters/progress:getAttendance');

export const characterRewards = makeFunctionReference<
  'query',
  RecordArgs & { metricId?: string },
  RecordPage & { metrics: CharacterMetric[]; changes: HistoryEvent[] }
>('characters/progress:getRewards');

export const characterHistory = makeFunctionReference<
  'query',
  RecordArgs & { filter: 'all' | 'activities' | 'rewards' | 'loot' },
  RecordPage & { events: HistoryEvent[] }
>('characters/progress:getHistory');

export const characterWishlist = makeFunctionReference<
  'query',
  {
    characterId: string;
    includePending: true;
    limit: number;
    page: number;
    sort?: { id: 'priority'; desc: true }[];
  },
  {
    data?: {
      id: string;
      item: { name: string; icon?: string; category: string };
      priority: number;
      notes?: string | null;
    }[];
    pendingApprovals?: {
      id: string;
      item: { name: string; icon?: string };
      requestedPriority: number;
    }[];
    pagination?: { total?: number };
  }
>('wishlists:getMyWishlist');

/** The answer is read by the sheet itself, which knows what older backends leave out. */
export const characterSheet = makeFunctionReference<'query', { characterId: string }, unknown>(
  'characters/battleNetSheet:characterSheet',
);

export const refreshCharacterSheet = makeFunctionReference<
  'action',
  { characterId: string },
  { kind: string; message: string }
>('characters/battleNetSheet:refreshCharacterSheet');

/** A row of the guild's roster, or null. */
export const publicGames = makeFunctionReference<
  'query',
  Record<string, never>,
  { slug: string; id: string }[]
>('publicDirectory:publicGames');

interface CharacterFieldOption {
  value: string;
  label: string;
  icon?: string;
}

interface CharacterField {
  /** Dotted; its last part names the field. */
  configKey: string;
  jsonValue: {
    required?: boolean;
    fieldType?: string;
    label?: string;
    displayOrder?: number | string;
    validation?: { options: CharacterFieldOption[] };
    dependsOn?: string;
    dependsOnOptions?: Record<string, CharacterFieldOption[]>;
  };
}

export const characterFieldConfig = makeFunctionReference<
  'query',
  { gameId: string },
  { characterFields: CharacterField[] }
>('gameData:characterFieldConfig');

/** Makes another character each time: a call whose answer was lost must not be sent again. */
export const createCharacter = makeFunctionReference<
  'mutation',
  { gameId: string; name: string; gameData: Record<string, string | number> },
  { id: string }
>('characters:create');

/** An AION 2 character of the account that no Armory profile belongs to. */
export interface UnlinkedCharacter {
  characterId: string;
  name: string;
  guildNames: string[];
}

export interface LinkedArmoryCharacter {
  characterId: string;
  name: string;
  serverId: number;
  region: Aion2ScheduleRegion;
}

export const unlinkedCharacters = makeFunctionReference<
  'query',
  Record<string, never>,
  UnlinkedCharacter[]
>('aionArmory/access:unlinkedCharacters');

export const linkedCharacters = makeFunctionReference<
  'query',
  Record<string, never>,
  LinkedArmoryCharacter[]
>('aionGuides/progress:linkedCharacters');
