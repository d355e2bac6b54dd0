import type { RaidAlertStatus } from '@/lib/raid-alerts';
import { defineTable, type Entry } from './store';

/** Raid alerts of a guild, by guild id: where they go and the last one sent. */
interface RaidAlerts extends Entry, RaidAlertStatus {
  version: string;
}

export const raidAlerts = defineTable<RaidAlerts>('raidAlerts', () =>
  ['lanterns', 'longway'].map((id) => ({
    id,
    on: true,
    version: '1',
    channelName: 'raid-calls',
    roleNames: ['Raiders'],
    directMessages: id === 'lanterns',
    nextAllowedAt: null,
    lastAlert: null,
  })),
);

/** Alerts as they went out, by the id that their sender gave them. */
export interface SentRaidAlert extends Entry {
  guildId: string;
  sentBy: string;
  location: string | null;
  note: string | null;
}

export const sentRaidAlerts = defineTable<SentRaidAlert>('sentRaidAlerts');
