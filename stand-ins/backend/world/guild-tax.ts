import { defineTable, type Entry } from './store';
import { DAY, onDay } from './time';

/** Gold that a member mailed to the guild's bank character. */
export interface TaxPayment extends Entry {
  guildId: string;
  /** The installation of the addon that saw it, and its own number there: together they are one. */
  clientId: string;
  seq: number;
  sender: string;
  copper: number;
  takenAt: number;
}

/** What the bank character read in the log of the guild's bank. */
export interface BankLog extends Entry {
  guildId: string;
  bankCharacterName: string;
  readAt: number;
  entries: { kind: string; name: string | null; copper: number; hoursAgo: number }[];
}

export const taxPayments = defineTable<TaxPayment>('taxPayments');
export const bankLogs = defineTable<BankLog>('bankLogs');

/** Taxes are due from Monday to Monday. */
export function taxWeek(now: number) {
  const daysSinceMonday = (new Date(now).getDay() + 6) % 7;
  const startsAt = onDay(now, -daysSinceMonday, 0);
  return { startsAt, endsAt: onDay(startsAt + DAY / 2, 7, 0) };
}
