import { getSafeUserFacingErrorMessage } from './error-message-utils';

/** What to say about a failed call: its own words where they are fit to be read. */
export function actionFailure(cause: unknown): string {
  return getSafeUserFacingErrorMessage(cause, 'Something went wrong.');
}
