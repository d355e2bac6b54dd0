import { ConvexError } from 'convex/values';
import { isRecord } from '@/shared/value-rules';
import { numberOf, recordOf, recordsOf, textOf } from '../../backend/answer-readers';
import { calendarDateTime, timeUntil } from '../../ui/time';

/**
 * The guild's board of groups that look for players, out of the guild's data. Whatever doesn't name
 * itself there is left out, and nothing that is missing keeps the rest from showing.
 */
export interface LfgBoard {
  /** None while the guild has the board turned off. */
  activities: LfgActivity[];
  roles: LfgRole[];
  groups: LfgGroup[];
  /** The guild's Discord channel for groups. */
  channel: { name: string | null } | null;
  /** The viewer's own character, without which one can only look. */
  characterId: string | null;
}

export interface LfgActivity {
  id: string;
  name: string;
  category: string;
  /** The size of group that it suggests. */
  size: number;
}

export interface LfgRole {
  key: string;
  label: string;
}

export interface LfgGroup {
  id: string;
  /** May be empty. */
  title: string;
  activityId: string | null;
  note: string | null;
  status: string;
  maxSize: number;
  startTime: number;
  createdAt: number;
  host: string;
  members: LfgMember[];
  /** How many of each role are wanted, the host's own seat included. */
  roleComposition: Record<string, number>;
  /** The viewer hosts it. */
  mine: boolean;
  joined: boolean;
  discordLinked: boolean;
}

export interface LfgMember {
  name: string;
  roleType: string;
}

export interface RoleSeat {
  key: string;
  label: string;
  filled: number;
  wanted: number;
}

/** The role of whoever fills in where needed. */
export const FLEX_ROLE = 'flex';

const JOINABLE_STATUSES = ['forming', 'ready'];
const USUAL_SIZE = 5;
const SOON_MS = 60_000;
const DAY_MS = 1440 * SOON_MS;

const isText = (value: unknown): value is string => typeof value === 'string';
const isNumber = (value: unknown): value is number => Number.isFinite(value);

function personName(value: unknown): string {
  const { characterName, userName } = recordOf(value);
  return textOf(characterName) ?? textOf(userName) ?? 'Unknown';
}

function roleComposition(value: unknown): Record<string, number> {
  const counts = Object.entries(recordOf(value));
  return Object.fromEntries(
    counts.filter((entry): entry is [string, number] => isNumber(entry[1]) && entry[1] > 0),
  );
}

export function lfgGroup(entry: Record<string, unknown>): LfgGroup | null {
  const { id, title, maxSize, startTime, createdAt } = entry;
  if (!isText(id) || !isText(title) || !isNumber(maxSize) || !isNumber(startTime)) return null;
  return {
    id,
    title,
    activityId: textOf(entry.activityId),
    note: textOf(entry.note),
    status: textOf(entry.status) ?? 'forming',
    maxSize,
    startTime,
    createdAt: numberOf(createdAt) ?? 0,
    host: personName(entry.host),
    members: recordsOf(entry.members).map((member) => ({
      name: personName(member),
      roleType: textOf(member.roleType) ?? FLEX_ROLE,
    })),
    roleComposition: roleComposition(entry.roleComposition),
    mine: entry.mine === true,
    joined: entry.joined === true,
    discordLinked: entry.discordLinked === true,
  };
}

export function lfgBoard(answer: unknown): LfgBoard | null {
  if (!isRecord(answer)) return null;
  const { viewer, lfgChannel } = answer;
  return {
    activities: recordsOf(answer.lfgActivities).flatMap(({ id, name, category, size }) =>
      isText(id) && isText(name) && isText(category)
        ? { id, name, category, size: numberOf(size) ?? USUAL_SIZE }
        : [],
    ),
    roles: recordsOf(answer.lfgRoles).flatMap(({ key, label }) =>
      isText(key) && isText(label) ? { key, label } : [],
    ),
    groups: recordsOf(answer.lfgGroups).flatMap((entry) => lfgGroup(entry) ?? []),
    channel: isRecord(lfgChannel) ? { name: textOf(lfgChannel.name) } : null,
    characterId: textOf(recordOf(viewer).characterId),
  };
}

