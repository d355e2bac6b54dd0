import {
  boolean,
  dictionary,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  oneOf,
  only,
  or,
  pageOf,
  type Read,
  type Reader,
  record,
  text,
} from '@/shared/readers';
import { question } from '../door';

/** A WoW Forever guild as one of its characters sees it: what the game's addon shows of it, too. */

const USUAL_SIZE = 5;
/** The role of whoever fills in where needed. */
export const FLEX_ROLE = 'flex';

const seats = only((value): value is number => Number.isInteger(value) && (value as number) >= 0);

const person = record({ characterName: maybe(text), userName: maybe(text) });

const personName = made(
  person,
  ({ characterName, userName }) => characterName ?? userName ?? 'Unknown',
);

const lfgMember: Reader<{ name: string; roleType: string }> = (value, at) => ({
  name: personName(value, at),
  ...record({ roleType: or(text, FLEX_ROLE) })(value, at),
});

const lfgGroup = record({
  id: text,
  /** May be empty. */
  title: text,
  activityId: maybe(text),
  note: maybe(text),
  status: or(text, 'forming'),
  maxSize: number,
  startTime: number,
  createdAt: or(number, 0),
  host: or(personName, 'Unknown'),
  members: list(lfgMember),
  /** How many of each role are wanted, the host's own seat included. */
  roleComposition: dictionary(seats),
  /** The viewer hosts it. */
  mine: flag,
  joined: flag,
  discordLinked: flag,
});
export type LfgGroup = Read<typeof lfgGroup>;

const lfgActivity = record({
  id: text,
  name: text,
  category: text,
  /** The size of group that it suggests. */
  size: or(number, USUAL_SIZE),
});
export type LfgActivity = Read<typeof lfgActivity>;

const lfgRole = record({ key: text, label: text });
export type LfgRole = Read<typeof lfgRole>;

const craftingRequest = record({
  id: text,
  itemName: text,
  /** The backend's word for how far it is. */
  status: text,
  itemId: maybe(number),
  quantity: or(number, 1),
  profession: maybe(text),
  requester: or(text, ''),
  crafter: maybe(text),
  at: or(number, 0),
  note: maybeWords,
  askedCrafter: maybe(text),
  requesterCharacterId: maybe(text),
  crafterCharacterId: maybe(text),
  finishStep: or(oneOf('review', 'pickup'), 'pickup'),
  /** Finishing it takes notes that only the web app asks for. */
  finishesOnWeb: flag,
  materialsSuppliedBy: or(oneOf('crafter', 'requester'), 'requester'),
  viewerPart: maybe(oneOf('requester', 'crafter', 'asked')),
});
export type CraftingRequest = Read<typeof craftingRequest>;

const gear = list(
  record({ slot: text, itemId: number, enchantId: maybe(number), bonusIds: list(number) }),
);

const profession = record({
  name: text,
  skill: number,
  max: number,
  primary: flag,
  recipeCount: or(number, 0),
  recipes: list(text),
});

const memberProfile = record({
  fetchedAt: maybe(number),
  itemLevel: maybe(number),
  /** The points in each talent tree. */
  talents: list(record({ name: text, points: or(number, 0) })),
  gear,
  professions: list(profession),
});
export type MemberProfile = Read<typeof memberProfile>;

const panelMember = record({
  /** Members are told apart by it. */
  name: text,
  linked: flag,
  player: maybe(text),
  isMain: flag,
  role: maybe(text),
  discordId: maybe(text),
  /** What Battle.net says about the character. */
  profile: maybe(memberProfile),
});
export type PanelMember = Read<typeof panelMember>;

const viewer = record({
  /** None while the viewer follows no character of their own. */
  characterId: maybe(text),
  characterName: or(text, ''),
  canManageMembers: flag,
  canViewApplications: flag,
  canCreateActivities: flag,
});

const panel = record({
  guildName: or(text, ''),
  guildInGameName: maybe(text),
  battleNetLinked: flag,
  /** Changes with the members' profiles. */
  profilesRevision: maybe(number),
  viewer: or(viewer, viewer({})),

  craftingUsable: maybe(boolean),
  craftingRequests: maybe(list(craftingRequest)),

  /** None while the guild has its board of groups turned off. */
  lfgActivities: list(lfgActivity),
  lfgRoles: list(lfgRole),
  lfgGroups: list(lfgGroup),
  /** The guild's Discord channel for groups. */
  lfgChannel: maybe(record({ name: maybe(text) })),

  calendarImports: list(text),
  events: list(
    record({
      id: text,
      name: text,
      type: maybe(text),
      startsAt: number,
      duration: maybe(number),
      signedUp: maybe(number),
      capacity: maybe(number),
      myStatus: maybe(text),
    }),
  ),
  announcements: list(record({ title: maybe(text), text, at: number })),
  offers: list(
    record({
      id: text,
      itemId: number,
      item: text,
      name: text,
      quantity: number,
      kind: text,
      price: maybe(number),
      seller: maybe(text),
      mine: flag,
      expiresAt: number,
      interested: or(number, 0),
      myInterest: flag,
    }),
  ),
  recruitment: maybe(record({ pending: number })),
  pingRoles: list(record({ id: text, name: text })),
  taxBankCharacters: list(text),
  taxMailSubject: maybe(text),
  taxBankDeposits: flag,
  taxBalance: maybe(record({ copper: number, weekEndsAt: number })),
});

const memberDetails = record({
  name: text,
  characterId: maybe(text),
  characterClass: maybe(text),
  avatarUrl: maybe(text),
  recipes: list(record({ profession: text, names: list(text) })),
  talentPicks: list(record({ tree: text, name: text, rank: number, spellId: maybe(number) })),
  gear: maybe(gear),
});
export type MemberDetails = Read<typeof memberDetails>;

type Member = { guildId: string; characterId: string };

export const guildPanel = {
  data: question<Member & { now: number; includeMembers: false }>(
    'gameAddon/guildData:guildData',
  ).answers(
    made(panel, ({ craftingUsable, craftingRequests, ...known }) => ({
      ...known,
      craftingUsable: craftingUsable ?? craftingRequests !== null,
      craftingRequests: craftingRequests ?? [],
    })),
  ),
  roster: question<Member>('gameAddon/guildData:guildRoster').answers(list(panelMember)),
  /** The long lists of every member. */
  memberDetails: question<Member & { paginationOpts: { numItems: number; cursor: string | null } }>(
    'gameAddon/guildData:memberDetails',
  ).answers(pageOf(memberDetails)),
};

/** All that is known of a guild but for its members. */
export type GuildPanel = Read<typeof guildPanel.data.read>;
