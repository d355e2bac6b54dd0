import { isRecord } from '@/shared/value-rules';

/** Why the backend refused a call, where it gave a reason that pages tell apart. */
export function getAppErrorReason(error: unknown): string | null {
  const data = isRecord(error) ? error.data : null;
  const reason = isRecord(data) && isRecord(data.meta) ? data.meta.reason : null;
  return typeof reason === 'string' ? reason : null;
}
