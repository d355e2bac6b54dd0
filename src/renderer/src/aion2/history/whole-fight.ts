import { skipToken, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useDownloadedFight } from '../fight/downloaded-fight';
import { useCombatBridge } from './combat-bridge';

/** Long enough for a look at another fight and back. */
const REMEMBERED_MS = 10_000;

function withDetail(
  { inspection: _, ...fight }: MeterFight,
  detail: CombatDetail | null,
): MeterFight {
  return { ...fight, detail };
}

/** A fight together with its detail, which lists leave out, and how the reading of that stands. */
export function useWholeFight<Fight extends MeterFight | null>(fight: Fight) {
  const { getAion2Combat } = useCombatBridge();
  const sourceKey = fight?.inspection && fight.sourceKey;
  const { data, isFetching, refetch } = useQuery({
    queryKey: ['aion2', 'combat', sourceKey],
    queryFn: sourceKey
      ? async () => {
          const combat = await getAion2Combat(sourceKey);
          if (!combat) throw new Error('This fight is no longer on this PC.');
          return combat.snapshot.detail ?? null;
        }
      : skipToken,
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: REMEMBERED_MS,
    // A detail is long, and comes only once.
    structuralSharing: false,
  });
  const known = useMemo(
    () => (fight && sourceKey && data !== undefined ? withDetail(fight, data) : fight),
    [fight, sourceKey, data],
  );
  const downloaded = useDownloadedFight(known);
  if (!sourceKey || data !== undefined) return downloaded;
  const state = isFetching ? ('loading' as const) : ('failed' as const);
  return { shown: fight, state, retry: () => void refetch() };
}
