import type { GuildTaxUploads } from '@/shared/addon/guild-tax';
import { isRecord } from '@/shared/value-rules';
import {
  applyGuildTaxOutcome,
  type GuildTaxCapture,
  guildTaxBatches,
  guildTaxCapture,
  mergeCapture,
  type StoredCapture,
  storedCapture,
  uploadOutcome,
} from './guild-tax-records';
import { inTurn } from './in-turn';
import { jsonStore } from './json-store';
import { newSaves, readSavedTable } from './saved-variables';

const RETENTION_MS = 30 * 86_400_000;

/** By the client id of each installation of the addon. */
type GuildTaxStore = Map<string, StoredCapture>;

const storage = jsonStore('guild-tax.json', 'guild-tax');
const withStore = inTurn();

async function loadStore(): Promise<GuildTaxStore> {
  const stored = await storage.load();
  const captures = isRecord(stored) && isRecord(stored.captures) ? stored.captures : {};
  const store: GuildTaxStore = new Map();
  for (const [clientId, value] of Object.entries(captures)) {
    const capture = storedCapture(clientId, value);
    if (capture) store.set(clientId, capture);
  }
  return store;
}

function saveStore(store: GuildTaxStore): Promise<void> {
  const captures = [...store].map(([clientId, capture]) => [
    clientId,
    { ...capture, rejected: Object.fromEntries(capture.rejected) },
  ]);
  return storage.save({ captures: Object.fromEntries(captures) });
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

const collectNewSaves = newSaves(async (file) => {
  const capture = guildTaxCapture(await readSavedTable(file));
  if (!capture) return;
  const store = await loadStore();
  if (!rememberCapture(store, capture)) return;
  pruneStore(store);
  await saveStore(store);
  console.info(`[guild-tax] stored payments from ${file.account}`);
});

/** Takes over what the game has saved since the last time. */
export function collectGuildTax(): Promise<void> {
  return withStore(collectNewSaves);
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

export async function guildTaxUploads(guildId: string, userId: string): Promise<GuildTaxUploads> {
  await collectGuildTax();
  return withStore(async () => guildTaxUploadsFor(await loadStore(), guildId, userId));
}

export async function markGuildTaxUpload(
  clientId: unknown,
  reported: unknown,
  userId: string,
): Promise<{ ok: boolean }> {
  const outcome = uploadOutcome(reported);
  if (typeof clientId !== 'string' || !outcome) return { ok: false };
  return withStore(async () => {
    const store = await loadStore();
    const capture = store.get(clientId);
    if (!capture || (capture.userId !== null && capture.userId !== userId)) return { ok: false };
    applyGuildTaxOutcome(capture, outcome, Date.now());
    if (outcome.status === 'uploaded') capture.userId = userId;
    await saveStore(store);
    return { ok: true };
  });
}
