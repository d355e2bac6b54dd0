import type { ChangeDetails, Cleanup, CommitDetails, Part } from './types';

interface Watchers {
  add?(instance: object, parts: Map<string, Part>, definition: object): Cleanup | null | undefined;
  change?(id: string, key: string, value: unknown, details: ChangeDetails, previous: unknown): void;
  commit?(id: string, key: string, value: unknown, details: CommitDetails): void;
}

/** Empty unless a development tool puts its functions here. */
export const watchers: Watchers = {};
