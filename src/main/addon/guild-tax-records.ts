import { cutText } from '@/shared/addon/addon-text';
import type {
  BankLogEntry,
  BankLogRead,
  GuildTaxBatch,
  GuildTaxOutcome,
  GuildTaxRecord,
  GuildTaxRefusal,
} from '@/shared/addon/guild-tax';
import { elapsed } from '@/shared/clock';
import { isFiniteNumber, isRecord } from '@/shared/value-rules';
import { savedList } from './lua-table';

const MAX_NAME_LENGTH = 64;
const MAX_SUBJECT_LENGTH = 48;
const MAX_ENTRY_KIND_LENGTH = 32;
const MAX_SAVED_RECORDS = 1000;
const MAX_SAVED_READS = 20;
const MAX_SENT_SEQS = 1000;
const MAX_STORED_READS = 40;
const MAX_BATCH_RECORDS = 200;
const MAX_BANK_LOG_ENTRIES = 250;
const MAX_BANK_LOG_READS = 20;
const MAX_HOURS_AGO = 87_600;
const REFUSAL_RETRY_MS = 15 * 60_000;
const DAY_MS = 86_400_000;
const CLIENT_ID = /^[0-9A-Za-z-]{1,64}$/;
const UNPRINTABLE = /[\p{Cc}\p{Cf}]/u;

/** Which guild a payment or a look into the bank belongs to, as far as the addon knew. */
interface OfGuild {
  guild: string | null;
  guildId: string | null;
}

type StoredRecord = GuildTaxRecord & OfGuild;
type SavedRead = BankLogRead & OfGuild;
type StoredRead = SavedRead & { sent: boolean };

/** What one saved table holds. */
export interface GuildTaxCapture {
  clientId: string;
  bankCharacterName: string;
  records: StoredRecord[];
  bankLogs: SavedRead[];
}

/** What the app keeps of one installation of the addon. */
export interface StoredCapture {
  bankCharacterName: string;
  /** Not uploaded yet, in the addon's order. */
  records: StoredRecord[];
  /** The last payments that went up, so that none goes up again from a later save. */
  sentSeqs: number[];
  bankLogs: StoredRead[];
  /** The last refusal of each guild. */
  rejected: Map<string, GuildTaxRefusal>;
  /** Whose it is, from the first upload on. */
  userId: string | null;
  seenAt: number;
}

function text(value: unknown, limit: number = MAX_NAME_LENGTH): string | null {
  if (typeof value !== 'string' || UNPRINTABLE.test(value.trim())) return null;
  return cutText(value.trim(), limit) || null;
}

function isCountFrom(least: number, value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= least;
}

/** A payment; its times are in units of so many milliseconds. */
function taxRecord(clientId: string, value: unknown, unitMs: number): StoredRecord | null {
  if (!isRecord(value) || value.kind !== 'player') return null;
  const { seq, copper, takenAt, sentAt } = value;
  const sender = text(value.sender);
  if (!isCountFrom(1, seq) || !sender || !isCountFrom(1, copper) || !isFiniteNumber(takenAt))
    return null;
  const matchedSubject = text(value.matchedSubject, MAX_SUBJECT_LENGTH);
  return {
    clientId,
    seq,
    sender,
    copper,
    kind: 'player',
    ...(matchedSubject && { matchedSubject }),
    ...(value.subjectMismatch === true && { subjectMismatch: true }),
    takenAt: takenAt * unitMs,
    sentAt: (isFiniteNumber(sentAt) ? Math.min(sentAt, takenAt) : takenAt) * unitMs,
    guild: text(value.guild),
    guildId: text(value.guildId),
  };
}

function bankLogEntry(value: unknown): BankLogEntry | null {
  if (!isRecord(value) || typeof value.kind !== 'string') return null;
  const { kind, copper, hoursAgo } = value;
  const name = text(value.name);
  if (kind === 'deposit' && !name) return null;
  if (!isCountFrom(0, copper) || !isCountFrom(0, hoursAgo) || hoursAgo > MAX_HOURS_AGO) return null;
  return { kind: cutText(kind, MAX_ENTRY_KIND_LENGTH), name, copper, hoursAgo };
}

