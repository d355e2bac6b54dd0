import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { RaidLogUpload, UploadOutcome } from '@/shared/addon/raid-logs';
import { isRecord } from '@/shared/value-rules';
import { inTurn } from './in-turn';
import { jsonStore } from './json-store';
import {
  isRecent,
  type LootProposal,
  lootProposals,
  recentLootProposals,
  savedLootProposals,
  withSavedProposals,
} from './loot-proposals';
import { raidLogSegment, segmentEnd, uploadState } from './raid-log-segments';
import {
  newSaves,
  readSavedTable,
  readSavedVariablesSnapshot,
  type SavedVariablesFile,
} from './saved-variables';

const RETENTION_MS = 30 * 86_400_000;
const MAX_SHOWN_PROPOSALS = 128;

interface RaidLogStore {
  /** The segments just as the addon saved them; what is read from them may grow. */
  segments: Map<string, unknown>;
  /** How each upload ended, and up to which moment of the raid it went. */
  uploads: Map<string, { endedAt: number; state: UploadOutcome }>;
  lootProposals: LootProposal[];
}

const storage = jsonStore('raid-logs.json', 'raid-logs');
const withStore = inTurn();
let retainedLootProposals: LootProposal[] | null = null;

async function loadStore(): Promise<RaidLogStore> {
  const stored = await storage.load();
  const { segments, uploads, lootProposals: proposals } = isRecord(stored) ? stored : {};
  const store: RaidLogStore = {
    segments: new Map(Object.entries(isRecord(segments) ? segments : {})),
    uploads: new Map(),
    lootProposals: recentLootProposals(lootProposals(proposals)),
  };
  for (const [segmentId, upload] of Object.entries(isRecord(uploads) ? uploads : {})) {
    const state = isRecord(upload) && uploadState(upload.state);
    if (state && Number.isFinite(upload.endedAt))
      store.uploads.set(segmentId, { endedAt: upload.endedAt as number, state });
  }
  retainedLootProposals = store.lootProposals;
  return store;
}

async function saveStore(store: RaidLogStore) {
  await storage.save({
    segments: Object.fromEntries(store.segments),
    uploads: Object.fromEntries(store.uploads),
    lootProposals: store.lootProposals,
  });
  retainedLootProposals = store.lootProposals;
}

/** Takes over the segments that are new or went on; true if there were any. */
function rememberSegments(store: RaidLogStore, saved: Record<string, unknown>) {
  let changed = false;
  for (const [segmentId, raw] of Object.entries(saved)) {
    const endedAt = segmentEnd(raw);
    const knownEnd = segmentEnd(store.segments.get(segmentId));
    if (endedAt === null || (knownEnd !== null && endedAt < knownEnd)) continue;
    store.segments.set(segmentId, raw);
    changed = true;
  }
  return changed;
}

function pruneStore({ segments, uploads }: RaidLogStore) {
  const oldest = Date.now() - RETENTION_MS;
  for (const [segmentId, raw] of segments) {
    const endedAt = segmentEnd(raw);
    if (endedAt !== null && endedAt >= oldest) continue;
    segments.delete(segmentId);
    uploads.delete(segmentId);
  }
}

async function collectFile(file: SavedVariablesFile) {
  const table = await readSavedTable(file);
  const raidLogs = isRecord(table?.raidLogs) ? table.raidLogs : null;
  const codes = savedLootProposals(table?.raidLootProposals);
  if (!raidLogs && codes.length === 0) return;

  const store = await loadStore();
  const newSegments = raidLogs !== null && rememberSegments(store, raidLogs);
  const proposals = withSavedProposals(store.lootProposals, file.path, file.mtimeMs, codes);
  if (!newSegments && !proposals) return;
  if (newSegments) pruneStore(store);
  await saveStore({ ...store, lootProposals: proposals ?? store.lootProposals });
  if (newSegments) console.info(`[raid-logs] stored segments from ${file.account}`);
}

const collectNewSaves = newSaves(collectFile);

/** Takes over what the game has saved since the last time. */
export function collectRaidLogs(): Promise<void> {
  return withStore(collectNewSaves);
}

function listUploads({ segments, uploads }: RaidLogStore): RaidLogUpload[] {
  return [...segments]
    .map(([segmentId, raw]) => raidLogSegment(segmentId, raw))
    .filter((segment) => segment !== null)
    .filter(
      ({ log }) => log.instanceId !== null || log.encounters.length > 0 || log.loot.length > 0,
    )
    .sort((a, b) => a.startedAt - b.startedAt)
    .map((upload) => {
      const known = uploads.get(upload.segmentId);
      // A raid that went on after its upload has to go up again.
      const isCurrent = known !== undefined && known.endedAt >= upload.endedAt;
      return { upload, state: isCurrent ? known.state : { status: 'pending' } };
    });
}

export async function raidLogUploads(): Promise<{ segments: RaidLogUpload[] }> {
  await collectRaidLogs();
  return withStore(async () => ({ segments: listUploads(await loadStore()) }));
}

/** Remembers how the upload of a segment ended that reached up to a moment of the raid. */
export async function markRaidLogUpload(
  segmentId: unknown,
  endedAt: unknown,
  outcome: unknown,
): Promise<{ ok: boolean }> {
  const state = uploadState(outcome);
  if (typeof segmentId !== 'string' || !Number.isFinite(endedAt) || !state) return { ok: false };
  return withStore(async () => {
    const store = await loadStore();
    store.uploads.set(segmentId, { endedAt: endedAt as number, state });
    await saveStore(store);
    return { ok: true };
  });
}

function retainedCodes(filePath: string) {
  return (retainedLootProposals ?? [])
    .filter((proposal) => proposal.filePath === filePath && isRecent(proposal.savedAt))
    .map(({ code }) => code);
}

function retainProposals(filePath: string, savedAt: number, codes: string[]) {
  return withStore(async () => {
    const store = await loadStore();
    const proposals = withSavedProposals(store.lootProposals, filePath, savedAt, codes);
    if (proposals) await saveStore({ ...store, lootProposals: proposals });
  });
}

/** What the addon last saved, with the loot proposals that it has dropped since. */
export async function savedRaidSnapshot(clientRoot: string | null): Promise<AddonSavedSnapshot> {
  const snapshot = await readSavedVariablesSnapshot(clientRoot);
  const { filePath, updatedAt } = snapshot;
  if (filePath === null || updatedAt === null) return snapshot;

  const codes = isRecent(updatedAt) ? savedLootProposals(snapshot.db?.raidLootProposals) : [];
  const held = new Set(retainedCodes(filePath));
  if (!retainedLootProposals || codes.some((code) => !held.has(code)))
    await retainProposals(filePath, updatedAt, codes).catch((error) =>
      console.warn("[raid-logs] couldn't retain loot proposals", error),
    );

  const retained = retainedCodes(filePath);
  if (retained.length === 0) return snapshot;
  const shown = [...new Set([...retained, ...codes])].slice(-MAX_SHOWN_PROPOSALS);
  return { ...snapshot, raidLootProposals: shown };
}
