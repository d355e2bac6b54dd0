import { isRecord } from '@/shared/value-rules';

type LuaValue = boolean | number | string | LuaRecord | LuaValue[];
export interface LuaRecord {
  [key: string]: LuaValue;
}

/** The game's tables are a few levels deep. Without a limit a crafted file could end the process. */
const MAX_DEPTH = 200;

const CODE = {
  quote: 34,
  comma: 44,
  hyphen: 45,
  equals: 61,
  openBracket: 91,
  backslash: 92,
  openBrace: 123,
  closeBrace: 125,
} as const;

const WIDE_SPACE = /\s/;
const DIGITS = /^\d+$/;

/**
 * A record inherits nothing, so `__proto__` and `constructor` are keys like any other. Made by a
 * constructor, because the engine keeps objects without any prototype in a slower form.
 */
const NewRecord = function LuaRecord() {} as unknown as new () => LuaRecord;
NewRecord.prototype = Object.create(null);

/**
 * The engine takes a longer piece of a text for a view of it, which would hold the whole saved file
 * in memory for as long as one of its texts is kept.
 */
function ownText(piece: string) {
  return piece.length < 13 ? piece : ` ${piece}`.slice(1);
}

function isSpace(code: number) {
  if (code <= 32) return code === 32 || (code >= 9 && code <= 13);
  return code >= 160 && WIDE_SPACE.test(String.fromCharCode(code));
}

function isNameCharacter(code: number) {
  return (
    (code >= 97 && code <= 122) ||
    (code >= 48 && code <= 57) ||
    (code >= 65 && code <= 90) ||
    code === 95
  );
}

/** The escapes that the game writes and means; any other character after a backslash is itself. */
const LINE_BREAKS: Record<string, string> = { n: '\n', r: '\r' };

function bareValue(text: string) {
  if (text === 'true') return true;
  if (text === 'false') return false;
  const number = Number(text);
  return Number.isFinite(number) ? number : text;
}

/** A table whose keys are positions without a gap is a list. */
function listOrRecord(record: LuaRecord) {
  const keys = Object.keys(record).sort((a, b) => Number(a) - Number(b));
  const first = Number(keys[0]);
  const isList = first <= 1 && keys.every((key, index) => Number(key) === first + index);
  return isList ? keys.map((key) => record[key] as LuaValue) : record;
}

interface ParsedTable {
  /** Null when tables are nested too deeply. */
  value: LuaRecord | LuaValue[] | null;
  /** Where reading stopped. */
  end: number;
}

