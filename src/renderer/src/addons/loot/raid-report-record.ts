import type { ObservedRollOutcome } from './loot-visuals';

/** What the logs of a raid's members tell together. All times are in epoch milliseconds. */
export interface RaidReportDetail {
  startedAt: number;
  endedAt: number;
  instanceName: string | null;
  difficulty: string | null;
  encounters: { success: boolean }[];
  members: LoggedMember[];
  loot: LoggedPickup[];
  recorders: { name: string; realm?: string | null }[];
  /** Lines that the game kept from the addon. */
  hiddenLootLines: number;
  rawRollsTruncated: boolean;
}

export interface LoggedMember {
  name: string;
  presentSeconds: number;
  /** Null for somebody who was never seen online. */
  firstPresent: number | null;
  lastPresent: number | null;
  /** How many of the recorders saw them. */
  observedBy: number;
}

export interface LoggedPickup {
  itemId: number;
  name: string | null;
  quality: number | null;
  quantity: number;
  recipient: string;
  at: number;
  observedBy: number;
  reservedBy: string[];
  rollOutcome: ObservedRollOutcome | null;
}

export interface RaidReport {
  id: string;
  activityId?: string | null;
  uploadCount: number;
  recordedAt?: number | null;
  /** Null once the logs have expired. */
  detail: RaidReportDetail | null;
}

/** What the reservations say about a pickup. */
export interface DropReview {
  /** Its place among the logged ones. */
  index: number;
  revision: number | null;
  unavailable: keyof typeof LOOT_EVIDENCE_LABELS | null;
  verified: boolean;
}

export interface ExistingAward {
  sourceId: string;
  itemId: number;
  participantId?: string | null;
  revision?: number | null;
  awardedAt: number;
}

/** How a report fits a guild's activity. */
export interface RaidReportMatch {
  activity: { scheduledAt: number | null; durationMinutes: number | null };
  members: {
    loggedName: string;
    characterId: string | null;
    match: 'matched' | keyof typeof UNMATCHED_LABELS;
    participantStatus: string | null;
    reservationParticipantId: string | null;
  }[];
  absentSignups: { characterId: string; name: string; status: string }[];
  managedLootReview?: { sessionId: string; items: DropReview[] } | null;
  lootReview?: {
    sessionId: string;
    title: string;
    existingAwards: ExistingAward[];
    items: DropReview[];
  } | null;
  reservation: {
    sessionId: string;
    title: string;
    revision: number;
    /** The game had it loaded during the raid. */
    revisionFromGame: boolean;
    existingAwards: ExistingAward[];
    verifiedItemIds: number[];
  } | null;
  lootUnavailable: string | null;
}

export const UNMATCHED_LABELS = {
  ambiguous: 'Two guild members share this name; record them on the web',
  not_member: 'Not a member of this guild on Brevane',
  other_realm: 'From another realm',
  invalid: 'Unreadable name',
} as const;

export const LOOT_EVIDENCE_LABELS = {
  conflicting_revision: 'Conflicting reservation revisions',
  wrong_reservation: 'Logged under a different raid reservation',
  revision_unavailable: 'Reservation revision unavailable',
  unknown_revision: 'No reservation revision recorded',
} as const;
