import { cooldownGroups, type OwnTimers } from '@/shared/readings/aion2-own-timers';
import { externalValue } from '../../ui/hooks/external-value';
import { followState } from '../../ui/hooks/follow-state';
import { useStorePart } from '../../ui/hooks/use-store';
import { whileHeard } from '../../ui/hooks/while-heard';

const MAX_SEEN = 200;

/** What this page has seen so far, the newest first. */
export interface SeenOwnTimers {
  effects: readonly number[];
  cooldowns: readonly { groupCode: number; skillCode: number }[];
}

export interface OwnTimersReading {
  /** Null while the game isn't captured. */
  timers: OwnTimers | null;
  seen: SeenOwnTimers;
}

export const NOTHING_SEEN: SeenOwnTimers = { effects: [], cooldowns: [] };

/** The same record when the reading brings nothing new. */
export function seenWith(seen: SeenOwnTimers, timers: OwnTimers): SeenOwnTimers {
  const knownEffects = new Set(seen.effects);
  const effects = new Set(
    timers.effects.map(({ code }) => code).filter((code) => !knownEffects.has(code)),
  );
  const knownGroups = new Set(seen.cooldowns.map(({ groupCode }) => groupCode));
  const cooldowns = cooldownGroups(timers.cooldowns)
    .filter(({ groupCode }) => !knownGroups.has(groupCode))
    .map(({ groupCode, skillCode }) => ({ groupCode, skillCode }));
  if (effects.size === 0 && cooldowns.length === 0) return seen;
  return {
    effects: [...[...effects].reverse(), ...seen.effects].slice(0, MAX_SEEN),
    cooldowns: [...cooldowns.reverse(), ...seen.cooldowns].slice(0, MAX_SEEN),
  };
}

function createFeed() {
  const { current, set, subscribe } = externalValue<OwnTimersReading>({
    timers: null,
    seen: NOTHING_SEEN,
  });

  function receive(timers: OwnTimers | null) {
    const { seen } = current();
    set({ timers, seen: timers ? seenWith(seen, timers) : seen });
  }

  function follow() {
    const { ownTimers, onOwnTimers } = window.bvOverlay;
    return followState(ownTimers, onOwnTimers, receive);
  }

  return { current, subscribe: whileHeard(subscribe, follow) };
}

const feed = createFeed();

/** The page's one feed; what it has seen lasts as long as the page. */
export const ownTimersFeed = () => feed;

/** What a view needs of the reading; only when that changes is it drawn again. */
export function useOwnTimersPart<Part>(read: (reading: OwnTimersReading) => Part): Part {
  return useStorePart(ownTimersFeed(), read);
}

/** The player's effects and cooldowns as the game reports them. */
export function useOwnTimers(): OwnTimersReading {
  return useOwnTimersPart((reading) => reading);
}
