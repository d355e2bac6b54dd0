import { useEffect, useEffectEvent, useState } from 'react';
import { refusalCode } from '@/lib/error-message-utils';
import type { StagedRaid } from '@/shared/addon/addon-reservations';
import { backendNow } from '@/shared/clock';
import { reservations } from '../../backend/functions/addon';
import { errorMessage } from '../raid-loot/raid-report-format';
import { isLocked, raidsAround, raidWindow, reservationRaid, timeStep } from './reservation-raids';
import { useLiveAnswers } from './use-live-answers';

/** Whether the soft reserves of the raids around now lie ready for the game. */
export type ReservationStaging =
  | { status: 'idle' }
  | { status: 'staged'; raids: readonly StagedRaid[] }
  | { status: 'failed'; message: string };

const PAGE_SIZE = 50;
const IDLE = { status: 'idle' } as const;
const EARLIEST_FIRST = { field: 'scheduledAt', direction: 'asc' } as const;

const failed = (cause: unknown): ReservationStaging => ({
  status: 'failed',
  message: errorMessage(cause),
});

type Ids = { accountId: string; guildId: string; characterId: string };

/** The guild's activities around now, once all of them are known. */
function useActivitiesAround({ guildId, characterId }: Ids, step: number, enabled: boolean) {
  const list = [guildId, characterId, step].join();
  const [read, setRead] = useState<{ list: string; cursors: readonly (string | null)[] }>();
  const cursors = read?.list === list ? read.cursors : [null];
  const pages = useLiveAnswers(
    reservations.activities,
    enabled
      ? cursors.map((cursor) => ({
          guildId,
          characterId,
          cursor,
          limit: PAGE_SIZE,
          ...raidWindow(step),
          sort: EARLIEST_FIRST,
        }))
      : [],
  );
  // Every page tells where the next one begins.
  const known = pages.every((page) => page?.value);
  const next = [null, ...pages.flatMap((page) => page?.value?.next ?? [])];
  const complete = enabled && known && next.length === cursors.length;
  if (enabled && known && next.join() !== cursors.join()) {
    setRead({ list, cursors: next });
  }
  return {
    failure: pages.find((page) => page?.cause)?.cause,
    activities: complete ? pages.flatMap((page) => page!.value!.activities) : null,
  };
}

/** The guild's raids around now whose reserves are final, as the game gets them. */
function useReservationRaids(ids: Ids, enabled: boolean) {
  const { characterId } = ids;
  const step = timeStep(backendNow());
  const list = useActivitiesAround(ids, step, enabled);
  const candidates = raidsAround(list.activities ?? [], step);
  const sessions = useLiveAnswers(
    reservations.session,
    candidates.map(({ id }) => ({ activityId: id, characterId })),
  );
  const locked = candidates.flatMap((activity, index) => {
    const session = sessions[index]?.value;
    return session && isLocked(session) ? { activity, session } : [];
  });
  const exports = useLiveAnswers(
    reservations.export,
    locked.map(({ session }) => ({
      sessionId: session.id,
      target: 'brevane-addon' as const,
      characterId,
    })),
  );
  // The viewer may not export every raid, and the others go on without it.
  const exported = locked.map((raid, index) => {
    const { value, cause } = exports[index] ?? {};
    const withheld = refusalCode(cause) === 'FORBIDDEN';
    const current = value?.revision === raid.session.revision ? value : null;
    return {
      ...raid,
      current,
      settled: withheld || current !== null,
      cause: withheld ? null : cause,
    };
  });

  const failure = [
    list.failure,
    ...sessions.map((told) => told?.cause),
    ...exported.map(({ cause }) => cause),
  ].find(Boolean);
  const settled =
    list.activities !== null &&
    !failure &&
    sessions.every(Boolean) &&
    exported.every((raid) => raid.settled);
  const raids = exported.flatMap(({ activity, session, current }) =>
    current ? reservationRaid(activity, session, current) : [],
  );
  return { failure, raids: settled ? raids : null };
}

async function clearReservations(accountId: string) {
  try {
    const cleared = await window.bvVantor.writeAddonReservations({ raids: [] }, accountId);
    if (!cleared.ok) throw new Error(cleared.error);
  } catch (cause) {
    console.warn('[addon-reservations] clear', cause);
  }
}

interface UseAddonReservations {
  accountId: string;
  enabled: boolean;
  /** Null until known. */
  hasLinkedCharacter: boolean | null;
  guildId: string | null;
  characterId: string | null;
  installedVersion: string | null;
  syncRevision: string;
}

/** Keeps the locked soft reserves of the guild's raids where the game reads them. */
export function useAddonReservations({
  accountId,
  enabled,
  hasLinkedCharacter,
  guildId,
  characterId,
  installedVersion,
  syncRevision,
}: UseAddonReservations): ReservationStaging {
  const canLoad = enabled && !!guildId && !!characterId;
  const ids = { accountId, guildId: guildId ?? '', characterId: characterId ?? '' };
  const { failure, raids } = useReservationRaids(ids, canLoad);
  const signature = raids && JSON.stringify({ ...ids, installedVersion, syncRevision, raids });
  const [answer, setAnswer] = useState<{ signature: string; staging: ReservationStaging }>();

  const stage = useEffectEvent(async (): Promise<ReservationStaging> => {
    try {
      const written = await window.bvVantor.writeAddonReservations({ raids: raids! }, accountId);
      return written.ok
        ? { status: 'staged', raids: written.raids }
        : { status: 'failed', message: written.error };
    } catch (cause) {
      return failed(cause);
    }
  });
  useEffect(() => {
    if (signature === null) return;
    let outdated = false;
    void stage().then((staging) => {
      if (!outdated) setAnswer({ signature, staging });
    });
    return () => {
      outdated = true;
    };
  }, [signature]);

  useEffect(() => {
    if (hasLinkedCharacter === false) void clearReservations(accountId);
  }, [hasLinkedCharacter, accountId]);

  if (!canLoad) return IDLE;
  if (failure) return failed(failure);
  return answer && answer.signature === signature ? answer.staging : IDLE;
}
