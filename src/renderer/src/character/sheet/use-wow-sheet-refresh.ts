import { useMutation, useQuery } from '@tanstack/react-query';
import { useMinuteNow } from '../../ui/hooks/use-minute-now';
import { lastAsked, type SheetLookup } from './wow-sheet';

/** How long a player waits between two refreshes. */
export const WOW_SHEET_MIN_REFRESH_MS = 600_000;
const COMPLETE_SHEET_REFRESH_MS = 21_600_000;

/** `kind` tells apart "failed", "not_found" and "fresh"; the message is written for the player. */
export interface SheetRefreshOutcome {
  kind: string;
  message: string;
}

export interface SheetRefresh {
  pending: boolean;
  /** The refresh that started by itself failed. */
  failed: boolean;
  available: boolean;
  availableAt: number;
  run: () => void;
}

interface Announce {
  onOutcome: (outcome: SheetRefreshOutcome) => void;
  onError: (error: unknown) => void;
}

/** What may happen to a sheet at a moment. */
export function refreshPolicy(state: SheetLookup | null, now: number) {
  const asked = lastAsked(state);
  const idle = !!state?.region && state.refreshingSince === null;
  // Sheets that were read before there were talent groups lack them.
  const complete = !!state?.fetchedAt && (!state.sheet || state.sheet.talentGroups !== undefined);
  const interval = complete ? COMPLETE_SHEET_REFRESH_MS : WOW_SHEET_MIN_REFRESH_MS;
  return {
    asked,
    stale: idle && now - asked >= interval,
    available: idle && now - asked >= WOW_SHEET_MIN_REFRESH_MS,
    availableAt: asked + WOW_SHEET_MIN_REFRESH_MS,
  };
}

/** Refreshes an old sheet by itself, and lets the player ask for a newer one. */
export function useWowSheetRefresh(
  key: string,
  state: SheetLookup | null,
  refreshSheet: () => Promise<SheetRefreshOutcome>,
  { onOutcome, onError }: Announce,
): SheetRefresh {
  const { asked, stale, available, availableAt } = refreshPolicy(state, useMinuteNow());
  const automatic = useQuery({
    // Each answer and each failure of Battle.net begins another entry.
    queryKey: ['wow-character-sheet-refresh', key, state?.region, asked],
    queryFn: refreshSheet,
    enabled: stale,
    staleTime: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    retry: false,
  });
  const manual = useMutation({
    // For another character it begins anew: what still runs is about the former one.
    mutationKey: ['wow-character-sheet-refresh', key],
    mutationFn: refreshSheet,
    onSuccess: onOutcome,
    onError,
  });
  return {
    pending: manual.isPending || automatic.isFetching,
    failed: automatic.isError,
    available,
    availableAt,
    run: () => manual.mutate(),
  };
}