function readTableAt(text: string, start: number): ParsedTable & { whole: boolean } {
  const { length } = text;
  let at = start;
  let tooDeep = false;
  /** Whether everything was read as it was meant, up to the closing brace. */
  let whole = true;

  function skipSeparators() {
    while (at < length) {
      const code = text.charCodeAt(at);
      if (code === CODE.comma || isSpace(code)) at += 1;
      else if (code === CODE.hyphen && text.charCodeAt(at + 1) === CODE.hyphen) {
        const lineEnd = text.indexOf('\n', at);
        at = lineEnd < 0 ? length : lineEnd;
      } else return;
    }
  }

  function quotedText() {
    let value = '';
    at += 1;
    let from = at;
    while (at < length) {
      const code = text.charCodeAt(at);
      if (code === CODE.quote) {
        value += text.slice(from, at);
        at += 1;
        return ownText(value);
      }
      if (code === CODE.backslash) {
        const escaped = text.charAt(at + 1);
        value += text.slice(from, at) + (LINE_BREAKS[escaped] ?? escaped);
        at += 1;
        from = at + 1;
      }
      at += 1;
    }
    whole = false;
    at = length;
    return value + text.slice(from);
  }

  function readValue(depth: number): LuaValue | undefined {
    const first = text.charCodeAt(at);
    if (first === CODE.openBrace) return readTable(depth);
    if (first === CODE.quote) return quotedText();
    const from = at;
    while (at < length) {
      const code = text.charCodeAt(at);
      if (code === CODE.comma || code === CODE.closeBrace) break;
      at += 1;
    }
    const bare = text.slice(from, at).trim();
    if (bare !== '') return bareValue(bare);
    at = from;
    return undefined;
  }

  /** Moves behind the equals sign of a field, if there is one. */
  function passEquals() {
    skipSeparators();
    if (text.charCodeAt(at) !== CODE.equals) return false;
    at += 1;
    skipSeparators();
    return true;
  }

  function nameKey() {
    const from = at;
    while (isNameCharacter(text.charCodeAt(at))) at += 1;
    if (at === from) return null;
    const name = text.slice(from, at);
    if (passEquals()) return name;
    at = from;
    return null;
  }

  function readTable(depth: number): LuaRecord | LuaValue[] {
    // Most tables are plain lists or plain records: a list becomes a record only at the first
    // field that is out of line.
    const list: LuaValue[] = [];
    let record: LuaRecord | null = null;
    let named = false;
    let onlyDigits = true;
    let position = 0;

    if (depth > MAX_DEPTH) {
      tooDeep = true;
      at = length;
      return list;
    }
    at += 1;
    while (true) {
      skipSeparators();
      if (at >= length) {
        whole = false;
        break;
      }
      const code = text.charCodeAt(at);
      if (code === CODE.closeBrace) {
        at += 1;
        break;
      }

      let key: string | null = null;
      if (code === CODE.openBracket) {
        at += 1;
        const from = at;
        if (text.charCodeAt(at) === CODE.quote) key = quotedText();
        const end = text.indexOf(']', at);
        if (end < 0) {
          whole = false;
          at = length;
          break;
        }
        key ??= text.slice(from, end);
        at = end + 1;
        if (!passEquals()) {
          whole = false;
          key = null;
          at = end + 1;
        }
      }
      if (key === null) {
        key = nameKey();
        if (key !== null) named = true;
      }

      const value = readValue(depth + 1);
      if (value === undefined) {
        whole = false;
        break;
      }
      if (key === null) {
        position += 1;
        if (!record && position === list.length + 1) {
          list.push(value);
          continue;
        }
        key = String(position);
      } else if (!record && !named && key === String(list.length + 1)) {
        list.push(value);
        continue;
      }
      if (!record) {
        record = new NewRecord();
        for (const [index, item] of list.entries()) record[index + 1] = item;
      }
      record[key] = value;
      onlyDigits &&= DIGITS.test(key);
    }
    if (!record) return list.length > 0 ? list : new NewRecord();
    return named || !onlyDigits ? record : listOrRecord(record);
  }

  const value = readTable(1);
  return { value: tooDeep ? null : value, end: at, whole };
}

/**
 * Reads the table that begins at an opening brace of Lua source. It knows only what the game writes
 * into its saved files, runs nothing, and makes of malformed text what it can.
 */
export function parseTable(text: string, start: number): ParsedTable {
  const { value, end } = readTableAt(text, start);
  return { value, end };
}

/** What a saved file holds of the addon. */
export interface SavedTable {
  /** Null when there is no such table. */
  table: LuaRecord | null;
  /** False while the game is still writing it: more may follow, also to the last text or number. */
  whole: boolean;
}

export function savedTable(contents: string): SavedTable {
  const start = /BrevaneDB\s*=\s*\{/.exec(contents);
  if (!start) return { table: null, whole: /BrevaneDB\s*=\s*nil\s/.test(contents) };
  const { value, whole } = readTableAt(contents, start.index + start[0].length - 1);
  return { table: isRecord(value) ? (value as LuaRecord) : null, whole };
}

/** The addon's saved table as far as it was written, or null when the file holds none. */
export function parseBrevaneDb(contents: string): LuaRecord | null {
  return savedTable(contents).table;
}
