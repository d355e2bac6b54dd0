import { isRecord } from '../value-rules';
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

export type AddonGuildData = NonNullable<ReturnType<typeof addonGuildData>>;
export type AddonMember = AddonGuildData['members'][number];

function seconds(value: unknown): number | null {
  return count(value, Number.MAX_VALUE);
}

function count(value: unknown, most = MAX_COUNT): number | null {
  return typeof value === 'number' && value >= 0 && value <= most ? Math.floor(value) : null;
}

function positiveId(value: unknown): number | null {
  return count(value) || null;
}

function textLike(pattern: RegExp, value: unknown): string | null {
  return typeof value === 'string' && pattern.test(value) ? value : null;
}

const documentId = (value: unknown) => textLike(DOCUMENT_ID, value);
const discordId = (value: unknown) => textLike(DISCORD_ID, value);
const lfgKey = (value: unknown, limit: number) => textLike(LFG_KEY, boundedText(value, limit));

/** The sound items among the first of a list. */
function list<Item>(value: unknown, most: number, read: (item: unknown) => Item | null): Item[] {
  if (!Array.isArray(value)) return [];
  return value
    .slice(0, most)
    .map((item) => read(item))
    .filter((item) => item !== null);
}

/** Like `list`, for items that are records. */
function records<Item>(
  value: unknown,
  most: number,
  read: (item: Record<string, unknown>) => Item | null,
): Item[] {
  return list(value, most, (item) => (isRecord(item) ? read(item) : null));
}

type Complete<Fields> = { [Name in keyof Fields]: NonNullable<Fields[Name]> };

/** The fields that an item can't do without, or null when one of them is absent. */
function required<Fields extends object>(fields: Fields): Complete<Fields> | null {
  return Object.values(fields).includes(null) ? null : (fields as Complete<Fields>);
}

function talentPick(pick: Record<string, unknown>) {
  const needed = required({ name: boundedText(pick.name), rank: count(pick.rank, 10) || null });
  return needed && { ...needed, spellId: positiveId(pick.spellId) };
}

function talentTree(tree: Record<string, unknown>) {
  const needed = required({ name: boundedText(tree.name), points: count(tree.points, 1000) });
  return needed && { ...needed, picks: records(tree.picks, 60, talentPick) };
}

function gearPiece(piece: Record<string, unknown>) {
  const needed = required({ slot: boundedText(piece.slot, 40), itemId: positiveId(piece.itemId) });
  return (
    needed && {
      ...needed,
      enchantId: positiveId(piece.enchantId),
      bonusIds: list(piece.bonusIds, 16, positiveId),
    }
  );
}

function profession(known: Record<string, unknown>) {
  const needed = required({
    name: boundedText(known.name),
    skill: count(known.skill, 10_000),
    max: count(known.max, 10_000),
  });
  return (
    needed && {
      ...needed,
      primary: known.primary === true,
      recipes: list(known.recipes, 400, (recipe) => boundedText(recipe)),
    }
  );
}

function memberProfile(value: unknown) {
  if (!isRecord(value)) return null;
  const profileAt = seconds(value.profileAt);
  if (profileAt === null) return null;
  return {
    profileAt,
    itemLevel: count(value.itemLevel, 10_000),
    talents: records(value.talents, 80, talentTree),
    gear: records(value.gear, 25, gearPiece),
    professions: records(value.professions, 12, profession),
  };
}

function member(known: Record<string, unknown>) {
  const name = boundedText(known.name);
  if (name === null) return null;
  return {
    name,
    linked: known.linked === true,
    player: boundedText(known.player),
    main: known.main === true,
    role: boundedText(known.role, 40),
    discordId: discordId(known.discordId),
    profile: memberProfile(known.profile),
  };
}

function place(value: unknown) {
  if (!isRecord(value)) return null;
  return required({
    place: positiveId(value.place),
    honorableKills: count(value.honorableKills),
    pvpRank: count(value.pvpRank, 14),
  });
}

function guildRankings(value: unknown) {
  if (!isRecord(value)) return null;
  const connected = value.connected === true;
  return {
    connected,
    asOf: seconds(value.asOf),
    yourPlace: connected ? place(value.yourPlace) : null,
  };
}

function taxBalance(value: unknown) {
  if (!isRecord(value)) return null;
  return required({
    copper: count(value.copper, Number.MAX_SAFE_INTEGER) || null,
    weekEndsAt: seconds(value.weekEndsAt) || null,
  });
}

function guildEvent(event: Record<string, unknown>) {
  const needed = required({
    id: documentId(event.id),
    name: boundedText(event.name),
    startsAt: seconds(event.startsAt),
  });
  return (
    needed && {
      id: needed.id,
      name: needed.name,
      type: boundedText(event.type, 40) ?? '',
      startsAt: needed.startsAt,
      duration: count(event.duration, MAX_DURATION_MINUTES),
      signedUp: count(event.signedUp, MAX_PEOPLE) ?? 0,
      capacity: count(event.capacity, MAX_PEOPLE),
      myStatus: boundedText(event.myStatus, 40),
    }
  );
}

function announcement(posted: Record<string, unknown>) {
  const needed = required({ text: boundedText(posted.text, 500), at: seconds(posted.at) });
  return needed && { title: boundedText(posted.title) ?? '', ...needed };
}

