export const ROLL_KINDS = ['need', 'greed', 'disenchant', 'transmog', 'pass'] as const;

/** One stretch of a raid as the addon recorded it. All times are in epoch milliseconds. */
export interface RaidLog {
  recorderName: string;
  recorderRealm: string | null;
  guildName: string | null;
  instanceId: number | null;
  instanceName: string | null;
  difficulty: string | null;
  lootMethod: string | null;
  masterLooter: string | null;
  hiddenLootLines: number;
  reservationRaidId: string | null;
  reservationRevision: number | null;
  members: {
    name: string;
    classFile: string | null;
    subgroup: number | null;
    firstSeen: number | null;
    lastSeen: number | null;
    seconds: number;
    instanceSeconds: number | null;
    firstInside: number | null;
    lastInside: number | null;
  }[];
  encounters: {
    id: number;
    name: string;
    pulledAt: number | null;
    at: number | null;
    success: boolean;
    present: string[];
  }[];
  loot: {
    itemId: number;
    name: string | null;
    quality: number | null;
    quantity: number;
    recipient: string;
    at: number;
    encounterId: number | null;
    bossEncounterId?: number;
    reservedBy: string[];
  }[];
  rolls: {
    player: string;
    roll: number;
    low: number;
    high: number;
    at: number;
    itemId: number | null;
  }[];
  rawRollsTruncated?: true;
  lootRolls: {
    itemId: number;
    historyKey?: string;
    encounterId?: number;
    name: string | null;
    startedAt: number;
    at: number;
    winner: string | null;
    closed: boolean;
    choices: {
      player: string;
      kind: (typeof ROLL_KINDS)[number];
      roll: number | null;
      offSpec?: true;
    }[];
  }[];
  rollCalls: { itemId: number; name: string | null; caller: string; at: number }[];
}

export interface RaidLogSegment {
  segmentId: string;
  startedAt: number;
  endedAt: number;
  log: RaidLog;
}

/** How an upload ended. Without a guild, the data itself was refused and every guild would. */
export type UploadOutcome =
  | { status: 'uploaded'; at: number }
  | { status: 'rejected'; message: string; guildId: string | null };

export type UploadState = { status: 'pending' } | UploadOutcome;

export interface RaidLogUpload {
  upload: RaidLogSegment;
  state: UploadState;
}
