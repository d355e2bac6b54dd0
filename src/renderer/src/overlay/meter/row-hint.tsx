import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { meterRowHint } from '../../aion2/history/fight-summary-text';
import { useCombatCatalog } from '../../aion2/meter/use-combat-catalog';

const REFRESH_MS = 1000;

type Scope = 'own' | 'party';

/** What a row's player has done so far. Every push would be four times as long with it. */
function RowHint({ rowKey, scope }: { rowKey: string; scope: Scope }) {
  const catalog = useCombatCatalog();
  const { data } = useQuery({
    queryKey: ['aion2', 'meter-inspection'],
    queryFn: () => window.bvOverlay.inspectAion2Meter(),
    staleTime: REFRESH_MS,
    refetchInterval: REFRESH_MS,
  });
  const detail = data?.[scope];
  return detail ? meterRowHint(detail, rowKey, catalog) : null;
}

/** The hints of a ranking's rows. A row that is drawn again finds the same one. */
export function rowHints(scope: Scope) {
  const known = new Map<string, ReactNode>();
  return (rowKey: string): ReactNode => {
    if (!known.has(rowKey)) known.set(rowKey, <RowHint rowKey={rowKey} scope={scope} />);
    return known.get(rowKey);
  };
}
