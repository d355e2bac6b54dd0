import {
  list,
  made,
  maybe,
  nullOr,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { question } from '../door';
import { fractionDigits } from './characters';

/** What the followed character has to see and do. Times are epoch milliseconds. */

const shell = record({
  guild: maybe(record({ id: text, name: or(text, '') })),
  activeCharacter: maybe(
    record({
      characterId: text,
      name: text,
      guildId: maybe(text),
      gameSlug: maybe(text),
    }),
  ),
});

/** The character that the account follows, if it has any. */
const followed = made(shell, ({ guild, activeCharacter }) => {
  if (!activeCharacter) return { character: null };
  const { characterId: id, name, guildId, gameSlug } = activeCharacter;
  return {
    character: {
      id,
      name,
      /** Empty without a guild. */
      guildName: guild?.name ?? '',
      guildId: guild?.id ?? guildId,
      gameSlug,
    },
  };
});
export type DashboardCharacter = NonNullable<Read<typeof followed>['character']>;

const activity = record({
  id: text,
  name: text,
  /** 0 when no start is set. */
  scheduledAt: or(number, 0),
  durationMinutes: or(number, 0),
  /** Null while the character has not answered. The backend may come to know other words. */
  myStatus: maybe(text),
  /** Empty when the activity takes no answers in the app. */
  allowedResponseTypes: list(oneOf('signed_up', 'tentative', 'declined')),
  currentParticipants: or(number, 0),
  /** Null or 0 for no cap. */
  maxParticipants: maybe(number),
  description: maybe(text),
  status: or(text, ''),
  responseDeadline: maybe(number),
  activityTypeIconUrl: maybe(text),
  activityTypeName: maybe(text),
  /** The parties that the character is in. */
  partyAssignments: list(record({ name: text })),
});
export type GuildActivity = Read<typeof activity>;

const attendance = record({
  attendancePercentage: number,
  attendedCount: number,
  totalActivities: number,
  attendanceTargetPercentage: number,
});

const balance = record({
  metric: record({ displayName: text, decimalPlaces: maybe(fractionDigits) }),
  currentValue: number,
});

const count = or(number, 0);

export const dashboard = {
  /** Null when the session is no longer valid. */
  shell: question('playerDashboard:dashboardShell').answers(nullOr(followed)),

  activities: question<{ now: number; windowMs: number }>(
    'playerDashboard:guildActivitiesAt',
  ).answers(list(activity)),

  attendance: question<{ calendarTimezone: string; now: number }>(
    'playerDashboard:attendanceAt',
  ).answers(record({ attendance: maybe(attendance) })),

  metric: question('playerDashboard:metricData').answers(record({ metricBalance: maybe(balance) })),

  pendingRolls: question<{ guildId: string; page: number; limit: number }>(
    'lootRolls:getPendingRolls',
  ).answers(
    /** `closesAt` is 0 when unknown. */
    record({ data: list(record({ id: text, itemName: text, closesAt: or(number, 0) })) }),
  ),

  leave: question<{ characterId: string }>('guildLeaveOfAbsence:getMyLoAStats').answers(
    record({ pending: count, active: count }),
  ),
};
