import { getSafeUserFacingErrorMessage, refusalMessage } from '@/lib/error-message-utils';
import { localFormat } from '../../ui/time';

export { counted as plural } from '../../ui/counted';

export const DATE_TIME_FORMAT = localFormat('en-US', {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export const TIME_FORMAT = localFormat('en-US', {
  hour: 'numeric',
  minute: '2-digit',
});

/** Refusals are written for officers and told word for word. */
export function errorMessage(cause: unknown): string {
  return refusalMessage(cause) ?? getSafeUserFacingErrorMessage(cause, 'Something went wrong.');
}
