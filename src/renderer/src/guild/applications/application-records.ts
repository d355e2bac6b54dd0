import { ConvexError } from 'convex/values';
import { isRecord } from '@/shared/value-rules';
import { numberOf, recordOf, recordsOf, textsOf } from '../../backend/answer-readers';
import type { Tone } from '../../ui/status-badge';

/**
 * Applications to a guild, out of whatever the backend answers: a record that doesn't say what it
 * is about is left out, and nothing that is missing keeps the rest from showing.
 */
export const APPLICATION_STATUS = {
  pending: { label: 'Pending', tone: 'info', awaitsDecision: true },
  under_review: { label: 'In review', tone: 'primary', awaitsDecision: true },
  waitlisted: { label: 'Waitlisted', tone: 'warning', awaitsDecision: true },
  approved: { label: 'Approved', tone: 'success', awaitsDecision: false },
  rejected: { label: 'Rejected', tone: 'destructive', awaitsDecision: false },
  withdrawn: { label: 'Withdrawn', tone: 'neutral', awaitsDecision: false },
  expired: { label: 'Expired', tone: 'neutral', awaitsDecision: false },
  deleted: { label: 'Deleted', tone: 'neutral', awaitsDecision: false },
} as const satisfies Record<string, { label: string; tone: Tone; awaitsDecision: boolean }>;

export type ApplicationStatus = keyof typeof APPLICATION_STATUS;

/** Why an approval would be refused, by the kind of the conflict. */
export const MEMBERSHIP_CONFLICT: Readonly<Record<string, string>> = {
  conflict: 'This character belongs to another active member.',
  current_guild_conflict: 'This character is already in this guild.',
  cross_guild_conflict: 'This character is in another guild.',
};

export interface ApplicationSummary {
  id: string;
  status: ApplicationStatus;
  applicantName: string;
  characterName: string | null;
  characterClass: string | null;
  submittedAt: number;
  waitlistRank: number | null;
}

export interface ApplicationListPage {
  applications: ApplicationSummary[];
  /** How many match the filter and the search, on all pages. */
  totalCount: number;
  isDone: boolean;
  continueCursor: string;
}

export interface ApplicationFact {
  label: string;
  value: string;
}

export interface ApplicationEvent {
  label: string;
  at: number;
}

export interface ApplicationMessage {
  id: string;
  authorName: string;
  byApplicant: boolean;
  body: string;
  /** A note that the applicant doesn't see. */
  isInternal: boolean;
  createdAt: number;
}

export interface ApplicationRecord extends ApplicationSummary {
  answers: ApplicationFact[];
  character: ApplicationFact[];
  history: ApplicationEvent[];
  messages: ApplicationMessage[];
  reviewNotes: string | null;
  rejectionReason: string | null;
  membershipConflict: string | null;
  /** A decision is posted to the application's Discord thread or ticket. */
  postsStatus: boolean;
  /** A final decision archives the application's Discord thread. */
  archivesThread: boolean;
  /** The applicant hears of a decision by a direct message on Discord. */
  messagesApplicant: boolean;
}

export function isStatus(value: unknown): value is ApplicationStatus {
  return typeof value === 'string' && Object.hasOwn(APPLICATION_STATUS, value);
}

export function awaitsDecision(status: ApplicationStatus): boolean {
  return APPLICATION_STATUS[status].awaitsDecision;
}

/** Without the blanks around it; null when nothing is left. */
function text(value: unknown): string | null {
  return (typeof value === 'string' && value.trim()) || null;
}

function userName(value: unknown): string | null {
  const { displayName, name } = recordOf(value);
  return text(displayName) ?? text(name);
}

/** The last part of a key as words: "character.item-level" becomes "Item Level". */
export function humanize(key: string): string {
  const last = key.slice(key.lastIndexOf('.') + 1).replaceAll(/[_-]+/g, ' ');
  return last.replaceAll(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase());
}

function presentedCharacter({ characterPresentations }: Record<string, unknown>) {
  const [first] = Array.isArray(characterPresentations) ? characterPresentations : [];
  return recordsOf(recordOf(first).entries).flatMap((entry): ApplicationFact[] => {
    const [label, value] = [text(entry.label), text(entry.value)];
    return label && value ? [{ label, value }] : [];
  });
}

function fieldText(value: unknown): string | null {
  if (typeof value === 'number' || typeof value === 'boolean') return `${value}`;
  if (!Array.isArray(value)) return text(value);
  return textsOf(value).join(', ') || null;
}

/** Fields that only one guild knows; their keys mean nothing to a reader. */
const CUSTOM_FIELD = 'guild_custom.';

function characterFields({ characterData }: Record<string, unknown>) {
  return Object.entries(recordOf(recordOf(characterData).fields));
}

function rawCharacter(value: Record<string, unknown>) {
  return characterFields(value).flatMap(([key, field]): ApplicationFact[] => {
    const shown = key.startsWith(CUSTOM_FIELD) ? null : fieldText(field);
    return shown ? [{ label: humanize(key), value: shown }] : [];
  });
}

function characterClass(value: Record<string, unknown>): string | null {
  const presented = presentedCharacter(value).find(({ label }) => label.toLowerCase() === 'class');
  if (presented) return presented.value;
  const field = characterFields(value).find(([key]) => key === 'class' || key.endsWith('.class'));
  const name = text(field?.[1]);
  return name && humanize(name);
}

