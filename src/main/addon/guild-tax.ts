import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import {
  type GuildTaxCapture,
  type GuildTaxUploads,
  guildTaxCapture,
  type StoredCapture,
  storedCapture,
  uploadOutcome,
} from '@/shared/addon/guild-tax';
import { DAY_MS } from '@/shared/clock';
import { dictionary, forgiving, named } from '@/shared/readers';
import { applyGuildTaxOutcome, guildTaxBatches, mergeCapture } from './guild-tax-records';
import { newSaves } from './saved-variables';

const RETENTION_MS = 30 * DAY_MS;

/** By the client id of each installation of the addon. */
type GuildTaxStore = Map<string, StoredCapture>;

const storedTax = named('guild tax', forgiving({ captures: dictionary((value) => value) }));

function guildTaxStore(stored: unknown): GuildTaxStore {
  const { captures } = storedTax(stored);
  const store: GuildTaxStore = new Map();
  for (const [clientId, value] of Object.entries(captures)) {
    const capture = storedCapture(clientId, value);
    if (capture) store.set(clientId, capture);
  }
  return store;
}

function storeText(store: GuildTaxStore): string {
  const captures = [...store].map(([clientId, capture]) => [
    clientId,
    { ...capture, rejected: Object.fromEntries(capture.rejected) },
  ]);
  return JSON.stringify({ captures: Object.fromEntries(captures) });
}

/** Takes a saved table's payments into the store; true if that has to be saved. */
function rememberCapture(store: GuildTaxStore, capture: GuildTaxCapture): boolean {
  const now = Date.now();
  const { clientId, bankCharacterName } = capture;
  const known = store.get(clientId);
  const stored = known ?? {
    bankCharacterName,
    records: [],
    sentSeqs: [],
    bankLogs: [],
    rejected: new Map(),
    userId: null,
    seenAt: now,
  };
  store.set(clientId, stored);
  return mergeCapture(stored, capture, now) || !known;
}

function pruneStore(store: GuildTaxStore) {
  const oldest = Date.now() - RETENTION_MS;
  for (const [clientId, { seenAt }] of store) if (seenAt < oldest) store.delete(clientId);
}

/** What a user may upload for a guild: from installations that are theirs, or nobody's yet. */
export function guildTaxUploadsFor(
  store: GuildTaxStore,
  guildId: string,
  userId: string,
): GuildTaxUploads {
  const now = Date.now();
  const captures = [...store]
    .filter(([, capture]) => capture.userId === null || capture.userId === userId)
    .sort(([, a], [, b]) => a.seenAt - b.seenAt);
  return {
    batches: captures
      .flatMap(([clientId, capture]) => guildTaxBatches(clientId, capture, now))
      .filter(({ capturedGuildId }) => capturedGuildId === guildId),
    held: captures.flatMap(([, { records }]) => records.filter(({ guildId: id }) => !id)).length,
  };
}

/** Keeps what members paid to the guild's bank character until the guild has it. */
export function openGuildTax(directory: string) {
  const file = keptFile(() => join(directory, 'guild-tax.json'), guildTaxStore, {
    failure: "[guild-tax] couldn't save",
    text: storeText,
  });

  /** Takes over what the game has saved since the last time. */
  const collectGuildTax = newSaves(({ account }, table) => {
    const capture = guildTaxCapture(table);
    if (!capture) return;
    const before = file.current();
    file.change((store) => {
      const next = structuredClone(store);
      if (!rememberCapture(next, capture)) return store;
      pruneStore(next);
      return next;
    });
    if (file.current() !== before) console.info(`[guild-tax] stored payments from ${account}`);
  });

  return {
    collectGuildTax,

    async guildTaxUploads(guildId: string, userId: string): Promise<GuildTaxUploads> {
      await collectGuildTax();
      // While the file can't be read, nobody knows which payments went up already.
      return guildTaxUploadsFor(file.known() ?? new Map(), guildId, userId);
    },

    async markGuildTaxUpload(
      clientId: unknown,
      reported: unknown,
      userId: string,
    ): Promise<{ ok: boolean }> {
      const outcome = uploadOutcome(reported);
      if (typeof clientId !== 'string' || !outcome) return { ok: false };
      const isOwn = (capture: StoredCapture | undefined): capture is StoredCapture =>
        !!capture && (capture.userId === null || capture.userId === userId);
      if (!isOwn(file.current().get(clientId))) return { ok: false };
      file.change((store) => {
        const next = structuredClone(store);
        const capture = next.get(clientId);
        if (!isOwn(capture)) return store;
        applyGuildTaxOutcome(capture, outcome, Date.now());
        if (outcome.status === 'uploaded') capture.userId = userId;
        return next;
      });
      return { ok: true };
    },
  };
}
