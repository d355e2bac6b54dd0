import { useConvex } from 'convex/react';
import { useState } from 'react';
import { getSafeUserFacingErrorMessage } from '@/lib/error-message-utils';
import { useLiveQuery } from '../backend/use-live-query';
import { characterSheet, refreshCharacterSheet } from './backend-functions';
import { type SheetRefreshOutcome, useWowSheetRefresh } from './sheet/use-wow-sheet-refresh';
import { isSheetLookup } from './sheet/wow-sheet';

function outcomeNotice({ kind, message }: SheetRefreshOutcome) {
  if (kind === 'failed' || kind === 'not_found') return message;
  return kind === 'fresh' ? 'Already up to date.' : null;
}

/** The WoW Forever sheet of an own character, kept live and refreshed when it gets old. */
export function useOwnWowSheet(characterId: string) {
  const backend = useConvex();
  const { data, isError } = useLiveQuery(characterSheet, { characterId });
  const [notice, setNotice] = useState<{ about: string; text: string | null } | null>(null);
  const lookup = isSheetLookup(data) && !isError ? data : null;
  // A newer sheet disproves that it couldn't be refreshed: only the answer was lost.
  const about = `${characterId} ${lookup?.fetchedAt}`;
  const tell = (text: string | null) => setNotice({ about, text });
  const refresh = useWowSheetRefresh(
    characterId,
    lookup,
    () => backend.action(refreshCharacterSheet, { characterId }),
    {
      onOutcome: (outcome) => tell(outcomeNotice(outcome)),
      onError: (error) => tell(getSafeUserFacingErrorMessage(error, "Couldn't refresh the sheet.")),
    },
  );
  const awaited = data === undefined && !isError;
  return {
    state: awaited ? undefined : lookup,
    failed: isError,
    refresh,
    notice: notice?.about === about ? notice.text : null,
  };
}
