import type { CSSProperties } from 'react';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { cn } from '../ui/cn';
import type { AfterCombat } from './use-meter-preferences';

/** How a view goes off the screen when nothing happens any more. */
export interface AutoHideChoice {
  /** This window shows the view. */
  hosted: boolean;
  /** With 0, the view stays. */
  delaySeconds: number;
  /** In percent; null for a view that hides rather than fades. */
  fadedOpacity: number | null;
  hoverToShow: boolean;
}

/** What makes the meter come and go. */
export interface AutoHideInput extends AutoHideChoice {
  /** There is a fight, or there may be one at any moment. */
  active: boolean;
  enabled: boolean;
  shown: boolean;
  /** Tells one party from another. */
  roster: string | null;
}

/** What a view's time on screen goes by. Times are epoch milliseconds. */
export interface AutoHideTiming {
  active: boolean;
  /** Null while no time runs out. */
  since: number | null;
  hovered: boolean;
}

export interface AutoHideState
  extends AutoHideTiming,
    Pick<AutoHideInput, 'hosted' | 'enabled' | 'shown' | 'delaySeconds' | 'roster'> {
  /** How often the player has asked for the meter by switching off a hidden one. */
  restores: number;
  /** When the fight ended that a former window of the meter has seen. */
  inherited: number | null;
}

export interface AutoHideView {
  fading: boolean;
  /** Nothing of it is to be drawn. */
  hidden: boolean;
  /** In percent; null for a view that doesn't stay in its place. */
  fadedOpacity: number | null;
}

/** The length of the fade, after which a hidden view is taken away. */
export const FADE_MS = 200;
/** A window that is opened again this long after its meter went hides it still. */
const REBUILD_GRACE_MS = 30_000;

/** Whether the player can bring a hidden view back by pointing at its place. */
export function showsHoverChoice(choice: { afterCombat: AfterCombat; autoHideSeconds: number }) {
  return choice.afterCombat === 'hide' && choice.autoHideSeconds > 0;
}

export function hoverShows({ hoverToShow, fadedOpacity }: AutoHideChoice) {
  return hoverToShow && fadedOpacity === null;
}

/** In percent; null for a view that doesn't stay in its place. */
export function opacityWhenFaded(choice: AutoHideChoice) {
  return choice.fadedOpacity ?? (hoverShows(choice) ? 0 : null);
}

export function partyRoster(party: Pick<PartyEncounter, 'source' | 'members'> | null) {
  if (party?.source !== 'capture') return null;
  const names = party.members.map(({ name, key }) => name ?? key);
  return names.sort().join('\n') || null;
}

/** When the view begins to fade. */
export function fadeAt(state: AutoHideTiming, choice: AutoHideChoice): number | null {
  const { hosted, delaySeconds } = choice;
  const held = !hosted || (hoverShows(choice) && state.hovered);
  if (held || state.active || state.since === null || delaySeconds <= 0) return null;
  return state.since + delaySeconds * 1000;
}

/** When nothing of the view is to be drawn any more. */
export function hideAt(state: AutoHideTiming, choice: AutoHideChoice): number | null {
  const at = fadeAt(state, choice);
  return at === null || opacityWhenFaded(choice) !== null ? null : at + FADE_MS;
}

export function autoHideView(
  state: AutoHideTiming,
  choice: AutoHideChoice,
  now: number,
): AutoHideView {
  const reached = (at: number | null) => at !== null && at <= now;
  return {
    fading: reached(fadeAt(state, choice)),
    hidden: reached(hideAt(state, choice)),
    fadedOpacity: opacityWhenFaded(choice),
  };
}

function nextSince(state: AutoHideState, input: AutoHideInput, now: number) {
  // A window without the meter doesn't hear of fights, so it can't tell when one has ended.
  if (input.active || !input.hosted || !state.hosted) return null;
  if (state.active) return now;
  if (state.since === null) return null;
  const newParty = input.shown && input.roster !== null && input.roster !== state.roster;
  return newParty || input.delaySeconds !== state.delaySeconds ? now : state.since;
}

/** The same state, unless something that it follows has changed. */
export function nextAutoHide(state: AutoHideState, input: AutoHideInput, now: number) {
  const { hosted, active, enabled, shown, delaySeconds, roster } = input;
  if (
    hosted === state.hosted &&
    active === state.active &&
    enabled === state.enabled &&
    shown === state.shown &&
    delaySeconds === state.delaySeconds &&
    roster === state.roster
  ) {
    return state;
  }
  const before = { ...input, delaySeconds: state.delaySeconds };
  const away =
    input.fadedOpacity === null && state.shown && autoHideView(state, before, now).fading;
  const wanted = hosted && away && state.enabled && !enabled;

  const inherited = active ? null : state.inherited;
  const appeared = shown && !state.shown;
  let since = nextSince(state, input, now);
  if (appeared) {
    const goesOn = inherited !== null && now - inherited < delaySeconds * 1000 + REBUILD_GRACE_MS;
    since = goesOn ? inherited : null;
  }
  return {
    hosted,
    active,
    enabled,
    shown,
    delaySeconds,
    roster,
    since,
    restores: state.restores + Number(wanted),
    inherited: appeared ? null : inherited,
    hovered: state.hovered,
  };
}

export function initialAutoHide(
  input: AutoHideInput,
  /** When the last fight ended, as far as a former window has seen it. */
  remembered: number | null,
  now: number,
): AutoHideState {
  const { active, enabled, delaySeconds, roster, hosted } = input;
  const unseen = {
    hosted,
    active,
    enabled,
    shown: false,
    delaySeconds,
    roster,
    since: null,
    restores: 0,
    inherited: hosted ? remembered : null,
    hovered: false,
  };
  return nextAutoHide(unseen, input, now);
}

export function autoHideHover(state: AutoHideState, hovered: boolean, now: number) {
  if (hovered === state.hovered) return state;
  return { ...state, hovered, since: hovered || state.since === null ? state.since : now };
}

export function autoHideReveal(state: AutoHideState) {
  return state.since === null ? state : { ...state, since: null };
}

const FADE = 'transition-opacity duration-200 motion-reduce:transition-none';
/** The overlay itself keeps track of the pointer, which may leave a window without a word. */
const SEEN_AGAIN =
  '[&:is([data-hovered=true],:has([data-hovered=true],:focus-visible))]:opacity-100!';

/** The look of a view's outermost element. */
export function autoHideFade({
  fading,
  fadedOpacity,
}: Pick<AutoHideView, 'fading' | 'fadedOpacity'>): { className: string; style: CSSProperties } {
  if (!fading) return { className: FADE, style: {} };
  if (fadedOpacity === null) {
    return { className: cn(FADE, 'pointer-events-none opacity-0'), style: {} };
  }
  return { className: cn(FADE, SEEN_AGAIN), style: { opacity: fadedOpacity / 100 } };
}
