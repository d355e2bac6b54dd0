import { useQuery } from '@tanstack/react-query';
import { useEffect, useMemo, useRef, useState } from 'react';
import type { CombatHistoryReply, ListedCombat } from '@/shared/fights/aion2-combat-summary';
import { localFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';
import type { RateBasis } from '@/shared/fights/aion2-rate-basis';
import type { CombatBridge } from './combat-bridge';

export const HISTORY_KEY = ['aion2', 'combat-history'] as const;

const POLL_MS = 5000;
/** The page gets its turn before it takes the next few fights. */
const NEXT_FIGHTS_MS = 20;

type FullReply = Extract<CombatHistoryReply, { combats: object }>;

interface CombatHistory extends Omit<FullReply, 'order'> {
  /** Older fights are still to come. */
  partial: boolean;
}

const keysOf = (combats: readonly ListedCombat[]) => combats.map(({ sourceKey }) => sourceKey);

/** A saved fight never changes, so one that is known already stays the same object. */
function withKnownCombats(
  { order, ...next }: FullReply,
  held: CombatHistory | undefined,
): CombatHistory {
  const combats = [...next.combats, ...(held?.combats ?? [])];
  const known = new Map(combats.map((combat) => [combat.sourceKey, combat]));
  const keys = order ?? keysOf(next.combats);
  const listed = keys.flatMap((key) => known.get(key) ?? []);
  const partial = next.combats.length > 0 && listed.length < keys.length;
  return { ...next, combats: listed, partial };
}

/** The fights that are saved on this PC, and what is known of each. */
export function useCombatHistory(
  { getAion2CombatHistory }: Pick<CombatBridge, 'getAion2CombatHistory'>,
  running: MeterFight | null,
) {
  const { data, isError, errorUpdateCount, refetch } = useQuery({
    queryKey: HISTORY_KEY,
    async queryFn({ client }): Promise<CombatHistory> {
      const held = client.getQueryData<CombatHistory>(HISTORY_KEY);
      const known = held?.partial ? undefined : held?.revision;
      const answer = await getAion2CombatHistory(known, keysOf(held?.combats ?? []));
      if (!answer.unchanged) return withKnownCombats(answer, held);
      if (!held) throw new Error('Your fight history is unavailable.');
      return { ...held, error: answer.error };
    },
    // After a failure, the rest waits for the next poll.
    refetchInterval: ({ state: { data, status } }) =>
      data?.partial && status === 'success' ? NEXT_FIGHTS_MS : POLL_MS,
    retry: false,
    // Comparing a hundred fights in depth would take longer than reading them.
    structuralSharing: false,
  });
  const [settled, setSettled] = useState<readonly (number | null)[]>([]);
  const runningSince = running?.startedAt;
  const followed = useRef(runningSince);
  useEffect(() => {
    const ended = followed.current;
    followed.current = runningSince;
    if (ended === undefined || ended === runningSince) return;
    // The fight is over and saved. The player looks for it now, not at the next poll.
    void refetch().then(() => setSettled((before) => [...before, ended]));
  }, [runningSince, refetch]);
  // A first answer that failed stays so while it is asked for again.
  const failed = isError || (!data && errorUpdateCount > 0);
  return {
    history: data,
    failed,
    /** When the fights began that have ended and would be known by now, had they been saved. */
    settled,
    reread: () => refetch(),
  };
}

interface BuiltFight {
  basis: RateBasis;
  favorite: boolean;
  fight: MeterFight;
}

const built = new WeakMap<ListedCombat, BuiltFight>();

function savedFight(combat: ListedCombat, basis: RateBasis, favorite: boolean): MeterFight {
  const known = built.get(combat);
  if (known?.basis === basis && known.favorite === favorite) return known.fight;
  const fight = { ...localFight(combat, basis), favorite };
  built.set(combat, { basis, favorite, fight });
  return fight;
}

const NONE: never[] = [];

export function useSavedFights(history: CombatHistory | undefined, basis: RateBasis) {
  const { combats = NONE, favorites = NONE } = history ?? {};
  return useMemo(() => {
    const marked = new Set<string>(favorites);
    return combats.map((combat) => savedFight(combat, basis, marked.has(combat.sourceKey)));
  }, [combats, favorites, basis]);
}
