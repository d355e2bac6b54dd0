import { guilds, type Membership, memberships } from './guilds';
import type { Random } from './random';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE, onDay } from './time';

export interface Activity extends Entry {
  guildId: string;
  name: string;
  /** Words joined by underscores, such as "boss_raid". */
  type: string;
  description: string | null;
  scheduledAt: number;
  durationMinutes: number;
  status: 'scheduled' | 'completed' | 'cancelled';
  maxParticipants: number | null;
  responseDeadline: number | null;
  isMandatory: boolean;
  countsTowardAttendance: boolean;
}

export type AnswerStatus = 'signed_up' | 'tentative' | 'declined';
export type SignUpStatus =
  | AnswerStatus
  | 'waitlisted'
  | 'attended'
  | 'late'
  | 'no_show'
  | 'excused'
  | 'cancelled'
  | 'left_early';

export interface SignUp extends Entry {
  activityId: string;
  characterId: string;
  status: SignUpStatus;
  respondedAt: number;
  checkedInAt: number | null;
}

export interface Party extends Entry {
  activityId: string;
  name: string;
  leaderId: string;
  characterIds: string[];
}

interface Plan {
  name: string;
  type: string;
  hour: number;
  durationMinutes: number;
  maxParticipants: number | null;
  description?: string;
}

const plan = (
  name: string,
  type: string,
  hour: number,
  durationMinutes: number,
  maxParticipants: number | null = null,
  description?: string,
): Plan => ({ name, type, hour, durationMinutes, maxParticipants, description });

const PLANS: Record<string, Plan[]> = {
  lanterns: [
    plan(
      'Abyssal Forge: Ludra',
      'boss_raid',
      20,
      120,
      16,
      'Bring resist scrolls and two draughts.',
    ),
    plan('Artifact siege', 'siege', 21, 45),
    plan('Deus Research Base', 'dungeon_run', 19, 90, 8),
    plan('Field boss round', 'field_boss', 18, 60, null, 'Meet at the western obelisk.'),
    plan('Fire Temple for newcomers', 'dungeon_run', 17, 75, 4),
  ],
  longway: [
    plan('The Sunken Court', 'raid', 20, 180, 40, 'Summons start a quarter of an hour early.'),
    plan('Mooncrag Keep', 'raid', 19, 120, 20),
    plan('Battleground evening', 'pvp', 21, 90, 10),
    plan('Levelling company', 'social', 18, 120),
  ],
  lowstreet: [
    plan('Property claims', 'siege', 20, 60, null, 'Meet behind the Old Tannery.'),
    plan('Supply run', 'social', 19, 90, 6),
    plan('Conflict night', 'pvp', 21, 90, 12),
  ],
};

const RUNNING: Record<string, Plan> = {
  lanterns: plan(
    'Draupnir Cavern, two groups',
    'dungeon_run',
    0,
    100,
    8,
    'Voice in the second room.',
  ),
  longway: plan('Emberfall world bosses', 'raid', 0, 100, 40),
  lowstreet: plan('Watch over Harbour Mill', 'siege', 0, 100),
};

const FIRST_DAY = -84;
const LAST_DAY = 20;

export const activities = defineTable<Activity>('activities', ({ now, random, rows }) =>
  rows(guilds).flatMap((guild) => {
    const plans = PLANS[guild.id] ?? [];
    const found: Activity[] = [];
    const add = (event: Plan, scheduledAt: number) => {
      const over = scheduledAt + event.durationMinutes * MINUTE < now;
      const { hour, ...fields } = event;
      found.push({
        ...fields,
        id: `${guild.id}event${found.length}`,
        guildId: guild.id,
        description: event.description ?? null,
        scheduledAt,
        status: random.chance(0.04) ? 'cancelled' : over ? 'completed' : 'scheduled',
        responseDeadline: event.type.endsWith('raid') ? scheduledAt - HOUR : null,
        isMandatory: event.type === 'boss_raid',
        countsTowardAttendance: event.type !== 'social',
      });
    };
    let turn = 0;
    for (let day = FIRST_DAY; day <= LAST_DAY; day += random.int(1, 3)) {
      const event = plans[turn++ % plans.length]!;
      if (day !== 0) add(event, onDay(now, day, event.hour));
    }
    // Whatever the hour of the start, something lies ahead today.
    const soon = Math.ceil(now / HOUR) * HOUR + 2 * HOUR;
    add(plans[0]!, soon);
    add(plans[2]!, soon + 3 * HOUR);
    // And something is going on.
    add(RUNNING[guild.id]!, now - 25 * MINUTE);
    return found;
  }),
);

