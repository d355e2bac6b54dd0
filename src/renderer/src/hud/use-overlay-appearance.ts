import { useLayoutEffect, useSyncExternalStore } from 'react';
import {
  ACCENT_COLORS,
  DEFAULT_OVERLAY_APPEARANCE,
  OVERLAY_APPEARANCE_KEY,
  type OverlayAccent,
  type OverlaySurface,
  savedOverlayAppearance,
} from '@/shared/overlay/overlay-appearance';
import { hudSurface } from '@/shared/overlay/overlay-theme';
import { storedRecord } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/**
 * The small icon buttons on the frame of everything that is drawn over the game. Their shadow is all
 * that shows them over snow, and their frames clip whatever reaches further than they do.
 */
export const CHROME_BUTTON =
  'inline-flex h-6 w-5 shrink-0 items-center justify-center rounded-sm [&_svg]:drop-shadow-[0_0_1px_rgb(0_0_0/0.9),0_0_1px_rgb(0_0_0/0.8),0_1px_2px_rgb(0_0_0/0.6)] transition-colors hover:text-foreground focus-visible:-outline-offset-2 disabled:opacity-50';

const store = storedRecord(OVERLAY_APPEARANCE_KEY, savedOverlayAppearance);

export function useOverlayAppearance() {
  return { appearance: useStore(store), change: store.change };
}

/** How much larger than designed a surface is drawn. */
export function useOverlayScale(surface: OverlaySurface) {
  return useOverlayAppearance().appearance.sizes[surface] / 100;
}

/** Has the page's popups drawn as large as the window that they belong to. */
export function usePopupScale(scale: number) {
  useLayoutEffect(() => {
    document.documentElement.style.setProperty('--bv-popup-scale', String(scale));
  }, [scale]);
}

let systemMotion: MediaQueryList | undefined;

function reducedBySystem() {
  systemMotion ??= matchMedia('(prefers-reduced-motion: reduce)');
  return systemMotion;
}

function followSystemMotion(listener: () => void) {
  const query = reducedBySystem();
  query.addEventListener('change', listener);
  return () => query.removeEventListener('change', listener);
}

export function useMotionReduced() {
  const bySystem = useSyncExternalStore(followSystemMotion, () => reducedBySystem().matches);
  return useOverlayAppearance().appearance.reduceMotion || bySystem;
}

/** The same for code outside of components, at this moment. */
export function motionReduced() {
  if (typeof document === 'undefined') return false;
  return document.documentElement.hasAttribute('data-reduce-motion') || reducedBySystem().matches;
}

/** Everything else in the accent's colours follows from these. */
export function paintAccent(root: HTMLElement, accent: OverlayAccent) {
  const color = ACCENT_COLORS[accent];
  const mixed = (percent: number, other: string) =>
    `color-mix(in oklab, ${color} ${percent}%, ${other})`;
  const colors = {
    '--color-primary': color,
    '--color-primary-hover': mixed(80, 'black'),
    '--color-ring': color,
    '--color-accent': mixed(24, '#0b0c10'),
    '--color-accent-foreground': mixed(52, 'white'),
  };
  for (const [name, value] of Object.entries(colors)) {
    // The stylesheet itself is painted in the default accent.
    if (accent === DEFAULT_OVERLAY_APPEARANCE.accent) root.style.removeProperty(name);
    else root.style.setProperty(name, value);
  }
}

/** Keeps the whole page in the player's chosen look until it is stopped. */
export function followOverlayAppearance() {
  const root = document.documentElement;
  function apply() {
    const { boldText, brighterText, reduceMotion, panelBackground, accent } = store.current();
    root.toggleAttribute('data-bold-text', boldText);
    root.toggleAttribute('data-brighter-text', brighterText);
    root.toggleAttribute('data-reduce-motion', reduceMotion);
    root.style.setProperty('--bv-overlay-panel', hudSurface(panelBackground));
    paintAccent(root, accent);
  }
  apply();
  return store.subscribe(apply);
}