/** A look into the guild bank's log, whole or not at all. */
function bankLogRead(value: unknown, unitMs: number): SavedRead | null {
  if (!isRecord(value)) return null;
  const { readAt, at } = value;
  const entries = savedList(value.entries).slice(0, MAX_BANK_LOG_ENTRIES).map(bankLogEntry);
  const sound = entries.filter((entry) => entry !== null);
  if (entries.length === 0 || sound.length < entries.length) return null;
  const time = isFiniteNumber(readAt) ? readAt : isFiniteNumber(at) ? at * unitMs : null;
  if (time === null) return null;
  return { readAt: time, guild: text(value.guild), guildId: text(value.guildId), entries: sound };
}

/** What a saved table holds of guild tax, or null when it was not saved by a bank character. */
export function guildTaxCapture(table: unknown): GuildTaxCapture | null {
  const saved = isRecord(table) ? table.guildTax : null;
  if (!isRecord(saved)) return null;
  const { clientId } = saved;
  const bankCharacterName = text(saved.character);
  if (typeof clientId !== 'string' || !CLIENT_ID.test(clientId) || !bankCharacterName) return null;
  return {
    clientId,
    bankCharacterName,
    records: savedList(saved.records)
      .slice(-MAX_SAVED_RECORDS)
      .map((record) => taxRecord(clientId, record, 1000))
      .filter((record) => record !== null),
    bankLogs: savedList(saved.bankLogs)
      .slice(-MAX_SAVED_READS)
      .map((read) => bankLogRead(read, 1000))
      .filter((read) => read !== null),
  };
}

function refusals(value: unknown): Map<string, GuildTaxRefusal> {
  const rejected = new Map<string, GuildTaxRefusal>();
  for (const [guildId, refusal] of Object.entries(isRecord(value) ? value : {})) {
    if (!isRecord(refusal)) continue;
    const { message, at } = refusal;
    if (typeof message === 'string' && isFiniteNumber(at)) rejected.set(guildId, { message, at });
  }
  return rejected;
}

export function storedCapture(clientId: string, value: unknown): StoredCapture | null {
  const bankCharacterName = isRecord(value) ? text(value.bankCharacterName) : null;
  if (!isRecord(value) || !bankCharacterName || !CLIENT_ID.test(clientId)) return null;
  return {
    bankCharacterName,
    records: savedList(value.records)
      .map((record) => taxRecord(clientId, record, 1))
      .filter((record) => record !== null),
    sentSeqs: savedList(value.sentSeqs)
      .filter((seq) => isCountFrom(1, seq))
      .slice(-MAX_SENT_SEQS),
    bankLogs: savedList(value.bankLogs).flatMap((stored) => {
      const read = bankLogRead(stored, 1);
      return read ? { ...read, sent: isRecord(stored) && stored.sent === true } : [];
    }),
    rejected: refusals(value.rejected),
    userId: text(value.userId),
    seenAt: isFiniteNumber(value.seenAt) ? value.seenAt : Date.now(),
  };
}

/** The items whose key is not known yet; from then on it is. */
function unknownItems<Item, Key>(items: Item[], known: Set<Key>, keyOf: (item: Item) => Key) {
  return items.filter((item) => {
    const isNew = !known.has(keyOf(item));
    known.add(keyOf(item));
    return isNew;
  });
}