const PAST: SignUpStatus[] = [
  ...Array<SignUpStatus>(14).fill('attended'),
  'late',
  'late',
  'left_early',
  'no_show',
  'excused',
  'declined',
];
const AHEAD: SignUpStatus[] = [
  ...Array<SignUpStatus>(8).fill('signed_up'),
  'tentative',
  'tentative',
  'declined',
];

function answer(
  activity: Activity,
  member: Membership,
  now: number,
  random: Random,
): SignUp | null {
  const over = activity.status === 'completed';
  if (member.status !== 'active' || !random.chance(over ? 0.72 : 0.45)) return null;
  const status = random.pick(over ? PAST : AHEAD);
  const came = ['attended', 'late', 'left_early'].includes(status);
  return {
    id: `${activity.id}-${member.characterId}`,
    activityId: activity.id,
    characterId: member.characterId,
    status,
    respondedAt: Math.min(now, activity.scheduledAt) - random.int(2, 70) * HOUR,
    checkedInAt: came
      ? activity.scheduledAt + random.int(-10, status === 'late' ? 25 : 0) * MINUTE
      : null,
  };
}

/** The officer is where something goes on, has yet to answer what comes next, and signed up after. */
function ownAnswer(activity: Activity, drawn: SignUp | null, now: number): SignUp | null {
  const ahead = activity.scheduledAt - now;
  if (ahead > 4 * DAY || activity.status !== 'scheduled') return drawn;
  if (ahead > 0 && ahead < 12 * HOUR) return null;
  return {
    id: `${activity.id}-own`,
    activityId: activity.id,
    characterId: activity.guildId === 'lanterns' ? 'aion0' : 'wow0',
    status: 'signed_up',
    respondedAt: now - DAY,
    checkedInAt: ahead < 0 ? activity.scheduledAt - 4 * MINUTE : null,
  };
}

export const signUps = defineTable<SignUp>('signUps', ({ now, random, rows }) =>
  rows(activities).flatMap((activity) => {
    const members = rows(memberships).filter(({ guildId }) => guildId === activity.guildId);
    let taken = 0;
    return members.flatMap((member) => {
      const drawn = answer(activity, member, now, random);
      const found = member.accountId === 'mira' ? ownAnswer(activity, drawn, now) : drawn;
      if (!found) return [];
      if (found.status !== 'signed_up') return [found];
      taken += 1;
      const full = activity.maxParticipants !== null && taken > activity.maxParticipants;
      return [full ? { ...found, status: 'waitlisted' } : found];
    });
  }),
);

export const PARTY_SIZE = 4;

/** Organizers show the parties a day ahead. */
export function partyRevealAt({ scheduledAt }: Activity): number {
  return scheduledAt - DAY;
}

export function checkInWindow({ scheduledAt }: Activity) {
  return { opensAt: scheduledAt - 15 * MINUTE, closesAt: scheduledAt + 45 * MINUTE };
}

export const parties = defineTable<Party>('parties', ({ now, rows }) =>
  rows(activities)
    .filter(({ maxParticipants, scheduledAt }) => {
      return maxParticipants !== null && scheduledAt < now + 4 * DAY;
    })
    .flatMap((activity) => {
      const coming = rows(signUps)
        .filter(({ activityId, status }) => {
          return activityId === activity.id && ['signed_up', 'attended', 'late'].includes(status);
        })
        .map(({ characterId }) => characterId);
      return Array.from({ length: Math.ceil(coming.length / PARTY_SIZE) }, (_, index): Party => {
        const characterIds = coming.slice(index * PARTY_SIZE, (index + 1) * PARTY_SIZE);
        return {
          id: `${activity.id}-party${index + 1}`,
          activityId: activity.id,
          name: `Party ${index + 1}`,
          leaderId: characterIds[0]!,
          characterIds,
        };
      });
    }),
);

/** The sign-ups that take a place. */
export function takesPlace({ status }: SignUp): boolean {
  return ['signed_up', 'attended', 'late', 'left_early', 'no_show'].includes(status);
}

/** How a character stands to an activity. One that was cancelled is so for everybody. */
export function standing({ status }: Activity, answer: SignUp | undefined): SignUpStatus | null {
  return status === 'cancelled' ? 'cancelled' : (answer?.status ?? null);
}
