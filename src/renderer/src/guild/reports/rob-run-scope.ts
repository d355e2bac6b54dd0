import type { RobRunOccurrence, RobRunScope } from '../../backend/functions/clan-reports';
import { localFormat } from '../../ui/time';
import { gameDate, ROB_RUN_RESULT_KINDS } from './rob-run-feed';
import { REGIONS } from './rob-run-report';

export const REPORT_DATE_TIME = localFormat('en-US', {
  dateStyle: 'medium',
  timeStyle: 'short',
  hourCycle: 'h23',
});

const WIPE_DATE = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeZone: 'UTC' });

export function deviceTimeZone(): string {
  const named = new Intl.DateTimeFormat(undefined, { timeZoneName: 'longGeneric' });
  const name = named.formatToParts().find(({ type }) => type === 'timeZoneName')?.value;
  return name ?? named.resolvedOptions().timeZone;
}

export function kindLabel(kind: string): string {
  return ROB_RUN_RESULT_KINDS.find(({ value }) => value === kind)?.label ?? kind;
}

/** Names the region, state and wipe that results belong to; empty when nothing of it is known. */
export function scopeLabel({ region, state, wipe }: RobRunScope): string {
  const started = wipe && gameDate(wipe);
  return [
    REGIONS.find(({ value }) => value === region)?.label,
    state,
    wipe && `Wipe started ${started ? WIPE_DATE.format(started) : wipe}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

export function occurrenceText({ property, kind, occurredAt }: RobRunOccurrence): string {
  return [property, kindLabel(kind), REPORT_DATE_TIME.format(occurredAt)].join(', ');
}
