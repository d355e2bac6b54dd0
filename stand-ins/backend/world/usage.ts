import { defineTable, type Entry } from './store';

/** A usage event as the app reported it. */
export interface UsageEvent extends Entry {
  event: unknown;
  receivedAt: number;
}

export const usageEvents = defineTable<UsageEvent>('usageEvents');
