import { useQuery } from '@tanstack/react-query';
import type { OverlayBridge } from '@/bridge/api';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';

const READ_MS = 1000;

/** The boards of the own character as the game shows them; null as long as it is not read. */
export function useGameBoards(): DaevanionBoards | null {
  // The main window has another bridge.
  const bridge: OverlayBridge | undefined = window.bvOverlay;
  const { data } = useQuery({
    queryKey: ['aion2', 'own-daevanion'],
    queryFn: () => bridge.ownDaevanion(),
    enabled: bridge !== undefined,
    refetchInterval: READ_MS,
    // The path comes up by itself, so its window reads while it is hidden too.
    refetchIntervalInBackground: true,
    retry: false,
  });
  return data ?? null;
}
