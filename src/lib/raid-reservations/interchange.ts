const DEEPEST_LEVEL = 20;
const MAX_LENGTH = 1_048_576;

/** JSON without blanks and with sorted keys, so that equal data always has the same text. */
export function canonicalJson(value: unknown, level = 0): string {
  if (level > DEEPEST_LEVEL) throw new Error('Nested data exceeds the depth limit.');
  if (value === null || typeof value === 'string' || typeof value === 'boolean') {
    return JSON.stringify(value);
  }
  if (typeof value === 'number' && Number.isFinite(value)) return JSON.stringify(value);
  if (Array.isArray(value)) {
    return `[${Array.from(value, (item) => canonicalJson(item, level + 1)).join(',')}]`;
  }
  if (typeof value !== 'object') throw new Error('Expected an object.');
  const members = Object.entries(value)
    .sort(([one], [other]) => (one < other ? -1 : 1))
    .map(([key, member]) => `${JSON.stringify(key)}:${canonicalJson(member, level + 1)}`);
  return `{${members.join(',')}}`;
}

/** The SHA-256 digest of some data, in hexadecimal digits. */
export async function interchangeFingerprint(value: unknown): Promise<string> {
  const text = canonicalJson(value);
  const bytes = text.length > MAX_LENGTH ? null : new TextEncoder().encode(text);
  if (!bytes || bytes.length > MAX_LENGTH) throw new Error('Import exceeds 1 MiB.');
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
