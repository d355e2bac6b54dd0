import type { BarColor, BarLength } from '../../../hud/use-meter-preferences';

/** The least contrast of white text on a bar. */
const TEXT_CONTRAST = 4.5;
const MIX_STEPS = 50;
const EDGE_LIGHTENING = 0.22;

interface BarMember {
  share: number | null;
  bar: number;
}

function clampedPercent(value: number) {
  return Number.isFinite(value) ? Math.min(Math.max(value, 0), 100) : 0;
}

export function barFill({ share, bar }: BarMember, barLength: BarLength) {
  return clampedPercent(barLength === 'share' ? (share ?? 0) : bar);
}

/** Shares can only be compared when everybody has one. */
export function shownBarLength(members: readonly BarMember[], barLength: BarLength): BarLength {
  return barLength === 'share' && members.every(({ share }) => share !== null) ? 'share' : 'top';
}

/** Fills span the whole bar and are pushed out of it by the part that is missing. */
export function fillTransform(percent: number) {
  return `translateX(${(clampedPercent(percent) - 100).toFixed(3)}%)`;
}

type Channels = [red: number, green: number, blue: number];

function channels(hex: string): Channels {
  const value = Number.parseInt(hex.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

function mixed(from: Channels, toward: number, fraction: number): Channels {
  return from.map((channel) => Math.round(channel + (toward - channel) * fraction)) as Channels;
}

function hex(color: Channels) {
  return `#${color.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

function whiteContrast(color: Channels) {
  const [red, green, blue] = color.map((channel) => {
    const value = channel / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  }) as Channels;
  return 1.05 / (0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05);
}

function darkened(color: string) {
  const given = channels(color);
  if (whiteContrast(given) >= TEXT_CONTRAST) return color;
  for (let step = 1; step < MIX_STEPS; step += 1) {
    const shade = mixed(given, 0, step / MIX_STEPS);
    if (whiteContrast(shade) >= TEXT_CONTRAST) return hex(shade);
  }
  return '#000000';
}

const shades = new Map<string, string>();

/** The colour itself, or as much darker as white text on it needs. */
export function readableShade(color: string) {
  const shade = shades.get(color) ?? darkened(color);
  shades.set(color, shade);
  return shade;
}

interface BarLayers {
  color: string;
  /** Of the whole row. */
  tintAlpha: number;
  fillAlpha: number;
  edge: string | null;
}

export function barLayers(barColor: BarColor, color: string, opacity: number): BarLayers {
  const alpha = clampedPercent(opacity) / 100;
  const shade = readableShade(color);
  const outline = barColor === 'outline';
  return {
    color: shade,
    tintAlpha: alpha / 4,
    fillAlpha: outline ? alpha / 2 : alpha,
    edge: outline ? hex(mixed(channels(shade), 255, EDGE_LIGHTENING)) : null,
  };
}
