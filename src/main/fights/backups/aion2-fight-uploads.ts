import { setImmediate as nextTurn } from 'node:timers/promises';
import { bossDungeon } from '@/shared/aion2-combat/dungeons';
import { fightKind } from '@/shared/aion2-combat/fight-kind';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { FightPublication, StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { type AccountFight, accountFight } from './aion2-account-fight';
import {
  accountPreferences,
  type BackupAccess,
  backupClient,
  type UploadedFight,
  uploadFights,
} from './backup-client';

const MIN_LISTED_DURATION_MS = 30_000;
const FIGHT_BATCH_LIMIT = 5;
/** In characters of JSON. */
const BATCH_JSON_BUDGET = 4_000_000;
const RUN_IDLE_MS = 300_000;
const RETRY_DELAYS_MS = [60_000, 300_000, 900_000];
const REQUEST_TIMEOUT_MS = 20_000;

/** What the uploads need of the fight history. */
export interface UploadedHistory {
  combat(sourceKey: string): Promise<StoredCombat | null>;
  publications(): Promise<Record<string, FightPublication>>;
  recordPublication(sourceKey: string, publication: FightPublication): Promise<void>;
}

export interface AutoUploadAccess extends BackupAccess {
  catalog(): CombatCatalog | null;
  log(event: string, fields: object): void;
}

export type FightAutoUpload = ReturnType<typeof fightAutoUpload>;

/** Whether a fight can be on the leaderboard, as far as this machine can tell. */
export function publishableFight(
  { scope, snapshot }: StoredCombat,
  catalog: CombatCatalog | null,
): boolean {
  const { quality, elapsedMs, ownServerId = null, detail } = snapshot;
  if (quality !== 'pilot' || elapsedMs < MIN_LISTED_DURATION_MS || ownServerId === null) {
    return false;
  }
  if (scope === 'party' && !snapshot.ownKey) return false;
  return fightKind(detail, catalog) === 'boss';
}

/** The dungeon that a fight's boss belongs to. */
export function fightDungeon({ snapshot: { detail } }: StoredCombat): number | null {
  const target = detail?.targets.find(({ key }) => key === detail.primaryTargetKey);
  return bossDungeon(target?.templateCode ?? null)?.dungeonId ?? null;
}

function overlap(one: StoredCombat, other: StoredCombat) {
  const { firstHitAt: start, lastHitAt: end } = one.snapshot;
  const { firstHitAt: otherStart, lastHitAt: otherEnd } = other.snapshot;
  if (start === null || end === null || otherStart === null || otherEnd === null) return false;
  return start <= otherEnd && otherStart <= end;
}

/** Leaves out own fights that a party's fight of the same time tells in full. */
export function withoutCoveredOwnFights(fights: readonly StoredCombat[]): StoredCombat[] {
  const parties = fights.filter(({ scope }) => scope === 'party');
  return fights.filter(
    (fight) => fight.scope === 'party' || !parties.some((party) => overlap(fight, party)),
  );
}

/** Cuts records into lists that one call can carry; a record too large for that goes alone. */
export function batches(records: readonly StoredCombat[]): StoredCombat[][] {
  const cut: StoredCombat[][] = [];
  let size = 0;
  for (const record of records) {
    const { length } = JSON.stringify(record);
    const batch = cut.at(-1);
    if (batch && batch.length < FIGHT_BATCH_LIMIT && size + length <= BATCH_JSON_BUDGET) {
      batch.push(record);
      size += length;
    } else {
      cut.push([record]);
      size = length;
    }
  }
  return cut;
}

/** Uploads boss fights on their own, one dungeon run at a time, if the account wants that. */
export function fightAutoUpload(history: UploadedHistory, access: AutoUploadAccess) {
  const { token, current, catalog, log } = access;
  let waiting: string[] = [];
  let dungeon: number | null = null;
  let idle: NodeJS.Timeout | undefined;
  let retries = 0;
  let sending = Promise.resolve();
  let underWay = 0;
  let disposed = false;

  const isLive = () => !disposed && current();

  function flushAfter(delay: number) {
    clearTimeout(idle);
    idle = setTimeout(flush, delay);
  }

  /** The fights to send, in the order of their keys. */
  async function unsent(keys: readonly string[]): Promise<AccountFight[]> {
    const publications = await history.publications();
    const fights: StoredCombat[] = [];
    for (const key of keys) {
      const fight = await history.combat(key);
      if (fight) fights.push(fight);
    }
    const records: AccountFight[] = [];
    // A party's fight that an earlier attempt sent still covers the own one.
    for (const fight of withoutCoveredOwnFights(fights)) {
      const record = publications[fight.sourceKey] ? null : accountFight(fight);
      if (record) records.push(record);
      // Cutting a long fight to the account's size takes a while.
      await nextTurn();
    }
    return records;
  }

  async function send(keys: readonly string[]) {
    const accountToken = await token();
    if (!isLive()) return;
    if (!accountToken) throw new Error('No Brevane token');
    const client = backupClient(access, accountToken, REQUEST_TIMEOUT_MS);
    const { publishBossFights } = await client.query(accountPreferences, {});
    if (!publishBossFights) {
      log('fight-auto-upload-off', { fights: keys.length });
      return;
    }

    const upload = async (fights: StoredCombat[]) =>
      (await client.mutation(uploadFights, { game: 'aion-2', fights })).fights;
    const fights = await unsent(keys);
    const summaries = new Map(fights.map(({ summary }) => [summary.sourceKey, summary]));
    let published = 0;
    let refused = 0;
    for (const batch of batches(fights.map((fight) => fight.upload))) {
      if (!isLive()) return;
      const answers = await upload(batch);
      const again = answers
        .filter(({ refusal }) => refusal === 'invalidCombatDetail')
        .flatMap(({ sourceKey }) => summaries.get(sourceKey) ?? []);
      const second = again.length > 0 ? await upload(again) : [];
      const entries = new Map<string, UploadedFight>();
      for (const entry of [...answers, ...second]) entries.set(entry.sourceKey, entry);
      for (const entry of entries.values()) {
        if (!entry.backup) {
          refused++;
          continue;
        }
        const listed = entry.published !== null;
        if (listed) published++;
        await history.recordPublication(entry.sourceKey, {
          uploadId: entry.backup.uploadId,
          published: listed,
        });
      }
    }
    log('fight-auto-upload', { fights: fights.length, published, refused });
  }

  async function attempt(keys: string[]) {
    if (!isLive()) return;
    try {
      await send(keys);
      retries = 0;
    } catch (error) {
      if (!isLive()) return;
      log('fight-auto-upload-failed', {
        fights: keys.length,
        attempt: retries + 1,
        error: error instanceof Error ? error.message : String(error),
      });
      const delay = RETRY_DELAYS_MS[retries];
      retries = delay === undefined ? 0 : retries + 1;
      if (delay === undefined) return;
      waiting = [...new Set([...keys, ...waiting])];
      flushAfter(delay);
    }
  }

  /** Sends what waits; settles, never failing, when all sends are through. */
  function flush(): Promise<void> {
    clearTimeout(idle);
    const keys = waiting;
    waiting = [];
    dungeon = null;
    if (keys.length === 0) return sending;
    underWay++;
    sending = sending
      .then(() => attempt(keys))
      .finally(() => {
        underWay--;
      });
    return sending;
  }

  return {
    flush,
    enqueue(fight: StoredCombat): void {
      const { sourceKey } = fight;
      if (!isLive() || waiting.includes(sourceKey) || !publishableFight(fight, catalog())) return;
      const group = fightDungeon(fight);
      if (waiting.length > 0 && group !== dungeon) void flush();
      waiting.push(sourceKey);
      dungeon = group;
      flushAfter(RUN_IDLE_MS);
    },
    /** Whether fights wait to be sent, or are being sent. */
    pending: () => waiting.length + underWay > 0,
    dispose(): void {
      disposed = true;
      clearTimeout(idle);
      waiting = [];
    },
  };
}
