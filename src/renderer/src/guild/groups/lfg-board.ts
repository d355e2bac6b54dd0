import { capitalized } from '@/lib/words';
import { DAY_MS } from '@/shared/clock';
import { REQUEST } from '../../backend/functions/groups';
import {
  FLEX_ROLE,
  type GuildPanel,
  type LfgActivity,
  type LfgGroup,
  type LfgRole,
} from '../../backend/functions/guild-panel';
import { calendarDateTime, timeUntil } from '../../ui/time';

/** The guild's board of groups that look for players. */
export interface LfgBoard {
  /** None while the guild has the board turned off. */
  activities: readonly LfgActivity[];
  roles: readonly LfgRole[];
  groups: readonly LfgGroup[];
  /** The guild's Discord channel for groups. */
  channel: { name: string | null } | null;
  /** The viewer's own character, without which one can only look. */
  characterId: string | null;
}

export interface RoleSeat {
  key: string;
  label: string;
  filled: number;
  wanted: number;
}

const JOINABLE_STATUSES = ['forming', 'ready'];
const SOON_MS = 60_000;

export function lfgBoard(panel: GuildPanel): LfgBoard {
  return {
    activities: panel.lfgActivities,
    roles: panel.lfgRoles,
    groups: panel.lfgGroups,
    channel: panel.lfgChannel,
    characterId: panel.viewer.characterId,
  };
}

export function roleLabel(roles: readonly LfgRole[], key: string): string {
  if (key === FLEX_ROLE) return 'Flex';
  const role = roles.find((known) => known.key === key);
  return role?.label ?? capitalized(key);
}

export function groupName(
  { title, activityId }: Pick<LfgGroup, 'title' | 'activityId'>,
  { activities }: Pick<LfgBoard, 'activities'>,
): string {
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

/** The viewer hosts it or is in it. */
export function isOwn({ mine, joined }: LfgGroup): boolean {
  return mine || joined;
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
  if (isOwn(group)) return null;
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

/** New for every group that is asked for; a repetition keeps the one it had. */
export function requestId(): string {
  return `${REQUEST}${crypto.randomUUID()}`;
}
