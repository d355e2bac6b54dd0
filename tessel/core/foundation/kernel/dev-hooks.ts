/** Places where a development build reports what components do; this one stays silent. */
export function emit(_event: unknown) {}

export function warn(_message: string, _from?: unknown, _detail?: unknown) {}

export function measured<Result>(read: () => Result) {
  return read();
}
