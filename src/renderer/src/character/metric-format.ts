import { getLocale } from '@/lib/locale';
import type { CharacterMetric } from '../backend/functions/characters';
import type { Tone } from '../ui/status-badge';

export function metricValue(
  { decimalPlaces, displayFormat }: Pick<CharacterMetric, 'decimalPlaces' | 'displayFormat'>,
  value: number,
): string {
  const figure = value.toLocaleString(getLocale(), {
    minimumFractionDigits: decimalPlaces,
    maximumFractionDigits: decimalPlaces,
  });
  return displayFormat === 'percentage' ? `${figure}%` : figure;
}

export function signedAmount(amount: number): string {
  return `${amount >= 0 ? '+' : '−'}${Math.abs(amount).toLocaleString(getLocale())}`;
}

const ACTIVITY_TONES = new Map<string, Tone>([
  ['attended', 'success'],
  ['late', 'warning'],
  ['left early', 'warning'],
  ['no show', 'destructive'],
  ['no response', 'destructive'],
]);

export function activityTone(status: string): Tone {
  return ACTIVITY_TONES.get(status.toLowerCase()) ?? 'neutral';
}

export function attendancePercentage({ percentage }: { percentage: number | null }): string {
  return percentage === null ? '—' : `${percentage}%`;
}
