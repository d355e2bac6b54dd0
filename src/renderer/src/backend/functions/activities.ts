import {
  flag,
  list,
  maybe,
  maybeWords,
  number,
  or,
  type Read,
  record,
  text,
  words,
} from '@/shared/readers';
import { order, question } from '../door';

const partyMember = record({
  characterId: text,
  characterName: text,
  avatarUrl: maybeWords,
  isActiveCharacter: flag,
  isLeader: flag,
  /** "tank", "healer", "dps", "support" or another word of the game. */
  role: maybeWords,
  /** Stands in place of the role's own text and colour. */
  roleLabel: maybeWords,
  roleColor: maybeWords,
  selectedClass: maybe(record({ name: words, icon: maybeWords })),
  selectedBuild: maybe(record({ name: words })),
});
export type ActivityPartyMember = Read<typeof partyMember>;

const party = record({
  id: text,
  name: text,
  /** "ready", "incomplete", "forming" or another word. */
  status: or(text, ''),
  /** The followed character is in it. */
  isActiveCharacterParty: flag,
  members: list(partyMember),
});
export type ActivityParty = Read<typeof party>;

const lineup = record({
  lineupName: text,
  /** "assigned", "sitting_out" or another word, which reads as unassigned. */
  status: or(text, ''),
  partyName: maybeWords,
});
export type ActivityLineup = Read<typeof lineup>;

const checkIn = record({
  windowStartsAt: maybe(number),
  windowEndsAt: maybe(number),
  isOpen: flag,
});
const reveal = record({ revealed: flag, revealAt: maybe(number) });

/** One activity as it concerns one character. Times are epoch milliseconds. */
const details = record({
  participantCount: maybe(number),
  responseCount: maybe(number),
  /** Why this character can't answer in the app. */
  responseUnavailableReason: maybeWords,
  isMandatory: flag,
  countsTowardAttendance: (value) => value !== false,
  checkIn: or(checkIn, checkIn({})),
  response: maybe(record({ checkedInAt: maybe(number) })),
  partyReveal: or(reveal, reveal({})),
  parties: list(party),
  lineups: list(lineup),
});
export type ActivityDetails = Read<typeof details>;

const pastActivity = record({
  id: text,
  name: text,
  scheduledAt: number,
  activityType: maybeWords,
  /** What became of the character's part. */
  response: maybe(record({ status: maybeWords })),
});
export type PastActivity = Read<typeof pastActivity>;

type Member = { guildId: string; characterId: string };

export const activities = {
  details: question<Member & { activityId: string }>(
    'activities/participation:activityDetails',
  ).answers(details),

  history: question<Member & { now: number }>('activities/participation:listHistory').answers(
    record({ activities: list(pastActivity), hasMore: flag }),
  ),

  respond: order<{
    guildId: string;
    activityId: string;
    targetCharacterId: string;
    /** JSON text of a record with the `responseType`. */
    input: string;
    requestId: string;
  }>('activities/lifecycle:updateActivityResponse').knownBy('requestId'),
};
