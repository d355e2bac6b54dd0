import { defineTable, type Entry } from './store';

/** Raid alerts of a guild, by guild id: where they go and the last one sent. */
export interface RaidAlerts extends Entry {
  on: boolean;
  version: string;
  channelName: string | null;
  roleNames: string[];
  directMessages: boolean;
  nextAllowedAt: number | null;
  lastAlert: {
    sentAt: number;
    sentBy: string;
    senderName: string;
    outcome: string;
    version: string;
    channel: { status: string } | null;
  } | null;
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
