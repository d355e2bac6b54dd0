import {
  flag,
  list,
  made,
  matching,
  maybe,
  named,
  number,
  oneOf,
  or,
  type Read,
  record,
  valid,
  where,
} from '../readers';
import { boundedText } from './addon-text';
import { calendarEventId } from './wow-calendar';

const DOCUMENT_ID = /^[A-Za-z0-9_-]{1,64}$/;
const DISCORD_ID = /^\d{17,20}$/;
const LFG_KEY = /^[a-z0-9_-]{1,64}$/;
const ITEM_LINK = /^item:[\d:-]*$/;
const MAX_COUNT = 2_147_483_647;
const MAX_DURATION_MINUTES = 100_000;
const MAX_PEOPLE = 100_000;

type Maybe<Value> = Value | null | undefined;

interface PayloadProfile {
  profileAt: number;
  itemLevel?: Maybe<number>;
  talents: {
    name: string;
    points: number;
    picks: { name: string; rank: number; spellId?: Maybe<number> }[];
  }[];
  gear: {
    slot: string;
    itemId: number;
    enchantId?: Maybe<number>;
    bonusIds?: Maybe<number[]>;
  }[];
  professions: {
    name: string;
    skill: number;
    max: number;
    primary?: Maybe<boolean>;
    recipes: string[];
  }[];
}

/** What the main window knows of the guild, for the game. All times are in epoch seconds. */
export interface GuildDataPayload {
  generatedAt: number;
  calendarImports: string[];
  guild: {
    id: string;
    name: string;
    inGameName?: Maybe<string>;
    battleNetLinked: boolean;
    lfgPostsToDiscord: boolean;
    lfgChannelName: Maybe<string>;
  };
  viewer: {
    characterId: string;
    name?: Maybe<string>;
    canManageMembers: boolean;
    canViewApplications: boolean;
    canCreateActivities: boolean;
  };
  rankings?: Maybe<{
    connected: boolean;
    asOf: Maybe<number>;
    yourPlace?: Maybe<{ place: number; honorableKills: number; pvpRank: number }>;
  }>;
  members: {
    name: string;
    linked: boolean;
    player?: Maybe<string>;
    main: boolean;
    role?: Maybe<string>;
    discordId?: Maybe<string>;
    profile?: Maybe<PayloadProfile>;
  }[];
  events: {
    id: string;
    name: string;
    type?: Maybe<string>;
    startsAt: Maybe<number>;
    duration?: Maybe<number>;
    signedUp?: Maybe<number>;
    capacity?: Maybe<number>;
    myStatus?: Maybe<string>;
  }[];
  announcements: { title?: Maybe<string>; text: string; at: number }[];
  offers: {
    id: string;
    itemId: number;
    item: string;
    name: string;
    quantity: number;
    kind: string;
    price?: Maybe<number>;
    seller?: Maybe<string>;
    mine: boolean;
    expiresAt: number;
    interested: number;
    myInterest: boolean;
  }[];
  craftingRequests: {
    id: string;
    itemName: string;
    itemId?: Maybe<number>;
    quantity?: Maybe<number>;
    profession?: Maybe<string>;
    status?: Maybe<string>;
    requester?: Maybe<string>;
    crafter?: Maybe<string>;
    at: number;
  }[];
  recruitment?: Maybe<{ pending: number }>;
  pingRoles: { id: string; name: string }[];
  taxBankCharacters: string[];
  taxMailSubject?: Maybe<string>;
  taxBankDeposits?: Maybe<boolean>;
  taxBalance?: Maybe<{ copper: number; weekEndsAt: number }>;
  lfgActivities: {
    id: string;
    name: string;
    category?: Maybe<string>;
    size?: Maybe<number>;
  }[];
  lfgRoles: { key: string; label: string }[];
  lfgGroups: {
    id: string;
    title: string;
    activityId?: Maybe<string>;
    note?: Maybe<string>;
    status?: Maybe<string>;
    maxSize: number;
    startsAt: Maybe<number>;
    createdAt: number;
    host?: Maybe<string>;
    members: { name: string; role?: Maybe<string> }[];
    roles: { key: string; count: number }[];
    mine: boolean;
    joined: boolean;
    discordLinked: boolean;
  }[];
}

export interface AddonWriteResult {
  ok: boolean;
  error: string | null;
}

export type AddonGuildData = Read<typeof guildData>;
export type AddonMember = AddonGuildData['members'][number];

const count = (most = MAX_COUNT) =>
  made(
    where(number, (value) => value >= 0 && value <= most),
    Math.floor,
  );