export function summary(value: unknown): ApplicationSummary | null {
  if (!isRecord(value)) return null;
  const { status, applicant, character, characterData } = value;
  const id = text(value.id);
  const submittedAt = numberOf(value.submittedAt);
  if (!id || !isStatus(status) || submittedAt === null) return null;
  return {
    id,
    status,
    applicantName: userName(applicant) ?? text(value.applicantName) ?? 'Unknown applicant',
    characterName:
      text(recordOf(character).name) ??
      text(value.characterName) ??
      text(recordOf(characterData).name),
    characterClass: characterClass(value),
    submittedAt,
    waitlistRank: numberOf(value.waitlistRank),
  };
}

/** Null for an answer that is no page at all. */
export function applicationsPage(value: unknown): ApplicationListPage | null {
  if (!isRecord(value) || !Array.isArray(value.applications)) return null;
  return {
    applications: value.applications.flatMap((entry: unknown) => summary(entry) ?? []),
    totalCount: numberOf(value.totalCount) ?? 0,
    isDone: value.isDone === true,
    continueCursor: text(value.continueCursor) ?? '',
  };
}

function answerText(answer: unknown, options: readonly Record<string, unknown>[]): string | null {
  const shown = (value: string) => {
    const label = options.find((option) => option.value === value)?.label;
    return typeof label === 'string' ? label : value;
  };
  if (typeof answer === 'number' || typeof answer === 'boolean') return `${answer}`;
  if (typeof answer === 'string') return answer.trim() ? shown(answer) : null;
  return textsOf(answer).map(shown).join(', ') || null;
}

/** What was asked, in its order, and then what was answered to questions that are gone. */
function answers(value: Record<string, unknown>): ApplicationFact[] {
  const given = new Map(Object.entries(recordOf(value.answers)));
  const known = new Set<string>();
  const order = (question: Record<string, unknown>) => numberOf(question.displayOrder) ?? 0;
  const asked = recordsOf(recordOf(value.template).questions)
    .filter(({ type }) => type !== 'description')
    .sort((one, other) => order(one) - order(other))
    .flatMap((question): ApplicationFact[] => {
      const id = text(question.id);
      if (!id) return [];
      const answer = answerText(given.get(id), recordsOf(question.options));
      known.add(id);
      return [{ label: text(question.question) ?? humanize(id), value: answer ?? 'No answer' }];
    });
  const others = [...given].flatMap(([id, answer]): ApplicationFact[] => {
    const shown = known.has(id) ? null : answerText(answer, []);
    return shown ? [{ label: humanize(id), value: shown }] : [];
  });
  return [...asked, ...others];
}

function history(value: Record<string, unknown>, status: ApplicationStatus): ApplicationEvent[] {
  const reviewer = text(value.reviewerName) ?? userName(value.reviewer);
  const reviewed = status === 'approved' || status === 'rejected';
  const { label } = APPLICATION_STATUS[status];
  const events: [label: string, at: unknown][] = [
    ['Applied', value.submittedAt],
    ['Waitlisted', value.waitlistedAt],
    [reviewer ? `${label} by ${reviewer}` : label, reviewed && value.reviewedAt],
    ['Expired', status === 'expired' && value.expiresAt],
  ];
  return events
    .flatMap(([name, at]) => {
      const time = numberOf(at);
      return time === null ? [] : { label: name, at: time };
    })
    .sort((one, other) => one.at - other.at);
}

function messages(value: Record<string, unknown>): ApplicationMessage[] {
  const applicantId = text(value.applicantUserId);
  return recordsOf(value.messages)
    .flatMap((entry): ApplicationMessage[] => {
      const { message: body, user, userId, isInternal } = entry;
      const id = text(entry.id);
      const createdAt = numberOf(entry.createdAt);
      const deleted = numberOf(entry.deletedAt) !== null;
      if (deleted || !id || typeof body !== 'string' || createdAt === null) return [];
      return [
        {
          id,
          authorName: userName(user) ?? 'Unknown',
          byApplicant: applicantId !== null && userId === applicantId,
          body,
          isInternal: isInternal === true,
          createdAt,
        },
      ];
    })
    .sort((one, other) => one.createdAt - other.createdAt);
}

export function applicationDetails(value: unknown): ApplicationRecord | null {
  const shown = summary(value);
  if (!shown || !isRecord(value)) return null;
  const template = recordOf(value.template);
  const thread = text(value.discordThreadId) ?? text(value.discordAdminThreadId);
  const conflict = text(recordOf(value.membershipReview).kind) ?? '';
  const presented = presentedCharacter(value);
  return {
    ...shown,
    answers: answers(value),
    character: presented.length > 0 ? presented : rawCharacter(value),
    history: history(value, shown.status),
    messages: messages(value),
    reviewNotes: text(value.reviewNotes),
    rejectionReason: text(value.rejectionReason),
    membershipConflict: Object.hasOwn(MEMBERSHIP_CONFLICT, conflict)
      ? MEMBERSHIP_CONFLICT[conflict]!
      : null,
    postsStatus:
      recordOf(template.settings).notifyOnStatusChange !== false &&
      (thread ?? text(value.discordTicketChannelId)) !== null,
    archivesThread: thread !== null,
    messagesApplicant:
      recordOf(template.discordSettings).dmApplicant !== false &&
      text(recordOf(value.applicant).discordId) !== null,
  };
}

/** The code of a refusal, such as "NOT_FOUND". */
export function failureCode(cause: unknown): string | null {
  const code = cause instanceof ConvexError ? cause.data?.code : null;
  return typeof code === 'string' ? code : null;
}