export function roleLabel(roles: readonly LfgRole[], key: string): string {
  if (key === FLEX_ROLE) return 'Flex';
  const role = roles.find((known) => known.key === key);
  return role?.label ?? key.charAt(0).toUpperCase() + key.slice(1);
}

export function groupName({ title, activityId }: LfgGroup, { activities }: LfgBoard): string {
  const activity = activities.find(({ id }) => id === activityId);
  return title.trim() || activity?.name || 'Group';
}

/** How many members play each role. */
export function filledSeats({ members }: LfgGroup): ReadonlyMap<string, number> {
  const filled = new Map<string, number>();
  for (const { roleType } of members) filled.set(roleType, (filled.get(roleType) ?? 0) + 1);
  return filled;
}

/** The roles that a group wants. More members of a role than wanted sit in nobody's seat. */
export function roleSeats(group: LfgGroup, roles: readonly LfgRole[]): RoleSeat[] {
  const filled = filledSeats(group);
  const wantedSeats = new Map(Object.entries(group.roleComposition));
  const keys = new Set([...roles.map(({ key }) => key), ...wantedSeats.keys()]);
  return [...keys].flatMap((key) => {
    const wanted = wantedSeats.get(key) ?? 0;
    if (wanted === 0) return [];
    const label = roleLabel(roles, key);
    return { key, label, filled: Math.min(filled.get(key) ?? 0, wanted), wanted };
  });
}

export function seatsSummary(group: LfgGroup, roles: readonly LfgRole[]): string {
  const seats = roleSeats(group, roles).map(
    ({ label, filled, wanted }) => `${label} ${filled}/${wanted}`,
  );
  return seats.join(' · ') || 'Any role';
}

export function isFull({ members, maxSize }: LfgGroup): boolean {
  return members.length >= maxSize;
}

function takesPlayers({ status }: LfgGroup) {
  return JOINABLE_STATUSES.includes(status);
}

/** The roles that one can join as. Whoever fills in is welcome until the group is full. */
export function joinRoles(group: LfgGroup, roles: readonly LfgRole[]): string[] {
  if (isFull(group) || !takesPlayers(group)) return [];
  const seats = roleSeats(group, roles);
  const open =
    seats.length > 0 ? seats.filter(({ filled, wanted }) => filled < wanted) : [...roles];
  return [...open.map(({ key }) => key).filter((key) => key !== FLEX_ROLE), FLEX_ROLE];
}

/** Why the viewer can't join, or null. */
export function joinBlocker(group: LfgGroup, board: LfgBoard, inGroup: boolean): string | null {
  if (group.mine || group.joined) return null;
  if (board.characterId === null) return 'Follow your own character to join a group.';
  if (inGroup) return 'Leave your group to join another.';
  if (!takesPlayers(group)) return "This group isn't taking players.";
  return isFull(group) ? 'Every seat is taken.' : null;
}

export function startsText(startTime: number, now: number): string {
  const ahead = startTime - now;
  if (ahead <= SOON_MS) return 'Starting now';
  if (ahead < DAY_MS) return `Starts in ${timeUntil(startTime, now)}`;
  return `Starts ${calendarDateTime(startTime)}`;
}

export function channelLabel({ name }: NonNullable<LfgBoard['channel']>): string {
  return name ? `#${name}` : "the guild's LFG channel";
}

/** Whether the guild's data was refused because the guild plays a game without such groups. */
export function isOtherGameGuild(cause: unknown): boolean {
  return cause instanceof ConvexError && cause.data?.code === 'BAD_REQUEST';
}

/** New for every change that is asked for; a repetition keeps the one it had. */
export function requestId(): string {
  return `vantor-${crypto.randomUUID()}`;
}
