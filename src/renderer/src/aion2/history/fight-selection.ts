import { useState } from 'react';
import {
  type FightFocus,
  type FightSelection,
  focusedFight,
  type MeterFight,
  namedFight,
  selectedFight,
} from '@/shared/fights/aion2-fight-entries';
import { DEFAULT_FIGHT_FILTERS, type FightFilters } from './fight-filters';
import { type FightRun, type HistoryEntry, runOf } from './runs/dungeon-runs';

/** State that begins anew with every request to open the fights. */
export function useRequestState<State>(sequence: number, first: State) {
  const [held, setHeld] = useState({ sequence, state: first });
  const state = held.sequence === sequence ? held.state : first;
  function set(next: State | ((state: State) => State)) {
    setHeld((before) => {
      const current = before.sequence === sequence ? before.state : first;
      return { sequence, state: next instanceof Function ? next(current) : next };
    });
  }
  return [state, set] as const;
}

interface ListSelection extends FightSelection {
  /** The list didn't show the fight when it was chosen elsewhere, and need not show it now. */
  unlisted: boolean;
}

function selectionOf(fight: MeterFight, fights: readonly MeterFight[]): ListSelection {
  const { sourceKey, scope, startedAt } = fight;
  return { sourceKey, scope, startedAt, unlisted: !namedFight(fights, fight) };
}

/**
 * The fight that is open. Without one that was asked for it is the list's first, and stays so when
 * others come before it.
 */
export function useFightSelection(
  fights: readonly MeterFight[],
  /** Also those that the list doesn't show. */
  all: readonly MeterFight[],
  focus: FightFocus | null | undefined,
  sequence: number,
) {
  const [selection, select] = useRequestState<ListSelection | null>(sequence, null);
  const [standIn, setStandIn] = useRequestState<FightSelection | null>(sequence, null);
  const [first] = fights;
  const opened = focus ? (focusedFight(fights, focus) ?? focusedFight(all, focus)) : first;
  if (!selection && opened) select(selectionOf(opened, fights));

  const running = selection?.sourceKey === 'live';
  const unlisted = selection?.unlisted ? namedFight(all, selection) : null;
  const listed = selection && selectedFight(fights, selection);
  // The first fight of a list that hides the selected one stays open as well.
  const hidden = listed && listed === first && !namedFight(fights, selection);
  const stays = hidden && standIn && namedFight(fights, standIn);
  if (hidden && !stays) setStandIn(listed);
  if (!hidden && standIn) setStandIn(null);
  // Filters always let the running fight through, but maybe not its saved copy.
  const copy = running && !listed ? focusedFight(all, selection) : null;
  const selected = unlisted ?? (stays || listed) ?? copy;
  // The running fight goes on under another name, by which it is found from now on.
  if (running && selected && !(selected.live && selected.scope === selection.scope)) {
    select(selectionOf(selected, fights));
  }

  /** With a fight to leave, it does nothing when another one is open by now. */
  function choose(fight: MeterFight | null, leaving?: MeterFight) {
    select((current) => {
      const left = leaving && current && current.sourceKey !== leaving.sourceKey;
      return left ? current : fight && selectionOf(fight, fights);
    });
  }

  return {
    selected,
    /** The open fight was running until now, and no saved copy of it is known. */
    ended: running && !selected,
    /** The fight that was asked for isn't known. */
    unknown: !selection && Boolean(focus),
    choose,
  };
}

export function useFightFilters(sequence: number) {
  const [filters, set] = useRequestState<FightFilters>(sequence, DEFAULT_FIGHT_FILTERS);
  return {
    filters,
    change: (fields: Partial<FightFilters>) => set((current) => ({ ...current, ...fields })),
  };
}

/**
 * The run that is open. Without a choice it is the newest, if the list begins with one, and stays
 * so: another run that comes before it doesn't take the place of what is being read.
 */
export function useRunSelection(
  entries: readonly HistoryEntry[],
  focus: FightFocus | null | undefined,
  sequence: number,
) {
  /** By one of its fights, as the list's runs may be formed anew. */
  const [choice, set] = useRequestState<{ fight: string | null } | null>(sequence, null);
  const closeRun = () => set({ fight: null });
  // The history drops its oldest fights, so a run is known by its latest one.
  const openRun = ({ pulls }: FightRun) => set({ fight: pulls.at(-1)!.fight.sourceKey });

  const [first] = entries;
  if (!choice && !focus && first) {
    if (first.kind === 'run') openRun(first.run);
    else closeRun();
  }
  return { selectedRun: choice && runOf(entries, choice.fight), openRun, closeRun };
}
