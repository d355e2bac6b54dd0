import { isRecord } from '@/shared/value-rules';
import { capitalized } from './words';

const FALLBACK = 'Something went wrong. Please try again.';

/** Stands before the data of a backend application error that was flattened into text. */
const APPLICATION_ERROR = 'ConvexError:';

/** Application errors written for users, whatever text they arrive in. */
export const PUBLIC_CONVEX_ERROR_CODES: ReadonlySet<string> = new Set([
  'BAD_REQUEST',
  'CONFLICT',
  'UNAUTHORIZED',
  'FORBIDDEN',
  'NOT_FOUND',
  'NOT_A_MEMBER',
  'PRECONDITION_FAILED',
  'RATE_LIMITED',
  'TOO_MANY_REQUESTS',
  'UPGRADE_REQUIRED',
  'GEAR_CHECK_REQUIRED',
  'GUILD_INACTIVE',
]);

/** Error pages, backend internals, database wording and programming errors. */
export const TECHNICAL_ERROR_PATTERNS: readonly RegExp[] = [
  /<!DOCTYPE\s+html/i,
  /<html[\s>]/i,
  /Error code \d{3}/i,
  /Cloudflare/i,
  /\[CONVEX(?!\w)/i,
  /\bRequest ID:/i,
  /\bCalled by client\b/i,
  /\bServer Error\b/i,
  /\bTRPCClientError\b/i,
  /\bINTERNAL_SERVER_ERROR\b/,
  /\b(?:db|database|sql)\b/i,
  /\b(?:duplicate key|foreign key|constraint|violates|null value in column)\b/i,
  /(?:relation|column)\s+"[^"]*"\s+does not exist/i,
  /\bat\s+[\w.$<>]+\s*\(.*:\d+:\d+\)/,
  /^(?:TypeError|ReferenceError|SyntaxError|RangeError):/i,
  /\b(?:Cannot read properties|Cannot destructure|is not a function)\b/i,
];

/** From the schema validator's wording to ours; each step sees what the ones before it left. */
const REWRITES: readonly [RegExp, string][] = [
  [/expected string to have/g, 'must have'],
  [/expected number/g, 'must be a number'],
  [/expected date/g, 'must be a date'],
  [/expected boolean/g, 'must be true or false'],
  [/expected array/g, 'must be a list'],
  [/Too small/g, 'Too short'],
  [/Too big/g, 'Too long'],
  [/Invalid (?:enum value|literal)/g, 'Invalid selection'],
  [/Required/g, 'This field is required'],
  [/Invalid (?:type|format)/g, 'Invalid format'],
];

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

export function isTechnicalErrorMessage(message: string) {
  return TECHNICAL_ERROR_PATTERNS.some((pattern) => pattern.test(message));
}

export function extractErrorMessage(error: unknown): string | undefined {
  if (typeof error === 'string') return error;
  if (typeof error !== 'object' || error === null) return undefined;
  if ('data' in error && isRecord(error.data) && typeof error.data.message === 'string') {
    return error.data.message;
  }
  return 'message' in error && typeof error.message === 'string' ? error.message : undefined;
}

/** The code with which the backend refused a call; undefined for any other failure. */
export function refusalCode(error: unknown): unknown {
  const data = isRecord(error) ? error.data : undefined;
  return isRecord(data) ? data.code : undefined;
}

/** The sentence inside an application error that reached the page only as text. */
export function flattenedConvexApplicationMessage(text: string): string | undefined {
  const start = text.indexOf(APPLICATION_ERROR);
  if (start < 0) return undefined;
  const [line = ''] = text
    .slice(start + APPLICATION_ERROR.length)
    .trim()
    .split('\n');
  const data = parsed(line);
  if (!isRecord(data) || !PUBLIC_CONVEX_ERROR_CODES.has(String(data.code))) return undefined;
  return typeof data.message === 'string' ? data.message.trim() : undefined;
}

function issueSentence(issue: unknown) {
  const { path, message } = isRecord(issue) ? issue : {};
  const text = typeof message === 'string' && message ? message : 'Invalid value';
  if (!Array.isArray(path) || path.length === 0) return text;
  const field = path.map((part) => (typeof part === 'number' ? `item ${part + 1}` : String(part)));
  return `${field.join(' → ')}: ${text}`;
}

/** A failed schema parse carries its issues as JSON; one sentence tells the first one or two. */
export function parseJsonValidationError(text: string): string | null {
  const json = text.trim();
  if (!json.startsWith('[') || !json.endsWith(']')) return null;
  const issues = parsed(json);
  if (!Array.isArray(issues) || issues.length === 0) return null;
  const sentences = [...new Set(issues.map(issueSentence))];
  return sentences.length === 2 ? sentences.join('. ') : (sentences[0] ?? null);
}

export function makeErrorMessageUserFriendly(message: string) {
  const issues = parseJsonValidationError(message);
  if (issues) return issues;
  return capitalized(REWRITES.reduce((result, [found, by]) => result.replace(found, by), message));
}

/**
 * What to tell the user about a failure: its own words where they are fit to be read. With `speaking`,
 * only the backend's refusals with one of these codes are.
 */
export function getSafeUserFacingErrorMessage(
  error: unknown,
  fallback = FALLBACK,
  speaking?: ReadonlySet<unknown>,
) {
  if (speaking && !speaking.has(refusalCode(error))) return fallback;
  const message = extractErrorMessage(error)?.trim();
  if (!message) return fallback;
  const application = flattenedConvexApplicationMessage(message);
  if (application && !isTechnicalErrorMessage(application)) {
    return makeErrorMessageUserFriendly(application);
  }
  return isTechnicalErrorMessage(message) ? fallback : makeErrorMessageUserFriendly(message);
}
