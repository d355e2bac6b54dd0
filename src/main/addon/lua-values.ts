export type LuaData =
  | null
  | undefined
  | boolean
  | number
  | string
  | readonly LuaData[]
  | { readonly [key: string]: LuaData };

const LUA_KEY = /^[A-Za-z_][A-Za-z0-9_]*$/;
const ESCAPES: Record<string, string> = { '\\': '\\\\', '"': '\\"', '\r': '\\r', '\n': '\\n' };
const LONE_SURROGATE = /\p{Surrogate}/gu;

/** A text as Lua source, to the last character. */
export function luaStringWithNul(text: string): string {
  // Half a character would be written as the replacement sign, and the file never equal its text.
  const whole = text.replace(LONE_SURROGATE, '\ufffd');
  return `"${whole.replace(/[\\"\r\n]/g, (character) => ESCAPES[character] ?? '')}"`;
}

export function luaString(text: string): string {
  return luaStringWithNul(text.replaceAll('\0', ''));
}

function luaField([key, value]: [string, LuaData]) {
  if (!LUA_KEY.test(key)) throw new Error(`Invalid Lua key ${key}.`);
  return `${key} = ${luaValue(value)}`;
}

export function luaValue(value: LuaData): string {
  if (value === null || value === undefined) return 'nil';
  if (typeof value === 'string') return luaString(value);
  if (typeof value === 'boolean') return String(value);
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new Error('Not a finite number.');
    return String(value);
  }
  const items = Array.isArray(value) ? value.map(luaValue) : Object.entries(value).map(luaField);
  return items.length > 0 ? `{ ${items.join(', ')} }` : '{}';
}

/** A list with a line for each of its rows. */
export function luaRows(name: string, rows: readonly LuaData[]): string[] {
  if (rows.length === 0) return [`\t${name} = {},`];
  return [`\t${name} = {`, ...rows.map((row) => `\t\t${luaValue(row)},`), '\t},'];
}