function marketOffer(offer: Record<string, unknown>) {
  const needed = required({
    id: documentId(offer.id),
    itemId: positiveId(offer.itemId),
    item: textLike(ITEM_LINK, boundedText(offer.item, 1024)),
    name: boundedText(offer.name),
    quantity: positiveId(offer.quantity),
    kind: textLike(/^(sale|trade|gift)$/, offer.kind),
  });
  const expiresAt = seconds(offer.expiresAt);
  if (!needed || expiresAt === null) return null;
  return {
    ...needed,
    price: count(offer.price),
    seller: boundedText(offer.seller) ?? '',
    mine: offer.mine === true,
    expiresAt,
    interested: count(offer.interested, MAX_PEOPLE) ?? 0,
    myInterest: offer.myInterest === true,
  };
}

function craftingRequest(request: Record<string, unknown>) {
  const needed = required({
    id: documentId(request.id),
    itemName: boundedText(request.itemName, 255),
  });
  const at = seconds(request.at);
  if (!needed || at === null) return null;
  return {
    ...needed,
    itemId: positiveId(request.itemId),
    quantity: positiveId(request.quantity) ?? 1,
    profession: boundedText(request.profession, 60),
    status: boundedText(request.status, 40) ?? '',
    requester: boundedText(request.requester) ?? '',
    crafter: boundedText(request.crafter),
    at,
  };
}

function lfgActivity(activity: Record<string, unknown>) {
  const needed = required({ id: lfgKey(activity.id, 64), name: boundedText(activity.name) });
  return (
    needed && {
      ...needed,
      category: boundedText(activity.category, 40) ?? '',
      size: positiveId(activity.size),
    }
  );
}

function lfgGroupMember(joined: Record<string, unknown>) {
  const name = boundedText(joined.name);
  return name === null ? null : { name, role: boundedText(joined.role, 40) ?? '' };
}

function lfgGroup(group: Record<string, unknown>) {
  const needed = required({
    id: documentId(group.id),
    title: boundedText(group.title),
    maxSize: positiveId(group.maxSize),
    startsAt: seconds(group.startsAt),
    createdAt: seconds(group.createdAt),
  });
  return (
    needed && {
      id: needed.id,
      title: needed.title,
      activityId: lfgKey(group.activityId, 64),
      note: boundedText(group.note, 500) ?? '',
      status: boundedText(group.status, 40) ?? '',
      maxSize: needed.maxSize,
      startsAt: needed.startsAt,
      createdAt: needed.createdAt,
      host: boundedText(group.host) ?? '',
      members: records(group.members, 40, lfgGroupMember),
      roles: records(group.roles, 12, (role) =>
        required({ key: boundedText(role.key, 40), count: count(role.count, 40) }),
      ),
      mine: group.mine === true,
      joined: group.joined === true,
      discordLinked: group.discordLinked === true,
    }
  );
}

/** The guild data that is written for the game, or null when its core is missing. */
export function addonGuildData(payload: unknown) {
  if (!isRecord(payload) || !isRecord(payload.guild)) return null;
  const { guild } = payload;
  const viewer = isRecord(payload.viewer) ? payload.viewer : {};
  const needed = required({
    generatedAt: seconds(payload.generatedAt),
    id: documentId(guild.id),
    name: boundedText(guild.name),
    characterId: documentId(viewer.characterId),
  });
  if (!needed) return null;

  const pending = isRecord(payload.recruitment)
    ? count(payload.recruitment.pending, MAX_PEOPLE)
    : null;
  return {
    generatedAt: needed.generatedAt,
    guild: {
      id: needed.id,
      name: needed.name,
      inGameName: boundedText(guild.inGameName) ?? needed.name,
      battleNetLinked: guild.battleNetLinked === true,
      lfgPostsToDiscord: guild.lfgPostsToDiscord === true,
      lfgChannelName: boundedText(guild.lfgChannelName, 100),
    },
    viewer: {
      characterId: needed.characterId,
      name: boundedText(viewer.name),
      canManageMembers: viewer.canManageMembers === true,
      canViewApplications: viewer.canViewApplications === true,
      canCreateActivities: viewer.canCreateActivities === true,
    },
    calendarImports: list(payload.calendarImports, 50, calendarEventId),
    rankings: guildRankings(payload.rankings),
    taxBankDeposits: payload.taxBankDeposits === true,
    taxBalance: taxBalance(payload.taxBalance),
    members: records(payload.members, 1000, member),
    pingRoles: records(payload.pingRoles, 25, (role) =>
      required({ id: discordId(role.id), name: boundedText(role.name, 100) }),
    ),
    taxBankCharacters: list(payload.taxBankCharacters, 10, (name) => boundedText(name)),
    taxMailSubject: boundedText(payload.taxMailSubject, 48),
    events: records(payload.events, 25, guildEvent),
    announcements: records(payload.announcements, 5, announcement),
    offers: records(payload.offers, 60, marketOffer),
    craftingRequests: records(payload.craftingRequests, 30, craftingRequest),
    lfgActivities: records(payload.lfgActivities, 120, lfgActivity),
    lfgRoles: records(payload.lfgRoles, 12, (role) =>
      required({ key: lfgKey(role.key, 40), label: boundedText(role.label, 40) }),
    ),
    lfgGroups: records(payload.lfgGroups, 30, lfgGroup),
    recruitment: pending === null ? null : { pending },
  };
}
