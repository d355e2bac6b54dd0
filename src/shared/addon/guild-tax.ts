/** A tax payment that a guild's bank character took from the mail. Times are epoch milliseconds. */
export interface GuildTaxRecord {
  clientId: string;
  /** The addon's own number of the payment. */
  seq: number;
  sender: string;
  copper: number;
  kind: 'player';
  matchedSubject?: string;
  subjectMismatch?: true;
  takenAt: number;
  sentAt: number;
}

export interface BankLogEntry {
  kind: string;
  name: string | null;
  copper: number;
  hoursAgo: number;
}

export interface BankLogRead {
  readAt: number;
  entries: BankLogEntry[];
}

export interface GuildTaxRefusal {
  message: string;
  at: number;
}

/** What one installation of the addon has for one guild. */
export interface GuildTaxBatch {
  clientId: string;
  bankCharacterName: string;
  capturedGuildId: string;
  inGameGuildName: string;
  records: GuildTaxRecord[];
  bankLogs: BankLogRead[];
  /** A recent refusal: the batch is not to be sent again yet. */
  rejected: GuildTaxRefusal | null;
}

export interface GuildTaxUploads {
  batches: GuildTaxBatch[];
  /** How many payments belong to no guild and so can't be sent. */
  held: number;
}

export type GuildTaxOutcome =
  | { status: 'uploaded'; capturedGuildId: string; seqs: number[]; bankLogReadAts: number[] }
  | { status: 'rejected'; capturedGuildId: string; message: string };
