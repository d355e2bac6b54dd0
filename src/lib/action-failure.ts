import { ConvexError } from 'convex/values';

/** What to say about a failed call: the backend's own words where it refused it. */
export function actionFailure(cause: unknown): string {
  const refusal = cause instanceof ConvexError ? cause.data?.message : undefined;
  if (typeof refusal === 'string') return refusal;
  return cause instanceof Error ? cause.message : 'Something went wrong.';
}
