import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { FarmingCommand } from '@/shared/readings/farming';
import { windowPlacement } from '../../hud/window-placement';
import { usePolledReading } from '../../ui/hooks/use-polled-reading';

export const SESSION_KEY = ['aion2', 'farming'];
export const HISTORY_KEY = ['aion2', 'farming-history'];

export const farmingPlacement = windowPlacement(
  'bv-overlay:farming-placement',
  { width: 380, height: 520 },
  { width: 320, height: 300 },
);

/** A time as hours, minutes and seconds. */
export function clock(ms: number) {
  const seconds = Math.floor(ms / 1000);
  const [minute, second] = [Math.floor(seconds / 60) % 60, seconds % 60].map((part) =>
    String(part).padStart(2, '0'),
  );
  return `${Math.floor(seconds / 3600)}:${minute}:${second}`;
}

export function useFarmingSession() {
  const { reading, failed } = usePolledReading(SESSION_KEY, () =>
    window.bvOverlay.farmingSession(),
  );
  return { session: reading ?? null, failed };
}

/** The ended sessions, newest first. */
export function useFarmingHistory() {
  return useQuery({
    queryKey: HISTORY_KEY,
    queryFn: () => window.bvOverlay.farmingHistory(),
    refetchOnMount: 'always',
    retry: false,
  });
}

export function useFarmingCommand() {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: (command: FarmingCommand) => window.bvOverlay.commandFarming(command),
    onSuccess(session, command) {
      cache.setQueryData(SESSION_KEY, session);
      // Whoever starts a session ends the one before.
      if (command === 'start' || command === 'end') {
        void cache.invalidateQueries({ queryKey: HISTORY_KEY });
      }
    },
  });
}
