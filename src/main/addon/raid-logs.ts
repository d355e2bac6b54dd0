import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import {
  type RaidLogSegment,
  type RaidLogUpload,
  raidLogSegment,
  type UploadState,
  uploadEnd,
  uploadState,
} from '@/shared/addon/raid-logs';
import { DAY_MS } from '@/shared/clock';
import { forgiving, made, mapOf, named, number, type Read, record } from '@/shared/readers';
import { isFiniteNumber } from '@/shared/value-rules';
import {
  isRecent,
  lootProposals,
  recentLootProposals,
  savedLootProposals,
  withSavedProposals,
} from './loot-proposals';
import { type GameSave, recordedRaids } from './read-save';
import { newSaves, readSavedVariablesSnapshot } from './saved-variables';

const RETENTION_MS = 30 * DAY_MS;
const MAX_SHOWN_PROPOSALS = 128;

const raidLogStore = forgiving({
  /** The segments just as the addon saved them; what is read from them may grow. */
  segments: recordedRaids,
  /** How each upload ended, and up to which moment of the raid it went. */
  uploads: mapOf(record({ endedAt: number, state: uploadEnd })),
  lootProposals: made(lootProposals, recentLootProposals),
});
type RaidLogStore = Read<typeof raidLogStore>;

function storeText({ segments, uploads, ...store }: RaidLogStore): string {
  const records = [...segments].map(([id, { text }]) => `${JSON.stringify(id)}:${text}`);
  const rest = JSON.stringify({ uploads: Object.fromEntries(uploads), ...store });
  return `{"segments":{${records}},${rest.slice(1)}`;
}

/** The store with the segments that are new or went on, and without those from long ago. */
function withSegments(store: RaidLogStore, saved: GameSave['raids']): RaidLogStore {
  const oldest = Date.now() - RETENTION_MS;
  const segments = new Map(store.segments);
  let changed = false;
  for (const [segmentId, raid] of saved) {
    const known = segments.get(segmentId);
    if (raid.endedAt < Math.max(oldest, known?.endedAt ?? 0)) continue;
    if (raid.text === known?.text) {
      // Two texts that say the same take the room of one.
      raid.text = known.text;
      continue;
    }
    segments.set(segmentId, raid);
    changed = true;
  }
  if (!changed) return store;

  const uploads = new Map(store.uploads);
  for (const [segmentId, { endedAt }] of segments) {
    if (endedAt >= oldest) continue;
    segments.delete(segmentId);
    uploads.delete(segmentId);
  }
  return { ...store, segments, uploads };
}

function withProposals(store: RaidLogStore, filePath: string, savedAt: number, codes: string[]) {
  const proposals = withSavedProposals(store.lootProposals, filePath, savedAt, codes);
  return proposals ? { ...store, lootProposals: proposals } : store;
}

const hasContent = ({ log }: RaidLogSegment) =>
  log.instanceId !== null || log.encounters.length > 0 || log.loot.length > 0;

/** The raids that the guild doesn't have yet. */
function listUploads({ segments, uploads }: RaidLogStore): RaidLogUpload[] {
  const listed: RaidLogUpload[] = [];
  for (const [segmentId, { endedAt, text }] of segments) {
    const known = uploads.get(segmentId);
    // A raid that went on after its upload has to go up again.
    const isCurrent = known !== undefined && known.endedAt >= endedAt;
    const state: UploadState = isCurrent ? known.state : { status: 'pending' };
    // The page asks every few seconds, and reading a month of raids would hold up the process.
    if (state.status === 'uploaded') continue;
    const upload = raidLogSegment(segmentId, JSON.parse(text));
    if (upload && hasContent(upload)) listed.push({ upload, state });
  }
  return listed.sort((a, b) => a.upload.startedAt - b.upload.startedAt);
}

/** Keeps the raids that the addon recorded until the guild has them. */
export function openRaidLogs(directory: string) {
  const file = keptFile(() => join(directory, 'raid-logs.json'), named('raid logs', raidLogStore), {
    failure: "[raid-logs] couldn't save",
    text: storeText,
    large: true,
  });

  /** Takes over what the game has saved since the last time. */
  const collectRaidLogs = newSaves(({ account, path, mtimeMs }, table, raids) => {
    const before = file.current();
    const codes = savedLootProposals(table.raidLootProposals);
    file.change((store) => withProposals(withSegments(store, raids), path, mtimeMs, codes));
    if (file.current().segments !== before.segments)
      console.info(`[raid-logs] stored segments from ${account}`);
  });

  return {
    collectRaidLogs,

    async raidLogUploads(): Promise<{ segments: RaidLogUpload[] }> {
      await collectRaidLogs();
      // While the file can't be read, nobody knows which raids went up already.
      const store = file.known();
      return { segments: store ? listUploads(store) : [] };
    },

    /** Remembers how the upload of a segment ended that reached up to a moment of the raid. */
    async markRaidLogUpload(
      segmentId: unknown,
      endedAt: unknown,
      outcome: unknown,
    ): Promise<{ ok: boolean }> {
      const state = uploadState(outcome);
      if (typeof segmentId !== 'string' || !isFiniteNumber(endedAt) || !state) return { ok: false };
      file.change((store) => ({
        ...store,
        uploads: new Map(store.uploads).set(segmentId, { endedAt, state }),
      }));
      return { ok: true };
    },

    /** What the addon last saved, with the loot proposals that it has dropped since. */
    async savedRaidSnapshot(clientRoot: string | null): Promise<AddonSavedSnapshot> {
      const snapshot = await readSavedVariablesSnapshot(clientRoot);
      const { filePath, updatedAt } = snapshot;
      if (filePath === null || updatedAt === null) return snapshot;
      const codes = isRecent(updatedAt) ? savedLootProposals(snapshot.db?.raidLootProposals) : [];
      file.change((store) => withProposals(store, filePath, updatedAt, codes));
      const retained = file
        .current()
        .lootProposals.filter(
          (proposal) => proposal.filePath === filePath && isRecent(proposal.savedAt),
        )
        .map(({ code }) => code);
      if (retained.length === 0) return snapshot;
      const shown = [...new Set([...retained, ...codes])].slice(-MAX_SHOWN_PROPOSALS);
      return { ...snapshot, raidLootProposals: shown };
    },
  };
}
