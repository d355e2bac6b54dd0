import { isFiniteNumber, isRecord } from '../value-rules';

/** How large a surface is drawn, in percent of its designed size. */
export const OVERLAY_SIZE = { min: 80, max: 200, step: 5, default: 100 } as const;
/** How opaque panels are, in percent. */
export const PANEL_BACKGROUND = { min: 50, max: 100, default: 70 } as const;

export const OVERLAY_SURFACES = ['meter', 'toolbar', 'alerts', 'windows'] as const;
export type OverlaySurface = (typeof OVERLAY_SURFACES)[number];

export const ACCENT_COLORS = {
  indigo: '#5865f2',
  sky: '#0284c7',
  teal: '#0d9488',
  green: '#16a34a',
  amber: '#d97706',
  rose: '#e11d48',
  violet: '#7c3aed',
} as const;

export type OverlayAccent = keyof typeof ACCENT_COLORS;
export const OVERLAY_ACCENTS = Object.keys(ACCENT_COLORS) as OverlayAccent[];

/** Where the pages keep the player's choice. */
export const OVERLAY_APPEARANCE_KEY = 'bv-overlay:accessibility';

export interface OverlayAppearance {
  sizes: Record<OverlaySurface, number>;
  accent: OverlayAccent;
  boldText: boolean;
  brighterText: boolean;
  panelBackground: number;
  reduceMotion: boolean;
}

export function uniformSizes(percent: number): OverlayAppearance['sizes'] {
  return { meter: percent, toolbar: percent, alerts: percent, windows: percent };
}

export const DEFAULT_OVERLAY_APPEARANCE: Readonly<OverlayAppearance> = {
  sizes: uniformSizes(OVERLAY_SIZE.default),
  accent: 'indigo',
  boldText: false,
  brighterText: false,
  panelBackground: PANEL_BACKGROUND.default,
  reduceMotion: false,
};

/** Once there was one size for everything, by name. */
const TEXT_SIZE_PERCENT = new Map<unknown, number>([
  ['small', 90],
  ['default', 100],
  ['large', 115],
  ['larger', 130],
]);

const within = (value: number, { min, max }: { min: number; max: number }) =>
  Math.min(Math.max(value, min), max);

export function overlaySize(value: unknown): number | null {
  if (!isFiniteNumber(value)) return null;
  const { step } = OVERLAY_SIZE;
  return within(Math.round(value / step) * step, OVERLAY_SIZE);
}

function storedRecord(serialized: string | null): Record<string, unknown> | null {
  try {
    const stored: unknown = JSON.parse(serialized ?? 'null');
    return isRecord(stored) ? stored : null;
  } catch {
    return null;
  }
}

/** Solid backgrounds were a switch of their own, and before that a part of strong contrast. */
function asksForSolid({ solidBackgrounds, strongContrast }: Record<string, unknown>) {
  return typeof solidBackgrounds === 'boolean' ? solidBackgrounds : strongContrast === true;
}

export function holdsSolidBackgrounds(serialized: string | null): boolean {
  const stored = storedRecord(serialized);
  return stored !== null && asksForSolid(stored);
}

/** Reads what any version of the app has stored; what can't be used is the default. */
export function savedOverlayAppearance(serialized: string | null): OverlayAppearance {
  const stored = storedRecord(serialized);
  if (!stored) return { ...DEFAULT_OVERLAY_APPEARANCE };
  const sizes = uniformSizes(TEXT_SIZE_PERCENT.get(stored.textSize) ?? OVERLAY_SIZE.default);
  const storedSizes = isRecord(stored.sizes) ? stored.sizes : {};
  for (const surface of OVERLAY_SURFACES)
    sizes[surface] = overlaySize(storedSizes[surface]) ?? sizes[surface];

  const flag = (...values: unknown[]) =>
    values.find((value): value is boolean => typeof value === 'boolean') ?? false;
  const background =
    typeof stored.panelBackground === 'number' ? stored.panelBackground : PANEL_BACKGROUND.default;
  return {
    sizes,
    accent: OVERLAY_ACCENTS.find((accent) => accent === stored.accent) ?? 'indigo',
    boldText: flag(stored.boldText),
    brighterText: flag(stored.brighterText, stored.strongContrast),
    panelBackground: asksForSolid(stored)
      ? PANEL_BACKGROUND.max
      : within(background, PANEL_BACKGROUND),
    reduceMotion: flag(stored.reduceMotion),
  };
}

export function widgetSurface(widget: string | null): OverlaySurface {
  return widget === 'meter' || widget === 'toolbar' ? widget : 'windows';
}

/** Products like 360 × 1.35 end a hair above the whole number that they are. */
const ROUNDING_SLACK = 0.000001;

interface Size {
  width: number;
  height: number;
}

/** The room that something takes when it is drawn larger or smaller. */
export function scaledSize({ width, height }: Size, scale: number): Size {
  const scaled = (length: number) => Math.ceil(length * scale - ROUNDING_SLACK);
  return { width: scaled(width), height: scaled(height) };
}

/** How much fits on a display when everything is drawn larger or smaller. */
export function unscaledRoom({ width, height }: Size, scale: number): Size {
  const room = (length: number) => Math.max(Math.floor(length / scale + ROUNDING_SLACK), 0);
  return { width: room(width), height: room(height) };
}
