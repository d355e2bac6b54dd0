import { wowSheet } from '../backend/functions/wow-sheet';
import { useAnswer } from '../backend/use-answer';
import { useWowSheetRefresh } from './sheet/use-wow-sheet-refresh';

/** The WoW Forever sheet of an own character, kept live and refreshed when it gets old. */
export function useOwnWowSheet(characterId: string) {
  const lookup = useAnswer(wowSheet.ofCharacter, { characterId });
  return { lookup, refresh: useWowSheetRefresh(characterId, lookup.value ?? null) };
}
