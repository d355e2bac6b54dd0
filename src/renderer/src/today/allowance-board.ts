import { makeFunctionReference } from 'convex/server';
import {
  type AllowanceBoard,
  aion2AllowanceBoard,
  type BoardCharacter,
} from '@/lib/aion2-allowances/board';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';

/** What the backend keeps of the account's characters. */
export interface AllowanceBoardSource {
  characters: BoardCharacter[];
  /** The keys of the allowances that the player doesn't want to see. */
  hidden: string[];
}

export const allowanceBoardApi = {
  mine: makeFunctionReference<'query', Record<string, never>, AllowanceBoardSource>(
    'aion2Allowances/board:mine',
  ),
  setHidden: makeFunctionReference<'mutation', { key: string; hidden: boolean }>(
    'aion2Allowances/board:setHidden',
  ),
};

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
