import { useCallback, useEffect, useRef, useState } from 'react';
import {
  type FarmingSession,
  farmingAutoHideChoice,
  farmingIdleSince,
} from '@/shared/readings/farming';
import { storedText, storeText } from '../ui/hooks/stored-value';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import {
  type AutoHideChoice,
  type AutoHideInput,
  type AutoHideTiming,
  type AutoHideView,
  autoHideHover,
  autoHideReveal,
  fadeAt,
  hideAt,
  hoverShows,
  initialAutoHide,
  nextAutoHide,
  opacityWhenFaded,
} from './auto-hide';
import type { FarmingPreferences } from './use-farming-preferences';

/** Attached to what counts as the view for the pointer. */
type HoverGroup = (element: HTMLElement | null) => (() => void) | undefined;

/** Calls back with whether the pointer is over the element, now and whenever that changes. */
export function followGroupHover(element: HTMLElement, follow: (hovered: boolean) => void) {
  const tell = () => follow(element.dataset.hovered === 'true');
  const marks = new MutationObserver(tell);
  marks.observe(element, { attributeFilter: ['data-hovered'] });
  tell();
  return () => {
    marks.disconnect();
    follow(false);
  };
}

/** Whether a moment has come. */
export function useReached(at: number | null): boolean {
  const [last, setLast] = useState<number | null>(null);
  const reached = at !== null && (at === last || at <= Date.now());
  // React drops the effects of a drawing in which no state has changed, only the clock.
  if (reached && at !== last) setLast(at);
  useEffect(() => {
    if (at === null) return;
    // The clock may be set back meanwhile: what is left is measured, not read off again.
    const timer = setTimeout(setLast, at - Date.now(), at);
    return () => clearTimeout(timer);
  }, [at]);
  return reached;
}

export function useAutoHideView(state: AutoHideTiming, choice: AutoHideChoice): AutoHideView {
  const fading = useReached(fadeAt(state, choice));
  const hidden = useReached(hideAt(state, choice));
  return { fading, hidden, fadedOpacity: opacityWhenFaded(choice) };
}

const COMBAT_ENDED_KEY = 'bv-overlay:damage-meter-combat-ended';

function rememberedEnd() {
  const at = Number(storedText(COMBAT_ENDED_KEY));
  return Number.isSafeInteger(at) && at > 0 ? at : null;
}

function rememberEnd(at: number | null) {
  storeText(COMBAT_ENDED_KEY, at === null ? null : `${at}`);
}

/** Takes the meter off the screen after a fight. */
export function useMeterAutoHide(
  input: AutoHideInput,
  {
    restoring = true,
  }: {
    /** Only one view of a meter may bring it back when the player switches it off. */
    restoring?: boolean;
  } = {},
) {
  const [held, setState] = useState(() =>
    initialAutoHide(input, input.hosted ? rememberedEnd() : null, Date.now()),
  );
  const state = nextAutoHide(held, input, Date.now());
  if (state !== held) setState(state);
  const { restores } = state;

  const asked = useRef(restores);
  useEffect(() => {
    if (restores <= asked.current) return;
    asked.current = restores;
    if (restoring) window.bvOverlay.showAion2Meter().catch(() => {});
  }, [restores, restoring]);

  const { hosted } = input;
  const ended = state.since ?? state.inherited;
  useEffect(() => {
    if (hosted) rememberEnd(ended);
  }, [hosted, ended]);

  const hoverGroup: HoverGroup = useCallback((element) => {
    if (!element) return undefined;
    return followGroupHover(element, (hovered) =>
      setState((current) => autoHideHover(current, hovered, Date.now())),
    );
  }, []);
  const reveal = useCallback(() => setState(autoHideReveal), []);
  return {
    ...useAutoHideView(state, input),
    reveal,
    hoverGroup: hoverShows(input) ? hoverGroup : undefined,
  };
}

const AWAY: { hovered: boolean; lastAt: number | null } = { hovered: false, lastAt: null };

/** Takes the farming window off the screen when nothing has been looted for a while. */
export function useFarmingAutoHide(
  session: FarmingSession | null,
  preferences: FarmingPreferences,
): AutoHideView & { hoverGroup: HoverGroup } {
  const [shownAt, setShownAt] = useState(Date.now);
  const [player, setPlayer] = useState(AWAY);
  useMountEffect(() => window.bvOverlay.onFarmingReveal(() => setShownAt(Date.now())));

  const hoverGroup: HoverGroup = useCallback((element) => {
    if (!element) return undefined;
    const stopHover = followGroupHover(element, (hovered) =>
      setPlayer((current) => {
        if (hovered === current.hovered) return current;
        return { hovered, lastAt: hovered ? current.lastAt : Date.now() };
      }),
    );
    const onKeyDown = () => setPlayer((current) => ({ ...current, lastAt: Date.now() }));
    element.addEventListener('keydown', onKeyDown);
    return () => {
      element.removeEventListener('keydown', onKeyDown);
      stopHover();
    };
  }, []);

  const since = farmingIdleSince(session, shownAt, player);
  const state = { active: since === null, since, hovered: player.hovered };
  return { ...useAutoHideView(state, farmingAutoHideChoice(preferences)), hoverGroup };
}
