import type {
  PublishedReport,
  RobRunRegion,
  RobRunReport,
  RobRunResultKind,
} from '../../backend/functions/clan-reports';
import { counted } from '../../ui/counted';
import {
  gameDate,
  robRunClock,
  robRunOccurrence,
  type ScreenshotDay,
  screenshotEntryDate,
} from './rob-run-feed';

export const REGIONS: readonly { value: RobRunRegion; label: string }[] = [
  { value: 'eu', label: 'Europe' },
  { value: 'east-us', label: 'East US' },
];

/** The refusals whose words are meant for users. */
export const REPORT_ERROR_CODES: ReadonlySet<unknown> = new Set([
  'BAD_REQUEST',
  'FORBIDDEN',
  'CONFLICT',
  'NOT_FOUND',
  'PRECONDITION_FAILED',
  'RATE_LIMITED',
  'TOO_MANY_REQUESTS',
  'GUILD_INACTIVE',
  'UNAUTHORIZED',
]);

/** A result while it is reviewed. */
export interface RobRunResult {
  id: string;
  kind: RobRunResultKind;
  property: string;
  /** Null while it follows the date of the screenshot. */
  date: string | null;
  clock: string;
  clockSource: string | null;
  screenshotDay: ScreenshotDay | null;
}

export function resultDate({ date, screenshotDay }: RobRunResult, screenshotDate: string): string {
  return date ?? screenshotEntryDate(screenshotDate, screenshotDay);
}

/** The reviewed results as they are published, or what is wrong with the first that can't be. */
export function reviewedRows(
  results: readonly RobRunResult[],
  screenshotDate: string,
): { rows: RobRunReport['rows'] } | { problem: string } {
  const rows: RobRunReport['rows'] = [];
  for (const [index, result] of results.entries()) {
    const place = index + 1;
    const property = result.property.trim();
    const date = resultDate(result, screenshotDate);
    if (!property || gameDate(date) === null || robRunClock(result.clock) === null) {
      return { problem: `Check the property, date and 24-hour time on result ${place}.` };
    }
    const occurredAt = robRunOccurrence(date, result.clock);
    if (occurredAt === null) {
      return { problem: `Clocks skip or repeat the time on result ${place}. Check its time.` };
    }
    rows.push({
      kind: result.kind,
      property,
      occurredAt,
      // A zone without an offset would otherwise have a negative zero.
      gameUtcOffsetMinutes: 0 - new Date(occurredAt).getTimezoneOffset(),
    });
  }
  return { rows };
}

export function publishedMessage({
  published,
  duplicates,
  queued,
  recapId,
}: PublishedReport): string {
  const saved = `${counted(published, 'result')} saved.`;
  const known = duplicates > 0 && `${duplicates} already recorded.`;
  const unqueued = recapId
    ? 'Check Discord recap delivery for its status.'
    : published > 0 && 'No Discord recap queued.';
  const recap = queued ? 'Discord recap queued.' : unqueued;
  return [saved, known, recap].filter(Boolean).join(' ');
}
