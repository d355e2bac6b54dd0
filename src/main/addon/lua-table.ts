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

function unquoted(key: string) {
  return key.startsWith('"') && key.endsWith('"') ? key.slice(1, -1) : key;
}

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

/**
 * Reads the table that begins at an opening brace of Lua source, and tells where reading stopped.
 * It knows only what the game writes into its saved files, runs nothing, and makes of malformed
 * text what it can. The value is null when tables are nested too deeply.
 */
export function parseTable(
  text: string,
  start: number,
): { value: LuaRecord | LuaValue[] | null; end: number } {
  const { length } = text;
  let at = start;
  let tooDeep = false;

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
        return value;
      }
      if (code === CODE.backslash) {
        value += text.slice(from, at);
        from = at + 1;
        at += 1;
      }
      at += 1;
    }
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
      if (at >= length) break;
      const code = text.charCodeAt(at);
      if (code === CODE.closeBrace) {
        at += 1;
        break;
      }

      let key: string | null = null;
      if (code === CODE.openBracket) {
        const end = text.indexOf(']', at);
        if (end < 0) {
          at = length;
          break;
        }
        key = unquoted(text.slice(at + 1, end));
        at = end + 1;
        if (!passEquals()) {
          key = null;
          at = end + 1;
        }
      }
      if (key === null) {
        key = nameKey();
        if (key !== null) named = true;
      }

      const value = readValue(depth + 1);
      if (value === undefined) break;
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
  return { value: tooDeep ? null : value, end: at };
}

/** The addon's saved table, or null when the file holds none. */
export function parseBrevaneDb(contents: string): LuaRecord | null {
  const start = /BrevaneDB\s*=\s*\{/.exec(contents);
  if (!start) return null;
  const { value } = parseTable(contents, start.index + start[0].length - 1);
  return isRecord(value) ? (value as LuaRecord) : null;
}
