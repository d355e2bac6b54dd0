export type ResponseClosure = 'cancelled' | 'deadline_passed' | 'started';

interface ResponseWindow {
  status: string;
  responseDeadline: number | null;
  scheduledAt: number | null;
}

/** Why an activity takes no answers any more; null while it does. */
export function activityResponseClosure(
  { status, responseDeadline, scheduledAt }: ResponseWindow,
  now: number,
): ResponseClosure | null {
  if (status === 'cancelled') return 'cancelled';
  if (responseDeadline !== null && now >= responseDeadline) return 'deadline_passed';
  if (scheduledAt !== null && now >= scheduledAt) return 'started';
  return null;
}
