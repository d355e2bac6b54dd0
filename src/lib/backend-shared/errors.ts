import { forgiving, maybe, text } from '@/shared/readers';

const failure = forgiving({ data: forgiving({ meta: forgiving({ reason: maybe(text) }) }) });

/** Why the backend refused a call, where it gave a reason that pages tell apart. */
export function getAppErrorReason(error: unknown): string | null {
  return failure(error).data.meta.reason;
}
