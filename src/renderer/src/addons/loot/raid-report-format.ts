import { ConvexError } from 'convex/values';
import { failureMessage } from '../../player/addon/use-addon-install';

export const DATE_TIME_FORMAT = new Intl.DateTimeFormat('en-US', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export const TIME_FORMAT = new Intl.DateTimeFormat('en-US', {
  hour: 'numeric',
  minute: '2-digit',
});

export function plural(count: number, one: string, many: string): string {
  return `${count} ${count === 1 ? one : many}`;
}

/** The backend's own words where it refused something, else the failure's. */
export function errorMessage(cause: unknown): string {
  const refusal = cause instanceof ConvexError ? cause.data?.message : undefined;
  return typeof refusal === 'string' ? refusal : failureMessage(cause);
}
