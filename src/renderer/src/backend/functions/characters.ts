import { AION2_SCHEDULE_REGIONS } from '@/shared/aion2-schedules/regions';
import {
  dictionary,
  either,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  moment,
  number,
  oneOf,
  only,
  or,
  type Read,
  type Reader,
  record,
  text,
} from '@/shared/readers';
import { isWholeBetween } from '@/shared/value-rules';
import { order, question } from '../door';

/** The account's own characters, and what their guilds have noted about them. */

const count = or(number, 0);

const attendance = {
  /** Null without any activity that counts. */
  percentage: maybe(number),
  attended: count,
  total: count,
  attendanceTargetPercentage: count,
};

export const fractionDigits = only((value): value is number => isWholeBetween(value, 0, 20));

const metric = record({
  id: text,
  name: text,
  shortLabel: maybeWords,
  balance: count,
  decimalPlaces: or(fractionDigits, 0),
  /** "percentage" adds a percent sign. */
  displayFormat: or(text, 'number'),
});
export type CharacterMetric = Read<typeof metric>;

const event = { id: text, occurredAt: moment, title: or(text, '') };

/** Something that happened to a character. */
const historyEvent = either(
  either(
    record({ ...event, kind: oneOf('activity'), status: text }),
    record({ ...event, kind: oneOf('reward'), amount: number, metricName: or(text, '') }),
  ),
  record({
    ...event,
    kind: () => 'loot' as const,
    itemImage: maybeWords,
    lootKind: oneOf('auction', 'roll'),
    lootId: text,
    outcome: or(text, ''),
  }),
);
export type HistoryEvent = Read<typeof historyEvent>;

const wishes = record({
  data: list(
    record({
      id: text,
      item: record({ name: text, icon: maybeWords, category: maybeWords }),
      priority: number,
      notes: maybeWords,
    }),
  ),
  pendingApprovals: list(
    record({
      id: text,
      item: record({ name: text, icon: maybeWords }),
      requestedPriority: number,
    }),
  ),
  pagination: maybe(record({ total: maybe(number) })),
});

/** A part of a record. Where the next one begins comes back as `before`. */
type OfRecord = { characterId: string; limit: number; before?: string };
const nextCursor = maybe(text);

// The backend keeps answers by the hour, so `now` has to be the start of one.
export const records = {
  overview: question<{ characterId: string; now: number }>(
    'characters/progress:getOverview',
  ).answers(
    record({
      identity: record({
        characterName: text,
        guildName: or(text, 'No guild'),
        gameName: or(text, ''),
      }),
      attendance: record(attendance),
      metrics: list(metric),
      primaryMetricChange30Days: count,
      recentHistory: list(historyEvent),
    }),
  ),

  attendance: question<OfRecord & { now: number; range: '30' | '90' | 'all' }>(
    'characters/progress:getAttendance',
  ).answers(
    record({
      summary: record({ ...attendance, noShow: count, noReply: count }),
      events: list(historyEvent),
      nextCursor,
    }),
  ),

  rewards: question<OfRecord & { metricId?: string }>('characters/progress:getRewards').answers(
    record({ metrics: list(metric), changes: list(historyEvent), nextCursor }),
  ),

  history: question<OfRecord & { filter: 'all' | 'activities' | 'rewards' | 'loot' }>(
    'characters/progress:getHistory',
  ).answers(record({ events: list(historyEvent), nextCursor })),

  wishlist: question<{
    characterId: string;
    includePending: true;
    limit: number;
    page: number;
    sort?: { id: 'priority'; desc: true }[];
  }>('wishlists:getMyWishlist').answers(
    made(wishes, ({ pagination, ...wishlist }) => ({
      ...wishlist,
      total: pagination?.total ?? wishlist.data.length,
    })),
  ),
};

const option = record({ value: text, label: text, icon: maybeWords });
export type FieldOption = Read<typeof option>;

/** A numeric text counts, too. */
const place: Reader<number> = (value) => Number(value) || 0;

/** What a game asks about its characters. */
const field = record({
  /** Dotted; its last part names the field. */
  configKey: text,
  jsonValue: record({
    required: flag,
    fieldType: maybe(text),
    label: maybe(text),
    displayOrder: place,
    validation: maybe(record({ options: list(option) })),
    /** The key of another field, whose value decides about the options. */
    dependsOn: maybe(text),
    dependsOnOptions: maybe(dictionary(list(option))),
  }),
});
export type CharacterField = Read<typeof field>;

const armoryCharacter = record({
  characterId: text,
  name: text,
  serverId: number,
  region: oneOf(...AION2_SCHEDULE_REGIONS),
});
export type LinkedArmoryCharacter = Read<typeof armoryCharacter>;

const followable = record({
  characterId: text,
  characterName: text,
  guild: maybe(record({ name: text })),
  game: record({ name: text, slug: text }),
});
export type FollowableCharacter = Read<typeof followable>;

/** An AION 2 character of the account that no Armory profile belongs to. */
const unlinkedCharacter = record({ characterId: text, name: text, guildNames: list(text) });
export type UnlinkedCharacter = Read<typeof unlinkedCharacter>;

export const characters = {
  games: question('publicDirectory:publicGames').answers(list(record({ slug: text, id: text }))),

  fields: question<{ gameId: string }>('gameData:characterFieldConfig').answers(
    made(record({ characterFields: list(field) }), ({ characterFields }) => characterFields),
  ),

  /** Makes another character each time: an order whose answer was lost must not be given again. */
  create: order<{ gameId: string; name: string; gameData: Record<string, string | number> }>(
    'characters:create',
  ).answers(record({ id: text })),

  followable: question('characters/following:followable').answers(list(followable)),

  /** The app follows one of them at a time. */
  follow: order<{ characterId: string }>('characters/following:follow'),

  unlinked: question('aionArmory/access:unlinkedCharacters').answers(list(unlinkedCharacter)),

  linked: question('aionGuides/progress:linkedCharacters').answers(list(armoryCharacter)),
};
