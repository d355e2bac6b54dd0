import { useMemo } from 'react';
import { detailedFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';
import { fights } from '../../backend/functions/fights';
import { useAnswer } from '../../backend/use-answer';

/** "missing" says that the account turned out to have no detail of the fight. */
export type DownloadState = 'ready' | 'loading' | 'failed' | 'missing';

/** A fight together with the detail that only the account has of it, and how its download stands. */
export function useDownloadedFight<Fight extends MeterFight | null>(fight: Fight) {
  const wanted = fight?.hasDetail && !fight.detail ? fight.backupFightId : undefined;
  const answer = useAnswer(fights.detail, wanted === undefined ? null : { fightId: wanted });
  const download = answer.value;
  const shown = useMemo((): Fight | MeterFight => {
    if (!fight || wanted === undefined || download === undefined) return fight;
    return download ? detailedFight(fight, download) : { ...fight, hasDetail: false };
  }, [fight, wanted, download]);

  function state(): DownloadState {
    if (wanted === undefined || download) return 'ready';
    if (answer.known) return 'missing';
    return answer.failed ? 'failed' : 'loading';
  }
  return { shown, state: state(), retry: () => !answer.known && answer.retry() };
}
