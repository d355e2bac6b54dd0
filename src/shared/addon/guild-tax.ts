import {
  array,
  either,
  flag,
  forgiving,
  list,
  made,
  mapOf,
  matching,
  maybe,
  named,
  number,
  oneOf,
  or,
  type Read,
  record,
  some,
  text,
  valid,
  where,
} from '../readers';
import { boundedText, cutText } from './addon-text';
import { savedEntries, savedList } from './saved-list';

const MAX_NAME_LENGTH = 64;
const MAX_SUBJECT_LENGTH = 48;
const MAX_ENTRY_KIND_LENGTH = 32;
const MAX_SAVED_RECORDS = 1000;
const MAX_SAVED_READS = 20;
export const MAX_SENT_SEQS = 1000;
const MAX_BANK_LOG_ENTRIES = 250;
const MAX_HOURS_AGO = 87_600;
const CLIENT_ID = /^[0-9A-Za-z-]{1,64}$/;
const UNPRINTABLE = /[\p{Cc}\p{Cf}]/u;

const countFrom = (least: number) =>
  where(number, (value) => Number.isInteger(value) && value >= least);

const printable = where(
  boundedText(Number.POSITIVE_INFINITY),
  (given) => !UNPRINTABLE.test(given ?? ''),
);
const anyName = (limit = MAX_NAME_LENGTH) =>
  maybe(made(printable, (given) => given && cutText(given, limit)));
const name = valid(anyName());

/** Which guild a payment or a look into the bank belongs to, as far as the addon knew. */
const ofGuild = { guild: anyName(), guildId: anyName() };

// The game saves times in seconds and the app in milliseconds: a unit of them has so many of these.

/** A tax payment that a guild's bank character took from the mail. */
const taxRecord = (clientId: string, unitMs: number) =>
  made(
    record({
      clientId: () => clientId,
      /** The addon's own number of the payment. */
      seq: countFrom(1),
      sender: name,
      copper: countFrom(1),
      kind: oneOf('player'),
      matchedSubject: made(anyName(MAX_SUBJECT_LENGTH), (subject) => subject ?? undefined),
      subjectMismatch: made(flag, (given) => given || undefined),
      takenAt: number,
      sentAt: maybe(number),
      ...ofGuild,
    }),
    ({ takenAt, sentAt, ...payment }) => ({
      ...payment,
      takenAt: takenAt * unitMs,
      sentAt: Math.min(sentAt ?? takenAt, takenAt) * unitMs,
    }),
  );
export type StoredRecord = Read<ReturnType<typeof taxRecord>>;
export type GuildTaxRecord = Omit<StoredRecord, keyof typeof ofGuild>;

const bankLogEntry = where(
  record({
    kind: made(text, (kind) => cutText(kind, MAX_ENTRY_KIND_LENGTH)),
    name: anyName(),
    copper: countFrom(0),
    hoursAgo: where(countFrom(0), (hours) => hours <= MAX_HOURS_AGO),
  }),
  (entry) => entry.kind !== 'deposit' || entry.name !== null,
);
const bankLogEntries = some(bankLogEntry, MAX_BANK_LOG_ENTRIES);

/** A look into the guild bank's log, whole or not at all. */
const bankLogRead = (unitMs: number) =>
  made(
    record({
      readAt: maybe(number),
      at: maybe(number),
      ...ofGuild,
      entries: made(savedList, (entries, at) =>
        bankLogEntries(entries.slice(0, MAX_BANK_LOG_ENTRIES), at),
      ),
    }),
    ({ readAt, at, ...read }, place) => ({
      ...read,
      readAt: readAt ?? number(at, place) * unitMs,
    }),
  );
type SavedRead = Read<ReturnType<typeof bankLogRead>>;
export type BankLogRead = Omit<SavedRead, keyof typeof ofGuild>;

/** What one saved table holds. */
const savedCapture = made(
  record({
    clientId: matching(CLIENT_ID),
    character: name,
    records: savedList,
    bankLogs: savedEntries(bankLogRead(1000), -MAX_SAVED_READS),
  }),
  ({ clientId, character: bankCharacterName, records, bankLogs }, at) => {
    const readRecords = savedEntries(taxRecord(clientId, 1000), -MAX_SAVED_RECORDS);
    return {
      clientId,
      bankCharacterName,
      records: named('records', readRecords)(records, at),
      bankLogs,
    };
  },
);
export type GuildTaxCapture = Read<typeof savedCapture>;

/** What a saved table holds of guild tax, or null when it was not saved by a bank character. */
export const guildTaxCapture = made(
  named('saved game data', forgiving({ guildTax: maybe(savedCapture) })),
  ({ guildTax }) => guildTax,
);

const refusal = record({ message: text, at: number });
export type GuildTaxRefusal = Read<typeof refusal>;

const storedRead = bankLogRead(1);
const sending = record({ sent: flag });

/** What the app keeps of one installation of the addon. */
const keptCapture = (clientId: string) =>
  record({
    bankCharacterName: name,
    /** Not uploaded yet, in the addon's order. */
    records: savedEntries(taxRecord(clientId, 1)),
    /** The last payments that went up, so that none goes up again from a later save. */
    sentSeqs: made(savedEntries(countFrom(1)), (seqs) => seqs.slice(-MAX_SENT_SEQS)),
    bankLogs: savedEntries((read, at) => ({ ...storedRead(read, at), ...sending(read, at) })),
    /** The last refusal of each guild. */
    rejected: mapOf(refusal),
    /** Whose it is, from the first upload on. */
    userId: anyName(),
    seenAt: (value, at) => or(number, Date.now())(value, at),
  });
export type StoredCapture = Read<ReturnType<typeof keptCapture>>;

export const storedCapture = (clientId: string, value: unknown) =>
  CLIENT_ID.test(clientId) ? maybe(named('guild tax', keptCapture(clientId)))(value) : null;

/** How an upload ended. */
const outcome = either(
  record({
    status: oneOf('uploaded'),
    capturedGuildId: name,
    seqs: made(array, list(countFrom(1))),
    bankLogReadAts: made(array, list(number)),
  }),
  record({ status: oneOf('rejected'), capturedGuildId: name, message: text }),
);
export type GuildTaxOutcome = Read<typeof outcome>;
export const uploadOutcome = maybe(named('upload of guild tax', outcome));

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
