import { MINUTE_MS } from '@/shared/clock';
import type {
  LoggedMember,
  RaidReportDetail,
  RaidReportMatch,
} from '../../backend/functions/raid-reports';

/** How late somebody may come, and how early leave, without it being noted. */
export const GRACE_MS = 900_000;

export const ATTENDANCE_LABELS = {
  attended: 'Attended',
  late: 'Late',
  left_early: 'Left early',
  no_show: 'No-show',
  skip: "Don't record",
} as const;

export type AttendanceChoice = keyof typeof ATTENDANCE_LABELS;
export type AttendanceStatus = Exclude<AttendanceChoice, 'skip'>;

export function isAttendanceChoice(value: string): value is AttendanceChoice {
  return Object.hasOwn(ATTENDANCE_LABELS, value);
}

export interface Span {
  start: number;
  end: number;
}

/** Whether the log tells about the beginning and the end of the raid. */
export interface Coverage {
  start: boolean;
  end: boolean;
}

/** The time that counts: as the raid was planned, for as long as it went on. */
export function attendanceWindow(
  raid: Pick<RaidReportDetail, 'startedAt' | 'endedAt'>,
  { scheduledAt, durationMinutes }: RaidReportMatch['activity'],
): { span: Span; coverage: Coverage } {
  const start = scheduledAt ?? raid.startedAt;
  const scheduledEnd = durationMinutes ? start + durationMinutes * MINUTE_MS : raid.endedAt;
  const end = Math.max(start, Math.min(scheduledEnd, raid.endedAt));
  return {
    span: { start, end },
    coverage: { start: raid.startedAt <= start + GRACE_MS, end: raid.endedAt >= end - GRACE_MS },
  };
}

/** When somebody was in the raid; null for who never was. */
export function presence({ presentSeconds, firstPresent, lastPresent }: LoggedMember) {
  if (firstPresent === null) return null;
  return { seconds: presentSeconds, first: firstPresent, last: lastPresent ?? firstPresent };
}

export function proposedAttendance(
  member: LoggedMember,
  span: Span,
  coverage: Coverage,
): AttendanceChoice {
  const seen = presence(member);
  if (!seen) return 'skip';
  if (coverage.start && seen.first > span.start + GRACE_MS) return 'late';
  if (coverage.end && seen.last < span.end - GRACE_MS) return 'left_early';
  return 'attended';
}

export function presentShare(seconds: number, { start, end }: Span): number {
  return Math.min(100, Math.round((seconds * 100_000) / Math.max(1, end - start)));
}
