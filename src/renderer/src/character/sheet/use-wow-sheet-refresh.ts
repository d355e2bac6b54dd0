import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { Read } from '@/shared/readers';
import { send } from '../../backend/door';
import { type SheetLookup, wowSheet } from '../../backend/functions/wow-sheet';
import { Offline } from '../../backend/prompt-writes';
import { useOrder } from '../../backend/use-order';
import { useMinuteNow } from '../../ui/hooks/use-minute-now';

/** How long a player waits between two refreshes. */
export const WOW_SHEET_MIN_REFRESH_MS = 600_000;
const COMPLETE_SHEET_REFRESH_MS = 21_600_000;
const BATTLE_NET_MS = 60_000;
const TRY_AGAIN_MS = 60_000;

/** When Battle.net was last asked, with or without success; 0 for never. */
export function lastAsked(state: SheetLookup | null): number {
  return Math.max(state?.fetchedAt ?? 0, state?.lastFailure?.at ?? 0);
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

function outcomeNotice(outcome: Read<typeof wowSheet.refresh.read>) {
  if (outcome?.kind === 'failed' || outcome?.kind === 'not_found') return outcome.message;
  return outcome?.kind === 'fresh' ? 'Already up to date.' : null;
}

/** Refreshes an old sheet by itself, and lets the player ask for a newer one. */
export function useWowSheetRefresh(characterId: string, state: SheetLookup | null) {
  const { asked, stale, available, availableAt } = refreshPolicy(state, useMinuteNow());
  const automatic = useQuery({
    // Each answer and each failure of Battle.net begins another entry.
    queryKey: ['wow-character-sheet-refresh', characterId, state?.region, asked],
    queryFn: () => send(wowSheet.refresh, { characterId }, BATTLE_NET_MS),
    enabled: stale,
    staleTime: 0,
    refetchOnWindowFocus: false,
    refetchOnReconnect: false,
    refetchInterval: ({ state }) => state.error instanceof Offline && TRY_AGAIN_MS,
    retry: false,
  });

  // A newer sheet disproves that it couldn't be refreshed: only the answer was lost.
  const about = `sheet of ${characterId} from ${state?.fetchedAt}`;
  const [told, tell] = useState<{ about: string; text: string | null } | null>(null);
  const manual = useOrder(wowSheet.refresh, {
    about,
    otherwise: "Couldn't refresh the sheet.",
    patienceMs: BATTLE_NET_MS,
    onDone: (outcome) => tell({ about, text: outcomeNotice(outcome) }),
  });
  return {
    pending: manual.busy || automatic.isFetching,
    /** The refresh that started by itself failed. */
    failed: automatic.isError,
    available,
    availableAt,
    run: () => void manual.run({ characterId }),
    /** What became of the refresh that the player asked for. */
    notice: manual.failure ?? (told?.about === about ? told.text : null),
  };
}

export type SheetRefresh = ReturnType<typeof useWowSheetRefresh>;
