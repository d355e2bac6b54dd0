import { version } from '../../../package.json';
import { defineTable, type Entry } from './store';

/** The newest release of each update channel, by the channel's name in the feed. */
export interface Release extends Entry {
  version: string;
  releasedAt: number;
}

export const releases = defineTable<Release>('releases', ({ now }) => [
  { id: 'latest', version, releasedAt: now },
  { id: 'beta', version, releasedAt: now },
]);
