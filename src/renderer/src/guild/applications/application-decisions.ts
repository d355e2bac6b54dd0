import { capitalized } from '@/lib/words';
import type { ApplicationRecord } from './application-records';

/** What an officer can decide, with the words of the dialog that asks for it. */
export const DECISION = {
  approve: {
    title: 'Approve application',
    button: 'Approve',
    saving: 'Approving…',
    field: 'Note for officers',
    variant: 'primary',
  },
  promote: {
    title: 'Promote from the waitlist',
    button: 'Promote',
    saving: 'Promoting…',
    field: 'Note for officers',
    variant: 'primary',
  },
  waitlist: {
    title: 'Waitlist application',
    button: 'Waitlist',
    saving: 'Waitlisting…',
    field: 'Note for officers',
    variant: 'primary',
  },
  reject: {
    title: 'Reject application',
    button: 'Reject',
    saving: 'Rejecting…',
    field: 'Reason',
    variant: 'destructive',
  },
} as const;

export type Decision = keyof typeof DECISION;

export function applicantLine({ applicantName, character, characterClass }: ApplicationRecord) {
  const level = character.find(({ label }) => label.toLowerCase() === 'level')?.value;
  const described = [level && `Level ${level}`, characterClass].filter(Boolean).join(' ');
  return [applicantName, described].filter(Boolean).join(' · ');
}

const CLAUSES = new Intl.ListFormat('en');

export function joinClauses(clauses: readonly string[]): string {
  return CLAUSES.format(clauses);
}

const OUTCOME: Record<Decision, (name: string) => string> = {
  approve: (name) => `adds ${name} to the guild`,
  promote: (name) => `adds ${name} to the guild`,
  waitlist: (name) => `puts ${name} on the waitlist`,
  reject: (name) => `closes ${name}'s application`,
};

/** Everything that a decision does, as one sentence. */
export function decisionConsequences(decision: Decision, record: ApplicationRecord): string {
  const accepts = decision === 'approve' || decision === 'promote';
  const clauses = [
    OUTCOME[decision](record.applicantName),
    accepts && 'grants the acceptance and linked Discord roles',
    record.postsStatus && "posts the status in the application's Discord thread",
    record.messagesApplicant ? 'messages them on Discord' : 'notifies them in Brevane',
    decision !== 'waitlist' && record.archivesThread && 'archives the thread',
  ];
  const sentence = joinClauses(clauses.filter((clause) => clause !== false));
  return `${capitalized(sentence)}.`;
}
