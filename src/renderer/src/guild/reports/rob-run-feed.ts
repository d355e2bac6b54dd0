import { DAY_MS, MINUTE_MS } from '@/shared/clock';
import type { RobRunResultKind } from '../../backend/functions/clan-reports';

export const ROB_RUN_RESULT_KINDS: readonly { value: RobRunResultKind; label: string }[] = [
  { value: 'conflict_won', label: 'Conflict won' },
  { value: 'conflict_lost', label: 'Conflict lost' },
  { value: 'claim_lost', label: 'Claim lost' },
  { value: 'property_claim', label: 'Property claimed' },
];

export type ScreenshotDay = 'today' | 'yesterday';

/** Text where it was found in a picture, in its pixels. */
interface RecognizedText {
  text: string;
  bbox: { x0: number; y0: number; x1: number; y1: number };
}

export interface RecognizedLine extends RecognizedText {
  words?: RecognizedText[];
}

export interface RobRunFeedEntry {
  kind: RobRunResultKind;
  property: string;
  /** Null when no heading of a day stands above the entry. */
  screenshotDay: ScreenshotDay | null;
  /** Where the clock is printed, on its side. May lie partly outside the picture. */
  clockCrop: { left: number; top: number; width: number; height: number };
}

const MAX_ENTRIES = 10;

const HEADERS: readonly [RobRunResultKind, RegExp][] = [
  ['conflict_won', /\bconflict\s+won\b/i],
  ['conflict_lost', /\bconflict\s+lost\b/i],
  ['claim_lost', /\bclaim\s+lost\b/i],
  ['property_claim', /\bproperty\s+claim\b/i],
];

const HEADER_WORD = /^(?:conflict|won|lost|claim|property)$/i;

const CONFLICT_SENTENCE = /\bconflict for property\s+(.*?)\s+ended in\s+(?:victory|defeat)\b/i;
const SENTENCES: Record<RobRunResultKind, RegExp> = {
  conflict_won: CONFLICT_SENTENCE,
  conflict_lost: CONFLICT_SENTENCE,
  claim_lost: /\bclaim for property\s+(.*?)\s+lost\b/i,
  property_claim: /\bclaims property\s+(.+)$/i,
};

export function resultKind(text: string): RobRunResultKind | undefined {
  return HEADERS.find(([, header]) => header.test(text))?.[0];
}

export function propertyName(kind: RobRunResultKind, text: string): string | undefined {
  return SENTENCES[kind].exec(text)?.[1]?.trim();
}

/**
 * The clock beside a header stands on its side, and is often taken for a letter of that line. How
 * high the header is, only its own words tell.
 */
function withOwnHeight(line: RecognizedLine): RecognizedLine {
  const words = line.words?.filter(({ text }) => HEADER_WORD.test(text)) ?? [];
  if (words.length === 0 || !resultKind(line.text)) return line;
  const y0 = Math.min(...words.map(({ bbox }) => bbox.y0));
  const y1 = Math.max(...words.map(({ bbox }) => bbox.y1));
  return { ...line, bbox: { ...line.bbox, y0, y1 } };
}

function screenshotDay(text: string): ScreenshotDay | null {
  const word = text.toLowerCase();
  return word === 'today' || word === 'yesterday' ? word : null;
}

/** The clock stands left of the sentence, and its place depends on how big the text is. */
function clockCrop(header: RecognizedLine, sentence: RecognizedLine) {
  const size = header.bbox.y1 - header.bbox.y0;
  const left = Math.max(0, Math.round(sentence.bbox.x0 - 2.2 * size));
  return {
    left,
    top: Math.max(0, Math.round(header.bbox.y0 - 0.9 * size)),
    width: Math.round(sentence.bbox.x0 - 0.8 * size) - left,
    height: Math.round(2.6 * size),
  };
}

/** Finds the clan's results among the lines of the game's news: a header, then its sentence. */
export function robRunFeedEntries(lines: readonly RecognizedLine[]) {
  const entries: RobRunFeedEntry[] = [];
  let header: { line: RecognizedLine; kind: RobRunResultKind } | null = null;
  let currentDay: ScreenshotDay | null = null;
  const sorted = lines.map(withOwnHeight).sort((one, other) => one.bbox.y0 - other.bbox.y0);
  for (const line of sorted) {
    const text = line.text.trim();
    const day = screenshotDay(text);
    const kind = resultKind(text);
    if (day) {
      currentDay = day;
      header = null;
    } else if (kind) {
      header = { line, kind };
    } else if (header) {
      const property = propertyName(header.kind, text);
      if (!property) continue;
      if (entries.length === MAX_ENTRIES) return { entries, hasOverflow: true };
      entries.push({
        kind: header.kind,
        property,
        screenshotDay: currentDay,
        clockCrop: clockCrop(header.line, line),
      });
      header = null;
    }
  }
  return { entries, hasOverflow: false };
}

/** A 24-hour time with two digits each, or null. */
export function robRunClock(text: string): string | null {
  const clock = text.trim();
  return /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(clock) ? clock : null;
}

function dateText(at: number) {
  return new Date(at).toISOString().slice(0, 10);
}

/** Midnight of a YYYY-MM-DD date in UTC, or null when there is no such day. */
export function gameDate(text: string): number | null {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return null;
  const at = Date.parse(`${text}T00:00:00Z`);
  return !Number.isNaN(at) && dateText(at) === text ? at : null;
}

/** The date of an entry; empty when it can't be told. */
export function screenshotEntryDate(captureDate: string, day: ScreenshotDay | null): string {
  const captured = gameDate(captureDate);
  if (captured === null || day === null) return '';
  return dateText(day === 'yesterday' ? captured - DAY_MS : captured);
}

function utcOffset(at: number) {
  return new Date(at).getTimezoneOffset() * MINUTE_MS;
}

/** The device's calendar date. */
export function deviceDate(now = Date.now()): string {
  return dateText(now - utcOffset(now));
}

/** The device's time of a result; null when its clocks skip or repeat that time. */
export function robRunOccurrence(date: string, clock: string): number | null {
  if (robRunClock(clock) === null || gameDate(date) === null) return null;
  const wallTime = `${date}T${clock.trim()}:00`;
  const at = new Date(wallTime).getTime();
  const asUtc = Date.parse(`${wallTime}Z`);
  const offset = utcOffset(at);
  if (at !== asUtc + offset) return null;
  const nextOffset = utcOffset(at + DAY_MS);
  const isRepeated = nextOffset !== offset && utcOffset(asUtc + nextOffset) === nextOffset;
  return isRepeated ? null : at;
}
