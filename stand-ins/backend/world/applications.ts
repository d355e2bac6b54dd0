import { guilds } from './guilds';
import { AION_CLASSES, type Role, WOW_CLASSES } from './names';
import { defineTable, type Entry } from './store';
import { DAY, HOUR, MINUTE } from './time';

export type ApplicationStatus =
  | 'pending'
  | 'under_review'
  | 'waitlisted'
  | 'approved'
  | 'rejected'
  | 'withdrawn'
  | 'expired'
  | 'deleted';

export interface Application extends Entry {
  guildId: string;
  status: ApplicationStatus;
  submittedAt: number;
  applicantName: string;
  /** Null for somebody whom Discord can't reach. */
  discordId: string | null;
  character: { name: string; classId: string; role: Role; level: number; itemLevel: number };
  answers: Record<string, string | number | boolean | string[]>;
  discordThreadId: string | null;
  conflict: 'conflict' | 'current_guild_conflict' | 'cross_guild_conflict' | null;
  waitlistedAt: number | null;
  reviewedAt: number | null;
  reviewerName: string | null;
  reviewNotes: string | null;
  rejectionReason: string | null;
  expiresAt: number;
}

export interface ApplicationMessage extends Entry {
  applicationId: string;
  /** Null for what the applicant wrote. */
  accountId: string | null;
  authorName: string;
  message: string;
  isInternal: boolean;
  createdAt: number;
}

/** How a guild takes newcomers, by its id. */
export interface Recruitment extends Entry {
  enabled: boolean;
  /** False for a guild that turned the whole module off. */
  module: boolean;
}

export const recruitment = defineTable<Recruitment>('recruitment', ({ rows }) =>
  rows(guilds).map(({ id }) => ({ id, enabled: true, module: true })),
);

export const APPLICATION_QUESTIONS = [
  { id: 'about', type: 'description', question: 'We are a calm guild.', displayOrder: 1 },
  { id: 'why', type: 'long_text', question: 'Why would you like to join us?', displayOrder: 2 },
  {
    id: 'evenings',
    type: 'multi_select',
    question: 'Which evenings suit you?',
    displayOrder: 3,
    options: [
      { value: 'tue', label: 'Tuesday' },
      { value: 'thu', label: 'Thursday' },
      { value: 'sun', label: 'Sunday' },
    ],
  },
  {
    id: 'voice',
    type: 'select',
    question: 'Can you join voice chat?',
    displayOrder: 4,
    options: [
      { value: 'yes', label: 'Yes' },
      { value: 'no', label: 'No' },
    ],
  },
  { id: 'friends', type: 'text', question: 'Do you know anybody here?', displayOrder: 5 },
];

const REASONS = [
  "My old guild went quiet and I miss having people to talk to while we wait for the last one to find their boots. I can make most evenings, and I don't mind learning a fight the slow way.",
  'A friend told me that you explain fights before they start.',
  'I read your page twice.\nI like that you play late and go to bed early on Sundays.',
  'Looking for a steady group.',
];

const STARTS = ['Bran', 'Cal', 'Ely', 'Fen', 'Isol', 'Mor', 'Tha', 'Wyn'];
const ENDS = ['dor', 'eth', 'ira', 'mund', 'na', 'ric', 'sse', 'za'];
const OTHERS = ['Лисавета', '푸른달빛', 'Maximilianevonhohenfels', 'Bo', 'Šárka', '夜雨'];

/** How many applications there are of each status, the newest first. */
const COUNTS: [ApplicationStatus, number][] = [
  ['pending', 31],
  ['under_review', 3],
  ['waitlisted', 4],
  ['approved', 9],
  ['rejected', 6],
  ['withdrawn', 2],
  ['expired', 1],
];

const DECIDED: ApplicationStatus[] = ['approved', 'rejected'];

export const applications = defineTable<Application>('applications', ({ now, random, rows }) =>
  rows(guilds).flatMap((guild) => {
    if (guild.gameSlug === 'rob-run') return [];
    const made = STARTS.flatMap((start) => ENDS.map((end) => start + end));
    const names = [...OTHERS, ...random.shuffled(made)];
    const classes: readonly { id: string; role: Role }[] =
      guild.gameSlug === 'aion-2' ? AION_CLASSES : WOW_CLASSES;
    const statuses = COUNTS.flatMap(([status, count]) => Array(count).fill(status));
    return statuses.map((status: ApplicationStatus, index): Application => {
      const submittedAt = now - (index * (index + 4) * 47 + 9) * MINUTE;
      const reviewedAt = DECIDED.includes(status) ? submittedAt + 20 * HOUR : null;
      const { id: classId, role } = random.pick(classes);
      const evenings = ['tue', 'thu', 'sun'].filter(() => random.chance(0.6));
      return {
        id: `${guild.id}-application${index}`,
        guildId: guild.id,
        status,
        submittedAt,
        applicantName: names[index]!.toLowerCase(),
        discordId: index % 4 === 1 ? null : `90000000${index}`,
        character: {
          name: names[index]!,
          classId,
          role,
          level: guild.gameSlug === 'aion-2' ? random.int(30, 45) : random.int(40, 60),
          itemLevel: guild.gameSlug === 'aion-2' ? random.int(1800, 3100) : random.int(40, 66),
        },
        answers: {
          why: REASONS[index % REASONS.length]!,
          evenings,
          voice: random.chance(0.8) ? 'yes' : 'no',
        },
        discordThreadId: index % 3 === 2 ? null : `70000000${index}`,
        conflict: index === 2 ? 'cross_guild_conflict' : null,
        waitlistedAt: status === 'waitlisted' ? submittedAt + 9 * HOUR : null,
        reviewedAt,
        reviewerName: reviewedAt ? 'Thornwick' : null,
        reviewNotes: status === 'approved' ? 'Kind, and knows the fights.' : null,
        rejectionReason: status === 'rejected' ? 'We have no free place for this role.' : null,
        expiresAt: submittedAt + 60 * DAY,
      };
    });
  }),
);

export const applicationMessages = defineTable<ApplicationMessage>(
  'applicationMessages',
  ({ rows }) =>
    rows(applications)
      .filter((_, index) => index % 7 === 0)
      .flatMap(({ id, applicantName, submittedAt }) => {
        const said = (
          accountId: string | null,
          authorName: string,
          message: string,
          minutes: number,
          isInternal = false,
        ): ApplicationMessage => ({
          id: `${id}-message${minutes}`,
          applicationId: id,
          accountId,
          authorName,
          message,
          isInternal,
          createdAt: submittedAt + minutes * MINUTE,
        });
        return [
          said(null, applicantName, 'I forgot to say: I can also play a healer.', 2),
          said('player1', 'Thornwick', 'Played with them last season. Calm on voice.', 4, true),
          said('player1', 'Thornwick', 'Good to know. Are you free this Thursday?', 6),
        ];
      }),
);

/** A guild's queue of those who wait for a place, the longest wait first. */
export function waitlist(all: readonly Application[], guildId: string): Application[] {
  return all
    .filter((row) => row.guildId === guildId && row.status === 'waitlisted')
    .sort((one, other) => (one.waitlistedAt ?? 0) - (other.waitlistedAt ?? 0));
}
