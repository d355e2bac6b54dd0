function recordOf(value: unknown): Record<string, unknown> | null {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : null;
}

/** Why the backend refused a call, where it gave a reason that pages tell apart. */
export function getAppErrorReason(error: unknown): string | null {
  const data = recordOf(error instanceof Object && 'data' in error ? error.data : null);
  const reason = recordOf(data?.meta)?.reason;
  return typeof reason === 'string' ? reason : null;
}
