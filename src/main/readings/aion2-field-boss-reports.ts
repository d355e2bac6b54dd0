import { makeFunctionReference } from 'convex/server';
import { type BackupAccess, backupClient } from '@/main/fights/backups/backup-client';
import {
  aion2FieldBosses,
  aion2FieldBossKills,
  aion2FieldBossSameKillMs,
} from '@/shared/aion2-combat/field-bosses';
import { aging, elapsed } from '@/shared/clock';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { FieldBossMapReading, FieldBossReading } from '@/shared/readings/aion2-field-boss-map';
import { isRecord } from '@/shared/value-rules';

const REQUEST_MS = 20_000;
const RETRY_DELAYS_MS = [60_000, 300_000, 900_000];
const REPORTED_KEEP = 64;
const SAME_MAP_MS = 300_000;

const reportKill = makeFunctionReference<
  'mutation',
  { serverId: number; bossCode: number; killedAgoMs: number },
  unknown
>('aion2FieldBosses/kills:reportKill');

const reportMapReading = makeFunctionReference<
  'mutation',
  { serverId: number; bosses: FieldBossReading[]; seenAgoMs: number },
  unknown
>('aion2FieldBosses/respawns:reportMapReading');

export interface FieldBossKillReport {
  serverId: number;
  bossCode: number;
  killedAt: number;
}

interface ReportedKill extends Omit<FieldBossKillReport, 'killedAt'> {
  ago(): number;
}

export interface FieldBossReportsAccess extends BackupAccess {
  /** Whether the player shares what they see of field bosses. */
  sharing(): boolean;
  log(event: string, fields: object): void;
}

type Client = ReturnType<typeof backupClient>;

/** The field bosses that died in a stored fight. */
export function fieldBossKillReports({ snapshot }: StoredCombat): FieldBossKillReport[] {
  const { ownServerId: serverId, firstHitAt, lastHitAt, detail } = snapshot;
  if (serverId == null || firstHitAt === null || lastHitAt === null) return [];
  return aion2FieldBossKills(detail).map(({ bossCode, diedAtOffsetMs }) => ({
    serverId,
    bossCode,
    killedAt:
      diedAtOffsetMs === null ? lastHitAt : Math.max(lastHitAt, firstHitAt + diedAtOffsetMs),
  }));
}

/**
 * The player's clock may be wrong, so the backend is told how long ago something was. What lies in
 * the future since the clock was set back has only just been seen.
 */
function since(time: number): () => number {
  const before = elapsed(time);
  const later = aging();
  return () => Math.round((before === Number.POSITIVE_INFINITY ? 0 : before) + later());
}

/** Tells the account's guild when field bosses died and when they come back. */
export function fieldBossReports(access: FieldBossReportsAccess) {
  const { sharing, log } = access;
  const retries = new Set<NodeJS.Timeout>();
  let reported: ReportedKill[] = [];
  let lastMap: { signature: string; age(): number } | null = null;
  let disposed = false;

  const live = () => !disposed && access.current();
  const wanted = () => live() && sharing();

  async function send(
    event: string,
    fields: object,
    call: (client: Client) => Promise<unknown>,
    attempt = 0,
  ): Promise<void> {
    if (!wanted()) return;
    try {
      const token = await access.token();
      if (!wanted()) return;
      if (!token) throw new Error('No Brevane token');
      const answer = await call(backupClient(access, token, REQUEST_MS));
      log(event, { ...fields, ...(isRecord(answer) && answer) });
    } catch (error) {
      if (!live()) return;
      const { message } = error as Error;
      log(`${event}-failed`, { ...fields, attempt: attempt + 1, error: message });
      const delay = RETRY_DELAYS_MS[attempt];
      if (delay === undefined) return;
      const retry = setTimeout(() => {
        retries.delete(retry);
        void send(event, fields, call, attempt + 1);
      }, delay);
      retry.unref();
      retries.add(retry);
    }
  }

  function isReported({ serverId, bossCode, ago }: ReportedKill, sameKillMs: number) {
    return reported.some(
      (kill) =>
        kill.serverId === serverId &&
        kill.bossCode === bossCode &&
        Math.abs(kill.ago() - ago()) < sameKillMs,
    );
  }

  return {
    report(combat: StoredCombat) {
      if (!wanted()) return;
      for (const report of fieldBossKillReports(combat)) {
        const { serverId, bossCode, killedAt } = report;
        const kill = { serverId, bossCode, ago: since(killedAt) };
        const boss = aion2FieldBosses.get(bossCode);
        if (!boss || isReported(kill, aion2FieldBossSameKillMs(boss))) continue;
        reported = [...reported, kill].slice(-REPORTED_KEEP);
        void send('field-boss-kill-report', report, (client) =>
          client.mutation(reportKill, { serverId, bossCode, killedAgoMs: kill.ago() }),
        );
      }
    },

    reportMap({ serverId, seenAt, bosses }: FieldBossMapReading) {
      if (!wanted()) return;
      const signature = `${serverId}:${JSON.stringify(bosses)}`;
      if (lastMap?.signature === signature && lastMap.age() < SAME_MAP_MS) return;
      const age = since(seenAt);
      lastMap = { signature, age };
      const fields = { serverId, bosses: bosses.length };
      void send('field-boss-map-report', fields, (client) =>
        client.mutation(reportMapReading, { serverId, bosses, seenAgoMs: age() }),
      );
    },

    dispose() {
      disposed = true;
      for (const retry of retries) clearTimeout(retry);
      retries.clear();
    },
  };
}
