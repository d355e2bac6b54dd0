/*
 * Finds a query in a text regardless of case and accents, and cuts the text at the matches.
 * `matchRanges` folds both sides with one shared folder, made for the user's language and dropped
 * when that changes. Because the positions carry over, `matchSegments` can slice the unfolded
 * text. Folding results are cached by text and by character.
 */
import { userLocale } from './locale';

export type MatchMode = 'contains' | 'startsWith' | 'fuzzy';

/** End exclusive, in UTF-16 units of the text. */
interface MatchRange {
  start: number;
  end: number;
}

export interface MatchSegment {
  text: string;
  match: boolean;
}

export interface Folder {
  locale: string | undefined;
  fold: (text: string) => string;
}

const MAX_TEXTS = 50_000;
const ASCII = /^[\0-\x7f]*$/;
const LETTERS = 'abcdefghijklmnopqrstuvwxyz';
const separators = new Set(' -_/.:,()[]@#');

/**
 * Folds case and accents away as readers of a language see them: `é` becomes `e` everywhere, but
 * `ö` stays its own letter in Swedish. Every folded character keeps its length, so positions found
 * in the folded text hold in the original.
 */
export function createFolder(locale?: string): Folder {
  const collator = new Intl.Collator(locale, { usage: 'search', sensitivity: 'base' });
  // Turkish, Azerbaijani and Lithuanian have casing rules of their own: in Turkish `I` lowers to
  // `ı`, not `i`.
  const ownCasing = /^(tr|az|lt)(-|$)/i.test(locale ?? '');
  const lower = (text: string) => (ownCasing ? text.toLocaleLowerCase(locale) : text.toLowerCase());
  const characters = new Map<string, string>();
  const texts = new Map<string, string>();

  function foldCharacter(character: string): string {
    const lowered = lower(character);
    if (character < '\x80') return lowered;
    // `é` splits into `e` and a mark and becomes `e`, as the collator finds them equal. Swedish
    // tells `ö` from `o`, so it falls through and stays. A Hangul syllable splits into several
    // units and fails the length check.
    const stripped = lower(character.normalize('NFD').replace(/\p{Diacritic}/gu, ''));
    if (
      stripped.length === character.length &&
      stripped !== lowered &&
      collator.compare(character, stripped) === 0
    ) {
      return stripped;
    }
    // Letters such as `Ø` don't decompose, so they are compared with each basic letter; in English
    // this gives `o`.
    if (/\p{Script=Latin}/u.test(character)) {
      for (const letter of LETTERS) if (collator.compare(character, letter) === 0) return letter;
    }
    // A lowercase form of another length would shift later positions, so the character is then
    // kept as it is.
    return lowered.length === character.length ? lowered : character;
  }

  function foldCached(character: string): string {
    let folded = characters.get(character);
    if (folded === undefined) {
      folded = foldCharacter(character);
      characters.set(character, folded);
    }
    return folded;
  }

  function fold(text: string): string {
    const known = texts.get(text);
    if (known !== undefined) return known;
    let folded = '';
    // The loop goes by code point, which keeps surrogate pairs whole.
    if (ASCII.test(text)) folded = lower(text);
    else for (const character of text) folded += foldCached(character);
    // Checked before adding, so the cache is emptied in one go once it holds more than
    // `MAX_TEXTS`.
    if (texts.size > MAX_TEXTS) texts.clear();
    texts.set(text, folded);
    return folded;
  }

  return { locale, fold };
}

let shared: Folder | undefined;
let followsLanguage = false;

/**
 * Listens for language changes once, and only where there is a window. A change drops the folder
 * with its caches; the next call builds another.
 */
function userFolder(): Folder {
  if (!followsLanguage && typeof window !== 'undefined') {
    followsLanguage = true;
    window.addEventListener('languagechange', () => {
      shared = undefined;
    });
  }
  shared ??= createFolder(userLocale());
  return shared;
}

export function foldText(text: string): string {
  return userFolder().fold(text);
}

export function leadingSpaces(text: string): number {
  let count = 0;
  while (count < text.length && text.charCodeAt(count) <= 32) count++;
  return count;
}

/** Prefers an occurrence that begins a word over the first one. */
function wordStart(haystack: string, needle: string, first: number): number {
  for (let at = first; at >= 0; at = haystack.indexOf(needle, at + 1)) {
    if (at === 0 || separators.has(haystack.charAt(at - 1))) return at;
  }
  return first;
}

/**
 * Takes the earliest place for each letter in turn, skipping blanks in the needle; one missing
 * letter voids the whole match. For `gte` in `green tea`, `g` gives 0–1 and `t` 6–7, which the
 * adjoining `e` extends to 8. Both arguments must be folded already.
 */
export function letterRanges(haystack: string, needle: string): MatchRange[] {
  const ranges: MatchRange[] = [];
  let from = 0;
  for (const letter of needle) {
    if (!letter.trim()) continue;
    const start = haystack.indexOf(letter, from);
    if (start < 0) return [];
    from = start + letter.length;
    const last = ranges.at(-1);
    if (last?.end === start) last.end = from;
    else ranges.push({ start, end: from });
  }
  return ranges;
}

export function matchRanges(text: string, query: string, mode?: MatchMode): MatchRange[] {
  const needle = foldText(query.trim());
  // An empty needle would be found at 0 and yield an empty range.
  if (!needle) return [];
  const haystack = foldText(text);
  if (mode === 'startsWith') {
    const start = leadingSpaces(haystack);
    return haystack.startsWith(needle, start) ? [{ start, end: start + needle.length }] : [];
  }
  const first = haystack.indexOf(needle);
  // Scattered letters count only when the needle occurs nowhere in one piece.
  if (first < 0) return mode === 'fuzzy' ? letterRanges(haystack, needle) : [];
  const start = mode === 'fuzzy' ? wordStart(haystack, needle, first) : first;
  return [{ start, end: start + needle.length }];
}

/**
 * Ranges must be in ascending order without overlap, as `matchRanges` returns them; the segments
 * then join back into the text.
 */
export function matchSegments(text: string, ranges: readonly MatchRange[]): MatchSegment[] {
  if (!ranges.length) return [{ text, match: false }];
  const segments: MatchSegment[] = [];
  let end = 0;
  for (const range of ranges) {
    if (range.start > end) segments.push({ text: text.slice(end, range.start), match: false });
    segments.push({ text: text.slice(range.start, range.end), match: true });
    end = range.end;
  }
  if (end < text.length) segments.push({ text: text.slice(end), match: false });
  return segments;
}
