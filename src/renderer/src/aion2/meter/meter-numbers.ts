import type { NumberStyle } from '../../hud/use-meter-preferences';
import { localeNumber } from '../../ui/locale';

type Figure = number | null | undefined;

const MISSING = '—';

const UNITS = [
  { scale: 1e3, suffix: 'k' },
  { scale: 1e6, suffix: 'm' },
  { scale: 1e9, suffix: 'b' },
] as const;

function known(value: Figure): value is number {
  return value != null && Number.isFinite(value) && value >= 0;
}

/** In the first unit that leaves less than a thousand of it; there is none beyond billions. */
function scaled(value: number, decimals: (unit: (typeof UNITS)[number]) => number) {
  for (const unit of UNITS) {
    const parts = 10 ** decimals(unit);
    const rounded = Math.round(value / (unit.scale / parts)) / parts;
    if (rounded < 1000 || unit.suffix === 'b') return `${rounded}${unit.suffix}`;
  }
  return MISSING;
}

/** Up to two decimals; a rate keeps its digits longer than an amount. */
export function meterNumber(value: Figure, dps = false) {
  if (!known(value)) return MISSING;
  return value < (dps ? 100_000 : 1000) ? fullMeterNumber(value) : scaled(value, () => 2);
}

export function compactMeterNumber(value: Figure) {
  if (!known(value)) return MISSING;
  if (Math.round(value) < 1000) return fullMeterNumber(value);
  return scaled(value, ({ suffix }) => (suffix === 'k' ? 1 : 2));
}

export function fullMeterNumber(value: Figure) {
  return known(value) ? localeNumber(Math.round(value)) : MISSING;
}

export function meterFigure(value: Figure, numbers: NumberStyle) {
  return numbers === 'full' ? fullMeterNumber(value) : compactMeterNumber(value);
}

export function meterRate(value: Figure, numbers: NumberStyle) {
  return known(value) ? `${meterFigure(value, numbers)}/s` : MISSING;
}

export function percentText(percent: number) {
  return `${percent.toFixed(1)}%`;
}

/** For narrow columns: with a decimal only where little is left of the whole percents. */
export function shortPercentText(percent: number) {
  return percent < 10 ? percentText(percent) : `${percent.toFixed(0)}%`;
}

export function combatPowerLabel(value: number) {
  if (value < 1000) return `${Math.round(value)}`;
  const tenths = Math.round(value / 100);
  return tenths < 1000 ? `${(tenths / 10).toFixed(1)}k` : `${Math.round(value / 1000)}k`;
}

export type CombatPowerSource = 'broadcast' | 'roster' | 'armory';

const SOURCE_NOTES: Record<CombatPowerSource, string> = {
  broadcast: ' · read from the game · pilot reading',
  roster: ' · from your last party · pilot reading',
  armory: ' · from the Armory',
};

export function combatPowerTitle(value: number, source: CombatPowerSource | null | undefined) {
  return `Combat power ${localeNumber(value)}${source ? SOURCE_NOTES[source] : ' · pilot reading'}`;
}
