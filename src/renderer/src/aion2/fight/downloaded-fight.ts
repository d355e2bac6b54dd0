import { useMemo } from 'react';
import {
  detailedFight,
  type MeterFight,
  ownFightDetail,
} from '@/shared/fights/aion2-fight-entries';
import { useLiveQuery } from '../../backend/use-live-query';

/** "missing" says that the account turned out to have no detail of the fight. */
export type DownloadState = 'ready' | 'loading' | 'failed' | 'missing';

/** A fight together with the detail that only the account has of it, and how its download stands. */
export function useDownloadedFight<Fight extends MeterFight | null>(fight: Fight) {
  const wanted = fight?.hasDetail && !fight.detail ? fight.backupFightId : undefined;
  const { data, isFetching, refetch } = useLiveQuery(
    ownFightDetail,
    wanted === undefined ? null : { fightId: wanted },
  );
  const shown = useMemo((): Fight | MeterFight => {
    if (!fight || wanted === undefined || data === undefined) return fight;
    return data ? detailedFight(fight, data) : { ...fight, hasDetail: false };
  }, [fight, wanted, data]);

  function state(): DownloadState {
    if (wanted === undefined || data) return 'ready';
    if (data === null) return 'missing';
    return isFetching ? 'loading' : 'failed';
  }
  return { shown, state: state(), retry: () => void refetch() };
}