const positive = (most?: number) => where(count(most), (value) => value > 0);
const seconds = count(Number.MAX_VALUE);
const people = or(count(MAX_PEOPLE), 0);
const bounded = (limit?: number) => valid(boundedText(limit));
const label = (limit?: number) => made(boundedText(limit), (given) => given ?? '');
const documentId = matching(DOCUMENT_ID);
const discordId = matching(DISCORD_ID);
const lfgKey = (limit: number) => where(bounded(limit), (key) => LFG_KEY.test(key));

const profile = record({
  profileAt: seconds,
  itemLevel: maybe(count(10_000)),
  talents: list(
    record({
      name: bounded(),
      points: count(1000),
      picks: list(record({ name: bounded(), rank: positive(10), spellId: maybe(positive()) }), 60),
    }),
    80,
  ),
  gear: list(
    record({
      slot: bounded(40),
      itemId: positive(),
      enchantId: maybe(positive()),
      bonusIds: list(positive(), 16),
    }),
    25,
  ),
  professions: list(
    record({
      name: bounded(),
      skill: count(10_000),
      max: count(10_000),
      primary: flag,
      recipes: list(bounded(), 400),
    }),
    12,
  ),
});

const rankings = record({
  connected: flag,
  asOf: maybe(seconds),
  yourPlace: maybe(record({ place: positive(), honorableKills: count(), pvpRank: count(14) })),
});

const guild = record({
  id: documentId,
  name: bounded(),
  inGameName: boundedText(),
  battleNetLinked: flag,
  lfgPostsToDiscord: flag,
  lfgChannelName: boundedText(100),
});

const guildData = record({
  generatedAt: seconds,
  guild: made(guild, (known) => ({ ...known, inGameName: known.inGameName ?? known.name })),
  viewer: record({
    characterId: documentId,
    name: boundedText(),
    canManageMembers: flag,
    canViewApplications: flag,
    canCreateActivities: flag,
  }),
  calendarImports: list(calendarEventId, 50),
  rankings: maybe(
    made(rankings, (known) => (known.connected ? known : { ...known, yourPlace: null })),
  ),
  taxBankDeposits: flag,
  taxBalance: maybe(
    made(record({ copper: count(Number.MAX_SAFE_INTEGER), weekEndsAt: seconds }), (balance) =>
      balance.copper && balance.weekEndsAt ? balance : null,
    ),
  ),
  members: list(
    record({
      name: bounded(),
      linked: flag,
      player: boundedText(),
      main: flag,
      role: boundedText(40),
      discordId: maybe(discordId),
      profile: maybe(profile),
    }),
    1000,
  ),
  pingRoles: list(record({ id: discordId, name: bounded(100) }), 25),
  taxBankCharacters: list(bounded(), 10),
  taxMailSubject: boundedText(48),
  events: list(
    record({
      id: documentId,
      name: bounded(),
      type: label(40),
      startsAt: seconds,
      duration: maybe(count(MAX_DURATION_MINUTES)),
      signedUp: people,
      capacity: maybe(count(MAX_PEOPLE)),
      myStatus: boundedText(40),
    }),
    25,
  ),
  announcements: list(record({ title: label(), text: bounded(500), at: seconds }), 5),
  offers: list(
    record({
      id: documentId,
      itemId: positive(),
      item: where(bounded(1024), (item) => ITEM_LINK.test(item)),
      name: bounded(),
      quantity: positive(),
      kind: oneOf('sale', 'trade', 'gift'),
      price: maybe(count()),
      seller: label(),
      mine: flag,
      expiresAt: seconds,
      interested: people,
      myInterest: flag,
    }),
    60,
  ),
  craftingRequests: list(
    record({
      id: documentId,
      itemName: bounded(255),
      itemId: maybe(positive()),
      quantity: or(positive(), 1),
      profession: boundedText(60),
      status: label(40),
      requester: label(),
      crafter: boundedText(),
      at: seconds,
    }),
    30,
  ),
  lfgActivities: list(
    record({ id: lfgKey(64), name: bounded(), category: label(40), size: maybe(positive()) }),
    120,
  ),
  lfgRoles: list(record({ key: lfgKey(40), label: bounded(40) }), 12),
  lfgGroups: list(
    record({
      id: documentId,
      title: bounded(),
      activityId: maybe(lfgKey(64)),
      note: label(500),
      status: label(40),
      maxSize: positive(),
      startsAt: seconds,
      createdAt: seconds,
      host: label(),
      members: list(record({ name: bounded(), role: label(40) }), 40),
      roles: list(record({ key: bounded(40), count: count(40) }), 12),
      mine: flag,
      joined: flag,
      discordLinked: flag,
    }),
    30,
  ),
  recruitment: maybe(record({ pending: count(MAX_PEOPLE) })),
});

/** The guild data that is written for the game, or null when its core is missing. */
export const addonGuildData = maybe(named('guild data', guildData));
