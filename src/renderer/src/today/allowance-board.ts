import { useMemo } from 'react';
import { type AllowanceBoard, aion2AllowanceBoard } from '@/lib/aion2-allowances/board';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import { type AllowanceBoardSource, allowances } from '../backend/functions/allowances';
import { useAnswer } from '../backend/use-answer';
import { useRunning } from '../backend/use-order';
import { useTimerRegion } from '../timers/event-timer-choices';
import { useNowMinute } from '../ui/hooks/use-now';

const FALLBACK_REGION = 'eu';

export function serverRegion(serverId: number): Aion2ScheduleRegion {
  return aion2ArmoryServer(serverId)?.region ?? FALLBACK_REGION;
}

export function serverName(serverId: number): string {
  return aion2ArmoryServer(serverId)?.name ?? `Server ${serverId}`;
}

export function allowanceBoard(source: AllowanceBoardSource, now: number): AllowanceBoard {
  const { characters, hidden } = source;
  return aion2AllowanceBoard({ characters, now, region: serverRegion, hidden: new Set(hidden) });
}

/** Where the board's characters play, or else the region that the player chose for the timers. */
export function boardRegion(
  board: Pick<AllowanceBoard, 'characters'> | null | undefined,
  chosenRegion: Aion2ScheduleRegion,
): Aion2ScheduleRegion {
  const first = board?.characters[0];
  return first ? serverRegion(first.character.profile.serverId) : chosenRegion;
}

type Choice = { key: string; hidden: boolean };

/** What the player has just chosen to see counts at once; a choice that fails takes itself back. */
function withChoices(source: AllowanceBoardSource, choices: readonly Choice[]) {
  const hidden = new Set(source.hidden);
  for (const { key, hidden: hides } of choices) {
    if (hides) hidden.add(key);
    else hidden.delete(key);
  }
  return { ...source, hidden: [...hidden] };
}

/** The board of the account's characters as it is this minute, unless it isn't wanted. */
export function useAllowanceBoard(wanted = true) {
  const answer = useAnswer(allowances.mine, wanted ? {} : null);
  const choices = useRunning(allowances.setHidden);
  const now = useNowMinute();
  const chosenRegion = useTimerRegion();
  const { value } = answer;
  const source = useMemo(() => value && withChoices(value, choices), [value, choices]);
  const board = useMemo(() => source && allowanceBoard(source, now), [source, now]);
  return {
    board,
    /** There is no board, and none to come. */
    failed: !answer.known && answer.failed,
    hidden: source?.hidden ?? [],
    region: boardRegion(board, chosenRegion),
    now,
  };
}