/** Takes over what is new in a saved table; true if the capture has to be saved. */
export function mergeCapture(
  stored: StoredCapture,
  { records, bankLogs }: GuildTaxCapture,
  now: number,
): boolean {
  const knownSeqs = new Set([...stored.sentSeqs, ...stored.records.map(({ seq }) => seq)]);
  const knownReads = new Set(stored.bankLogs.map(({ readAt }) => readAt));
  const newRecords = unknownItems(records, knownSeqs, ({ seq }) => seq);
  const newReads = unknownItems(bankLogs, knownReads, ({ readAt }) => readAt);

  stored.records = [...stored.records, ...newRecords].sort((a, b) => a.seq - b.seq);
  stored.bankLogs = [...stored.bankLogs, ...newReads.map((read) => ({ ...read, sent: false }))]
    .sort((a, b) => a.readAt - b.readAt)
    .slice(-MAX_STORED_READS);
  for (const { guildId } of [...newRecords, ...newReads])
    if (guildId) stored.rejected.delete(guildId);

  // A capture is dropped once no table has held it for a month, so now and then even the moment
  // alone is worth a save.
  const isStale = now - stored.seenAt >= DAY_MS;
  stored.seenAt = now;
  return newRecords.length > 0 || newReads.length > 0 || isStale;
}

export function isRecentRefusal(refusal: GuildTaxRefusal | null | undefined, now: number): boolean {
  return !!refusal && elapsed(refusal.at, now) < REFUSAL_RETRY_MS;
}

/** What is left to upload, guild by guild. */
export function guildTaxBatches(
  clientId: string,
  { bankCharacterName, records, bankLogs, rejected }: StoredCapture,
  now: number,
): GuildTaxBatch[] {
  const unsent = bankLogs.filter(({ sent }) => !sent);
  const guilds = new Map<string, string>();
  for (const { guild, guildId } of [...records, ...unsent])
    if (guild && guildId) guilds.set(guildId, guild);

  return [...guilds].map(([capturedGuildId, inGameGuildName]) => {
    const refusal = rejected.get(capturedGuildId) ?? null;
    return {
      clientId,
      bankCharacterName,
      capturedGuildId,
      inGameGuildName,
      records: records
        .filter(({ guildId }) => guildId === capturedGuildId)
        .slice(0, MAX_BATCH_RECORDS)
        .map(({ guild, guildId, ...record }) => record),
      bankLogs: unsent
        .filter(({ guildId }) => guildId === capturedGuildId)
        .slice(0, MAX_BANK_LOG_READS)
        .map(({ readAt, entries }) => ({ readAt, entries })),
      rejected: isRecentRefusal(refusal, now) ? refusal : null,
    };
  });
}

/** What a page reports of an upload, or null when it makes no sense. */
export function uploadOutcome(value: unknown): GuildTaxOutcome | null {
  if (!isRecord(value)) return null;
  const { status, message, seqs, bankLogReadAts } = value;
  const capturedGuildId = text(value.capturedGuildId);
  if (!capturedGuildId) return null;
  if (status === 'rejected')
    return typeof message === 'string' ? { status, capturedGuildId, message } : null;
  if (status !== 'uploaded' || !Array.isArray(seqs) || !Array.isArray(bankLogReadAts)) return null;
  return {
    status,
    capturedGuildId,
    seqs: seqs.filter((seq) => isCountFrom(1, seq)),
    bankLogReadAts: bankLogReadAts.filter(isFiniteNumber),
  };
}

export function applyGuildTaxOutcome(
  capture: StoredCapture,
  outcome: GuildTaxOutcome,
  now: number,
): void {
  const { capturedGuildId } = outcome;
  if (outcome.status === 'rejected') {
    capture.rejected.set(capturedGuildId, { message: outcome.message, at: now });
    return;
  }
  const seqs = new Set(outcome.seqs);
  const isSent = (record: StoredRecord) =>
    record.guildId === capturedGuildId && seqs.has(record.seq);
  const sent = capture.records.filter(isSent).map(({ seq }) => seq);
  capture.records = capture.records.filter((record) => !isSent(record));
  capture.sentSeqs = [...capture.sentSeqs, ...sent].slice(-MAX_SENT_SEQS);
  for (const read of capture.bankLogs)
    if (read.guildId === capturedGuildId && outcome.bankLogReadAts.includes(read.readAt))
      read.sent = true;
  capture.rejected.delete(capturedGuildId);
}
