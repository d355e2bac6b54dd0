import type {
  Application,
  ApplicationStatus,
  ApplicationUser,
  ListedApplication,
} from '../../backend/functions/applications';
import type { Tone } from '../../ui/status-badge';

/** Applications to a guild, as officers read them. */
export const APPLICATION_STATUS = {
  pending: { label: 'Pending', tone: 'info', awaitsDecision: true },
  under_review: { label: 'In review', tone: 'primary', awaitsDecision: true },
  waitlisted: { label: 'Waitlisted', tone: 'warning', awaitsDecision: true },
  approved: { label: 'Approved', tone: 'success', awaitsDecision: false },
  rejected: { label: 'Rejected', tone: 'destructive', awaitsDecision: false },
  withdrawn: { label: 'Withdrawn', tone: 'neutral', awaitsDecision: false },
  expired: { label: 'Expired', tone: 'neutral', awaitsDecision: false },
  deleted: { label: 'Deleted', tone: 'neutral', awaitsDecision: false },
} as const satisfies Record<
  ApplicationStatus,
  { label: string; tone: Tone; awaitsDecision: boolean }
>;

/** Why an approval would be refused, by the kind of the conflict. */
export const MEMBERSHIP_CONFLICT: ReadonlyMap<string, string> = new Map([
  ['conflict', 'This character belongs to another active member.'],
  ['current_guild_conflict', 'This character is already in this guild.'],
  ['cross_guild_conflict', 'This character is in another guild.'],
]);

export interface ApplicationFact {
  label: string;
  value: string;
}

export interface ApplicationEvent {
  label: string;
  at: number;
}

export type ApplicationSummary = ReturnType<typeof summary>;
export type ApplicationRecord = ReturnType<typeof applicationDetails>;
export type ApplicationMessage = ApplicationRecord['messages'][number];

export function awaitsDecision(status: ApplicationStatus): boolean {
  return APPLICATION_STATUS[status].awaitsDecision;
}

const userName = (user: ApplicationUser | null) => user?.displayName ?? user?.name ?? null;

/** The last part of a key as words: "character.item-level" becomes "Item Level". */
export function humanize(key: string): string {
  const last = key.slice(key.lastIndexOf('.') + 1).replaceAll(/[_-]+/g, ' ');
  return last.replaceAll(/(?<![\p{L}\p{N}'’])\p{L}/gu, (letter) => letter.toUpperCase());
}

const presentedCharacter = ({ characterPresentations: [first] }: ListedApplication) =>
  first?.entries ?? [];

const characterFields = ({ characterData }: ListedApplication) =>
  Object.entries(characterData?.fields ?? {});

/** Fields that only one guild knows; their keys mean nothing to a reader. */
const CUSTOM_FIELD = 'guild_custom.';

function rawCharacter(application: ListedApplication): ApplicationFact[] {
  return characterFields(application)
    .filter(([key, values]) => !key.startsWith(CUSTOM_FIELD) && values.length > 0)
    .map(([key, values]) => ({ label: humanize(key), value: values.join(', ') }));
}

function characterClass(application: ListedApplication): string | null {
  const presented = presentedCharacter(application).find(
    ({ label }) => label.toLowerCase() === 'class',
  );
  if (presented) return presented.value;
  const field = characterFields(application).find(
    ([key]) => key === 'class' || key.endsWith('.class'),
  );
  return field?.[1][0] ? humanize(field[1][0]) : null;
}

export function summary(application: ListedApplication) {
  const { id, status, submittedAt, waitlistRank, applicant, character } = application;
  return {
    id,
    status,
    submittedAt,
    waitlistRank,
    applicantName: userName(applicant) ?? application.applicantName ?? 'Unknown applicant',
    characterName:
      character?.name ?? application.characterName ?? application.characterData?.name ?? null,
    characterClass: characterClass(application),
  };
}

/** What was asked, in its order, and then what was answered to questions that are gone. */
function answers({ answers: filledIn, template }: Application): ApplicationFact[] {
  const given = new Map(Object.entries(filledIn));
  const questions = template.questions.filter(({ type }) => type !== 'description');
  const known = new Set(questions.map(({ id }) => id));
  const asked = questions
    .sort((one, other) => one.displayOrder - other.displayOrder)
    .map(({ id, question, options }) => {
      const labels = new Map(options.map(({ value, label }) => [value, label]));
      const shown = given.get(id)?.map((value) => labels.get(value) ?? value);
      return { label: question ?? humanize(id), value: shown?.join(', ') || 'No answer' };
    });
  const others = [...given]
    .filter(([id, values]) => !known.has(id) && values.length > 0)
    .map(([id, values]) => ({ label: humanize(id), value: values.join(', ') }));
  return [...asked, ...others];
}

function history(application: Application): ApplicationEvent[] {
  const { status, submittedAt, waitlistedAt, reviewedAt, expiresAt, reviewer } = application;
  const reviewerName = application.reviewerName ?? userName(reviewer);
  const reviewed = status === 'approved' || status === 'rejected';
  const { label } = APPLICATION_STATUS[status];
  const events: [label: string, at: number | null][] = [
    ['Applied', submittedAt],
    ['Waitlisted', waitlistedAt],
    [reviewerName ? `${label} by ${reviewerName}` : label, reviewed ? reviewedAt : null],
    ['Expired', status === 'expired' ? expiresAt : null],
  ];
  return events
    .flatMap(([name, at]) => (at === null ? [] : { label: name, at }))
    .sort((one, other) => one.at - other.at);
}

function messages({ messages: sent, applicantUserId }: Application) {
  return sent
    .filter(({ deletedAt }) => deletedAt === null)
    .map(({ id, message: body, user, userId, isInternal, createdAt }) => ({
      id,
      authorName: userName(user) ?? 'Unknown',
      byApplicant: applicantUserId !== null && userId === applicantUserId,
      body,
      /** A note that the applicant doesn't see. */
      isInternal,
      createdAt,
    }))
    .sort((one, other) => one.createdAt - other.createdAt);
}

export function applicationDetails(application: Application) {
  const { template, applicant, reviewNotes, rejectionReason, membershipReview } = application;
  const presented = presentedCharacter(application);
  const thread = application.discordThreadId ?? application.discordAdminThreadId;
  return {
    ...summary(application),
    answers: answers(application),
    character: presented.length > 0 ? presented : rawCharacter(application),
    history: history(application),
    messages: messages(application),
    reviewNotes,
    rejectionReason,
    membershipConflict: MEMBERSHIP_CONFLICT.get(membershipReview?.kind ?? '') ?? null,
    /** A decision is posted to the application's Discord thread or ticket. */
    postsStatus:
      template.settings.notifyOnStatusChange &&
      (thread ?? application.discordTicketChannelId) !== null,
    /** A final decision archives the application's Discord thread. */
    archivesThread: thread !== null,
    /** The applicant hears of a decision by a direct message on Discord. */
    messagesApplicant: template.discordSettings.dmApplicant && !!applicant?.discordId,
  };
}
