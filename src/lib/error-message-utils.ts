import { array, forgiving, json, list, made, optional, or, text } from '@/shared/readers';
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

/** The backend's reason for a refusal. Its client hands it on as the error's data. */
const refusal = forgiving({ code: (code) => code, message: optional(text) });
const failure = forgiving({ message: optional(text), data: refusal });

export function isTechnicalErrorMessage(message: string) {
  return TECHNICAL_ERROR_PATTERNS.some((pattern) => pattern.test(message));
}

export function extractErrorMessage(error: unknown): string | undefined {
  if (typeof error === 'string') return error;
  const { data, message } = failure(error);
  return data.message ?? message;
}

/** The code with which the backend refused a call; undefined for any other failure. */
export function refusalCode(error: unknown): unknown {
  return failure(error).data.code;
}

/** What the backend said as it refused a call, in its own words. */
export function refusalMessage(error: unknown): string | undefined {
  return failure(error).data.message;
}

/** The sentence inside an application error that reached the page only as text. */
export function flattenedConvexApplicationMessage(text: string): string | undefined {
  const start = text.indexOf(APPLICATION_ERROR);
  if (start < 0) return undefined;
  const [line = ''] = text
    .slice(start + APPLICATION_ERROR.length)
    .trim()
    .split('\n');
  const { code, message } = json(refusal)(line);
  return PUBLIC_CONVEX_ERROR_CODES.has(String(code)) ? message?.trim() : undefined;
}

const issue = forgiving({ path: or(array, []), message: or(text, '') });
const issueSentence = made(issue, ({ path, message }) => {
  const field = path.map((part) => (typeof part === 'number' ? `item ${part + 1}` : String(part)));
  return (path.length > 0 ? `${field.join(' → ')}: ` : '') + (message || 'Invalid value');
});
const issueSentences = json(list(issueSentence));

/** A failed schema parse carries its issues as JSON; one sentence tells the first one or two. */
export function parseJsonValidationError(text: string): string | null {
  const sentences = [...new Set(text.trim().startsWith('[') ? issueSentences(text) : [])];
  return sentences.length === 2 ? sentences.join('. ') : (sentences[0] ?? null);
}

export function makeErrorMessageUserFriendly(message: string) {
  const issues = parseJsonValidationError(message);
  if (issues) return issues;
  return capitalized(REWRITES.reduce((result, [found, by]) => result.replace(found, by), message));
}

/**
 * What to tell the user about a failure: its own words where they are fit to be read. With `speaking`,
 * only the backend's refusals with one of these codes are, and those as they stand.
 */
export function getSafeUserFacingErrorMessage(
  error: unknown,
  fallback = FALLBACK,
  speaking?: ReadonlySet<unknown>,
) {
  if (speaking) return (speaking.has(refusalCode(error)) && refusalMessage(error)) || fallback;
  const message = extractErrorMessage(error)?.trim();
  if (!message) return fallback;
  const application = flattenedConvexApplicationMessage(message);
  if (application && !isTechnicalErrorMessage(application)) {
    return makeErrorMessageUserFriendly(application);
  }
  return isTechnicalErrorMessage(message) ? fallback : makeErrorMessageUserFriendly(message);
}
