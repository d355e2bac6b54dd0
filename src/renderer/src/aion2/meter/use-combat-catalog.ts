import { useQuery } from '@tanstack/react-query';
import type { VantorBridge } from '@/bridge/api';
import { MINUTE_MS } from '@/shared/clock';

const CATALOG_RETRY_MS = 15 * MINUTE_MS;

/** The names of skills, effects and NPCs; null until they have come, once for each page. */
export function useCombatCatalog(
  bridge: Pick<VantorBridge, 'getAion2CombatCatalog'> = window.bvOverlay,
) {
  const { data } = useQuery({
    queryKey: ['aion2', 'combat-catalog'],
    queryFn: () => bridge.getAion2CombatCatalog(),
    staleTime: 'static',
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
    retryOnMount: false,
    refetchInterval: ({ state }) => (state.data?.catalog ? false : CATALOG_RETRY_MS),
  });
  return data?.catalog ?? null;
}
