import { makeFunctionReference } from 'convex/server';
import { ConvexError } from 'convex/values';
import { useEffect, useEffectEvent, useState } from 'react';
import type { StagedRaid } from '@/shared/addon/addon-reservations';
import { useConvexCursorInfiniteQuery } from '../../backend/use-convex-infinite-query';
import { errorMessage } from '../loot/raid-report-format';
import {
  isLocked,
  type ReservationExport,
  type ReservationSession,
  type ReservedActivity,
  raidsAround,
  raidWindow,
  reservationRaid,
  timeStep,
} from './reservation-raids';
import { useLiveAnswers } from './use-live-answers';

export type { StagedRaid };

/** Whether the soft reserves of the raids around now lie ready for the game. */
export type ReservationStaging =
  | { status: 'idle' }
  | { status: 'staged'; raids: readonly StagedRaid[] }
  | { status: 'failed'; message: string };

interface ActivitiesPage {
  activities: ReservedActivity[];
  pagination: { isDone: boolean; continueCursor: string | null };
}

const EARLIEST_FIRST = { field: 'scheduledAt', direction: 'asc' } as const;

const getActivitiesTable = makeFunctionReference<
  'query',
  {
    guildId: string;
    characterId?: string;
    cursor: string | null;
    limit: number;
    startDate: number;
    endDate: number;
    sort: typeof EARLIEST_FIRST;
  },
  ActivitiesPage
>('activities:getActivitiesTable');

const activitySession = makeFunctionReference<
  'query',
  { activityId: string; characterId: string },
  ReservationSession | null
>('raidReservations/sessions:activitySession');

const exportSnapshot = makeFunctionReference<
  'query',
  { sessionId: string; target: string; characterId: string },
  ReservationExport
>('raidReservations/sessions:exportSnapshot');

const PAGE_SIZE = 50;
const EXPORT_RETRIES = 3;
const IDLE = { status: 'idle' } as const;

/** The viewer may not export this raid, and the others go on without it. */
function isForbidden(cause: unknown) {
  return cause instanceof ConvexError && cause.data?.code === 'FORBIDDEN';
}

function retryExport(failures: number, cause: Error) {
  return failures < EXPORT_RETRIES && !isForbidden(cause);
}

type Ids = { accountId: string; guildId: string; characterId: string };

/** The guild's raids around now whose reserves are final, as the game gets them. */
function useReservationRaids({ accountId, guildId, characterId }: Ids, enabled: boolean) {
  const step = timeStep(Date.now());
  const list = useConvexCursorInfiniteQuery({
    query: getActivitiesTable,
    queryKey: ['vantor', 'reservation-activities', accountId, guildId, characterId, step],
    initialPageParam: null,
    enabled,
    getPageArgs: (cursor) => ({
      guildId,
      characterId,
      cursor,
      limit: PAGE_SIZE,
      ...raidWindow(step),
      sort: EARLIEST_FIRST,
    }),
    getNextPageParam: ({ pagination }) =>
      pagination.isDone ? undefined : pagination.continueCursor,
  });
  const { hasNextPage, isFetching, isError, isPlaceholderData, fetchNextPage } = list;
  const readsOn = enabled && hasNextPage && !isFetching && !isError;
  useEffect(() => {
    if (readsOn) void fetchNextPage();
  }, [readsOn, fetchNextPage]);

  const complete = enabled && !!list.data && !isPlaceholderData && !isError && !hasNextPage;
  const candidates = complete
    ? raidsAround(
        list.data.pages.flatMap(({ activities }) => activities),
        step,
      )
    : [];
  const sessions = useLiveAnswers(
    activitySession,
    candidates.map(({ id }) => ({ activityId: id, characterId })),
  );
  const locked = candidates.flatMap((activity, index) => {
    const session = sessions[index]?.data;
    return session && isLocked(session) ? { activity, session } : [];
  });
  const exports = useLiveAnswers(
    exportSnapshot,
    locked.map(({ session }) => ({ sessionId: session.id, target: 'brevane-addon', characterId })),
    retryExport,
  );

  const failure =
    list.error ??
    sessions.find(({ error }) => error)?.error ??
    exports.find(({ error }) => error && !isForbidden(error))?.error ??
    null;
  const isCurrent = (index: number) =>
    !exports[index]!.error && exports[index]!.data?.revision === locked[index]!.session.revision;
  const settled =
    complete &&
    !failure &&
    sessions.every(({ isPending }) => !isPending) &&
    locked.every((_, index) => isForbidden(exports[index]!.error) || isCurrent(index));
  const raids = locked.flatMap(({ activity, session }, index) =>
    isCurrent(index) ? reservationRaid(activity, session, exports[index]!.data!) : [],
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
      return { status: 'failed', message: errorMessage(cause) };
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
  if (failure) return { status: 'failed', message: errorMessage(failure) };
  return answer && answer.signature === signature ? answer.staging : IDLE;
}
