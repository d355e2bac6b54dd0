import {
  type GuildTaxBatch,
  type GuildTaxCapture,
  type GuildTaxOutcome,
  type GuildTaxRefusal,
  MAX_SENT_SEQS,
  type StoredCapture,
  type StoredRecord,
} from '@/shared/addon/guild-tax';
import { DAY_MS, elapsed, MINUTE_MS } from '@/shared/clock';

const MAX_STORED_READS = 40;
const MAX_BATCH_RECORDS = 200;
const MAX_BANK_LOG_READS = 20;
const REFUSAL_RETRY_MS = 15 * MINUTE_MS;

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
