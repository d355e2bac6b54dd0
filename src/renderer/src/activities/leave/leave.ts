import type { LeaveOfAbsence, LeaveSettings } from '../../backend/functions/leave';
import { fieldTime } from '../../ui/field-time';
import type { Tone } from '../../ui/status-badge';
import { calendarDateTime, timeUntil } from '../../ui/time';

const STATUS: Readonly<Record<string, { label: string; tone: Tone }>> = {
  pending: { label: 'Pending', tone: 'info' },
  active: { label: 'Confirmed', tone: 'success' },
  completed: { label: 'Ended', tone: 'neutral' },
  cancelled: { label: 'Cancelled', tone: 'neutral' },
};

/** The backend may come to know statuses that this version has no words for. */
export function leaveStatus({ status }: LeaveOfAbsence): { label: string; tone: Tone } {
  return STATUS[status] ?? { label: status, tone: 'neutral' };
}

export function leaveEnd({ earlyReturnDate, endDate }: LeaveOfAbsence): number {
  return earlyReturnDate ?? endDate;
}

export function leaveWindow(leave: LeaveOfAbsence): string {
  return `${calendarDateTime(leave.startDate)} – ${calendarDateTime(leaveEnd(leave))}`;
}

export function leaveTiming(leave: LeaveOfAbsence, now: number): string | null {
  const { status, startDate, earlyReturnDate } = leave;
  const end = leaveEnd(leave);
  if (status === 'cancelled') return null;
  if (status === 'completed') return earlyReturnDate ? 'Back early' : null;
  if (now < startDate) return `Starts in ${timeUntil(startDate, now)}`;
  return now < end ? `Ends in ${timeUntil(end, now)}` : null;
}

/** Whether the member is away, and could be back before the end. */
export function canReturnEarly(leave: LeaveOfAbsence, now: number): boolean {
  const { status, startDate, endDate, earlyReturnDate } = leave;
  return status === 'active' && !earlyReturnDate && now >= startDate && now < endDate;
}

export interface LeaveDraft {
  /** Values of date-and-time fields. */
  start: string;
  end: string;
  reason: string;
}

/** What is wrong with the start, and with the request as a whole. `now` is a whole minute. */
export function leaveProblems(draft: LeaveDraft, settings: LeaveSettings, now: number) {
  const start = fieldTime(draft.start);
  const end = fieldTime(draft.end);

  function startProblem() {
    if (start === null) return 'Choose when your time off starts.';
    const past = start < now && !settings.allowPastLoas;
    return past ? "Your time off can't start in the past." : null;
  }
  function laterProblem() {
    if (end === null) return 'Choose when your time off ends.';
    if (start !== null && end <= start) return 'Your time off must end after it starts.';
    return settings.allowedReasons.length > 0 && !draft.reason ? 'Choose a reason.' : null;
  }
  const ofStart = startProblem();
  return { start: ofStart, form: ofStart ?? laterProblem() };
}
