import { createHash } from 'node:crypto';

/** In hexadecimal digits. */
export function sha256(data: string | Uint8Array): string {
  return createHash('sha256').update(data).digest('hex');
}

/** The name of a file that belongs to one account; it doesn't give the account away. */
export function accountFile(kind: string, owner: string): string {
  return `${kind}-${sha256(owner)}.json`;
}
