import {
  boolean,
  flag,
  forgiving,
  json,
  made,
  maybe,
  number,
  oneOf,
  optional,
  or,
  type Read,
} from '../readers';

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

const within = (value: number, { min, max }: { min: number; max: number }) =>
  Math.min(Math.max(value, min), max);

const { step } = OVERLAY_SIZE;
const size = made(number, (percent) => within(Math.round(percent / step) * step, OVERLAY_SIZE));

export const overlaySize = maybe(size);

/** What any version of the app has stored. */
const stored = forgiving({
  /** Once there was one size for everything, by name. */
  textSize: or(oneOf('small', 'default', 'large', 'larger'), 'default'),
  sizes: forgiving({
    meter: optional(size),
    toolbar: optional(size),
    alerts: optional(size),
    windows: optional(size),
  }),
  accent: or(oneOf(...OVERLAY_ACCENTS), 'indigo'),
  boldText: flag,
  brighterText: maybe(boolean),
  strongContrast: flag,
  solidBackgrounds: maybe(boolean),
  panelBackground: or(number, PANEL_BACKGROUND.default),
  reduceMotion: flag,
});

const TEXT_SIZE_PERCENT = { small: 90, default: 100, large: 115, larger: 130 };

/** Solid backgrounds were a switch of their own, and before that a part of strong contrast. */
const asksForSolid = ({ solidBackgrounds, strongContrast }: Read<typeof stored>) =>
  solidBackgrounds ?? strongContrast;

export const holdsSolidBackgrounds = json(made(stored, asksForSolid));

export const savedOverlayAppearance = json(
  made(
    stored,
    (look): OverlayAppearance => ({
      sizes: { ...uniformSizes(TEXT_SIZE_PERCENT[look.textSize]), ...look.sizes },
      accent: look.accent,
      boldText: look.boldText,
      brighterText: look.brighterText ?? look.strongContrast,
      panelBackground: asksForSolid(look)
        ? PANEL_BACKGROUND.max
        : within(look.panelBackground, PANEL_BACKGROUND),
      reduceMotion: look.reduceMotion,
    }),
  ),
);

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
