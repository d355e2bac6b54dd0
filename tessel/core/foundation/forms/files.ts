/**
 * Decides which files of a batch a field takes and says why it refuses the others. `validateFiles`
 * goes through the batch in order and passes the list accepted so far to the checks, so earlier
 * files use up the limit first. Accept lists must have gone through `acceptTokens`, as matching
 * expects trimmed, lowercase tokens. Separately, `fileKey` gives a file object a lasting key.
 */
export interface FileRejection {
  file: File;
  /** "file-type", "file-too-large", "file-too-small", "too-many-files" or the author's own code. */
  reasons: string[];
}

/**
 * Any falsy result, also 0 or an empty string, means no objection; anything else becomes the
 * reason.
 */
export type FileCheck = (
  file: File,
  about: { accepted: readonly File[] },
) => string | number | false | null | undefined;

/** What a batch of files is judged by. */
export interface FileRules {
  accept: readonly string[];
  /** How many files the batch may bring. */
  limit: number;
  maxSize?: number;
  minSize?: number;
  validate?: FileCheck;
}

export function acceptTokens(accept: string | readonly string[] | undefined): string[] {
  const tokens = typeof accept === 'string' ? accept.split(',') : (accept ?? []);
  return tokens.map((token) => token.trim().toLowerCase()).filter(Boolean);
}

/** A type without its parameters. */
export function essenceOf(type: string) {
  return (type.split(';')[0] ?? '').trim().toLowerCase();
}

export function isExtension(token: string) {
  return token.startsWith('.');
}

export function matchesType(token: string, type: string): boolean {
  if (token === '*' || token === '*/*') return true;
  const essence = essenceOf(type);
  if (!essence) return false;
  return token.endsWith('/*') ? essence.startsWith(token.slice(0, -1)) : essence === token;
}

export function acceptsFile({ name, type }: File, accept: readonly string[]): boolean {
  if (accept.length === 0) return true;
  return accept.some((token) =>
    isExtension(token) ? name.toLowerCase().endsWith(token) : matchesType(token, type),
  );
}

export function countLimit(
  { multiple, maxFiles }: { multiple: boolean; maxFiles?: number },
  held: number,
): number {
  const most = maxFiles ?? Number.POSITIVE_INFINITY;
  // A single field ignores `held`, but `maxFiles: 0` still closes it.
  return multiple ? Math.max(0, most - held) : Math.min(1, most);
}

function reasonsAgainst(file: File, accepted: readonly File[], rules: FileRules): string[] {
  const { accept, limit, maxSize, minSize, validate } = rules;
  const reasons: string[] = [];
  if (!acceptsFile(file, accept)) reasons.push('file-type');
  if (maxSize !== undefined && file.size > maxSize) reasons.push('file-too-large');
  if (minSize !== undefined && file.size < minSize) reasons.push('file-too-small');
  // Type and size reasons add up, while the author's check sees only files that passed both.
  if (reasons.length > 0) return reasons;
  const code = validate?.(file, { accepted });
  if (code) return [String(code)];
  return accepted.length >= limit ? ['too-many-files'] : [];
}

export function validateFiles(files: Iterable<File>, rules: FileRules) {
  const accepted: File[] = [];
  const rejected: FileRejection[] = [];
  for (const file of files) {
    const reasons = reasonsAgainst(file, accepted, rules);
    if (reasons.length > 0) rejected.push({ file, reasons });
    else accepted.push(file);
  }
  return { accepted, rejected };
}

/**
 * Keyed by object, so equal names don't collide, and weak, so a key doesn't keep its file in
 * memory.
 */
const keys = new WeakMap<File, string>();
let lastKey = 0;

/** Tells files apart, also those with the same name. */
export function fileKey(file: File): string {
  let key = keys.get(file);
  if (!key) {
    lastKey += 1;
    key = `file-${lastKey}`;
    keys.set(file, key);
  }
  return key;
}
