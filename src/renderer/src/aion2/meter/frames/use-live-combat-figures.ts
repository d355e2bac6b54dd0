import { useState } from 'react';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { never } from '../../../ui/hooks/use-store';
import { useTickedValue } from '../../../ui/hooks/use-ticked-value';
import { createCombatClock, type LiveSegment } from './combat-clock';
import { meterTicker } from './meter-ticker';

/** A time of combat, in milliseconds, that goes on between the statuses. */
export interface LiveCombatTime {
  running: boolean;
  /** The time at a moment, given in epoch milliseconds. */
  at: (now: number) => number;
}

export function useCombatTime(time: LiveCombatTime | null | undefined, fallbackMs: number) {
  const now = useTickedValue(time?.running ? meterTicker.subscribe : never, meterTicker.now);
  return time ? time.at(now) : fallbackMs;
}

/** The figures of the current fight, or of all fights since the totals started over. */
export function rangeFigures({ encounter, party, totals }: MeterStatus, total: boolean) {
  if (!total) return { figures: encounter, party };
  return { figures: totals.own ?? encounter, party: totals.party ?? party };
}

function partySegment({ party, encounter }: MeterStatus): LiveSegment | null {
  if (party?.source !== 'capture') return null;
  const firstHitAt = Number.isFinite(party.firstHitAt) ? party.firstHitAt : null;
  return { ...party, firstHitAt, timedParseMs: encounter?.timedParseMs };
}

/** The figures of a range with clocks that run while the view is on screen. */
export function useLiveCombatFigures(status: MeterStatus, total: boolean, shown = true) {
  const [ownClock] = useState(createCombatClock);
  const [partyClock] = useState(createCombatClock);
  const { figures, party } = rangeFigures(status, total);
  const ownSegment = status.encounter;
  const segment = partySegment(status);
  const { revision } = status.totals;

  const ownRuns = figures?.state === 'active' && ownSegment?.state === 'active';
  const captured = party?.source === 'capture';
  const partyRuns = captured && party.state === 'active' && segment?.state === 'active';
  const running = shown && (ownRuns || partyRuns);

  const ownTime: LiveCombatTime = {
    running,
    at: (now) => (figures ? ownClock(ownSegment, figures.elapsedMs, total, now, revision) : 0),
  };
  const partyTime: LiveCombatTime = {
    running,
    at(now) {
      if (!party) return 0;
      return captured
        ? partyClock(segment, party.elapsedMs, total, now, revision)
        : party.elapsedMs;
    },
  };
  const now = running ? Date.now() : meterTicker.now();
  return {
    figures,
    party,
    ownCombatMs: ownTime.at(now),
    partyCombatMs: partyTime.at(now),
    ownTime,
    partyTime,
  };
}
