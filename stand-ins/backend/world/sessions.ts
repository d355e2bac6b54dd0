import { defineTable, type Entry } from './store';

/** A sign-in to the web app. Removing it ends it, for its cookie and for its backend tokens. */
export interface Session extends Entry {
  accountId: string;
  createdAt: number;
}

export const sessions = defineTable<Session>('sessions');
