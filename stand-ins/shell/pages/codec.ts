/** How values that can't be copied (functions, promises) travel between the two worlds of a page. */
export interface CodecHooks {
  /** A stand-in for the value, or null when it is to be copied. */
  replace(value: object): [kind: string, id: number] | null;
  /**
   * Gets the kind and id that replace returned on the encoding side.
   */
  revive(kind: string, id: number): unknown;
}

export interface Codec {
  encode(value: unknown): string;
  decode(text: string): unknown;
}

/** How a text begins that holds nothing but JSON. */
export const PLAIN = 'j';

/**
 * Values as text, with what a structured clone keeps and JSON loses: undefined, dates, maps, sets,
 * binary data, shared and circular references. Its source also runs inside pages, so it may use
 * nothing from outside its own body.
 */
export function createCodec(hooks?: CodecHooks): Codec {
  // A simple value as it is, or a list that begins with a tag. What follows the tag are texts, or
  // places of other nodes.
  type Node = string | number | boolean | null | (string | number)[];
  // These have no node of their own but a negative place: undefined is -1, NaN -2, and so on to -5
  // for -0. Both directions count by this order.
  const SPECIAL = [undefined, Number.NaN, Infinity, -Infinity, -0];
  // Goes by the built-in tag, so it also knows a Date or Map from another realm, where instanceof
  // fails.
  const nameOf = (value: unknown) => Object.prototype.toString.call(value).slice(8, -1);

  function toBase64(bytes: Uint8Array) {
    if (typeof Buffer === 'function') {
      return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64');
    }
    let text = '';
    // In steps of 32768 bytes, because each byte becomes an argument and engines limit how many a
    // call can take.
    for (let at = 0; at < bytes.length; at += 0x8000) {
      text += String.fromCharCode(...bytes.subarray(at, at + 0x8000));
    }
    return btoa(text);
  }

  function fromBase64(text: string) {
    // The copy gets a buffer of exactly its own size. Node may cut a small Buffer from a larger
    // pool, and revive uses the whole buffer behind these bytes.
    if (typeof Buffer === 'function') return new Uint8Array(Buffer.from(text, 'base64'));
    const binary = atob(text);
    const bytes = new Uint8Array(binary.length);
    for (let at = 0; at < bytes.length; at++) bytes[at] = binary.charCodeAt(at);
    return bytes;
  }

  /** Whether JSON keeps this value whole, which is nearly always so and much faster. */
  function isPlain(value: unknown, depth = 0): boolean {
    if (value === null || typeof value === 'string' || typeof value === 'boolean') return true;
    // JSON would write NaN and the infinities as null, and -0 as 0.
    if (typeof value === 'number') return Number.isFinite(value) && !Object.is(value, -0);
    // The depth limit also ends the walk through a circle, which then takes the slower path.
    if (typeof value !== 'object' || depth > 64) return false;
    if (Array.isArray(value)) {
      for (let at = 0; at < value.length; at++) if (!isPlain(value[at], depth + 1)) return false;
      return true;
    }
    const prototype = Object.getPrototypeOf(value);
    // Passes objects without a prototype or with one that has none above it, such as
    // Object.prototype of any realm. Class instances fail here.
    if (prototype !== null && Object.getPrototypeOf(prototype) !== null) return false;
    if (nameOf(value) !== 'Object') return false;
    for (const key of Object.keys(value)) {
      if (key === '__proto__' || key === 'toJSON') return false;
      if (!isPlain((value as Record<string, unknown>)[key], depth + 1)) return false;
    }
    return true;
  }

  // Turns a value into a flat list of nodes that refer to each other by index. For { a: undefined
  // } the text is [0,[["object","a",-1]]]: the root is node 0, and its entry "a" points to the
  // special value -1.
  function flatten(root: unknown) {
    const nodes: Node[] = [];
    const places = new Map<unknown, number>();

    function add(value: unknown): number {
      // Looked up before the places, since a Map takes -0 and 0 for the same key.
      const special = SPECIAL.findIndex((known) => Object.is(known, value));
      if (special >= 0) return -1 - special;
      const known = places.get(value);
      if (known !== undefined) return known;
      // The place is reserved and recorded before the contents are visited, so that a circle
      // leading back here finds its number instead of recursing forever.
      const place = nodes.push(null) - 1;
      places.set(value, place);
      nodes[place] = node(value);
      return place;
    }

    function node(value: unknown): Node {
      if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
      if (typeof value === 'number') return value;
      if (typeof value === 'bigint') return ['bigint', String(value)];
      // The hooks are asked before the type is examined. A function or symbol that they don't
      // replace ends in the error below.
      const replaced =
        typeof value === 'object' || typeof value === 'function' ? hooks?.replace(value) : null;
      if (replaced) return ['hook', ...replaced];
      if (typeof value !== 'object') {
        const error = new Error('An object could not be cloned.');
        error.name = 'DataCloneError';
        throw error;
      }
      if (Array.isArray(value)) return ['array', ...value.map(add)];
      if (ArrayBuffer.isView(value)) {
        const bytes = new Uint8Array(value.buffer, value.byteOffset, value.byteLength);
        return ['view', nameOf(value), toBase64(bytes)];
      }
      if (value instanceof Error || nameOf(value) === 'Error') {
        const { name, message, stack } = value as Error;
        // Between the two worlds of a page only the message arrives.
        if (hooks) return ['error', 'Error', String(message), ''];
        return ['error', String(name), String(message), String(stack ?? '')];
      }
      switch (nameOf(value)) {
        case 'Date':
          // The time goes through add because an invalid date has NaN, which JSON would turn into
          // null.
          return ['date', add((value as Date).getTime())];
        case 'Map':
          // Flattened by one level only: key, value, key, value. Keys that are arrays themselves
          // stay whole.
          return ['map', ...[...(value as Map<unknown, unknown>)].flat().map(add)];
        case 'Set':
          return ['set', ...[...(value as Set<unknown>)].map(add)];
        case 'ArrayBuffer':
          return ['buffer', toBase64(new Uint8Array(value as ArrayBuffer))];
        case 'RegExp':
          return ['regexp', (value as RegExp).source, (value as RegExp).flags];
      }
      // Whatever is left becomes a record of its own enumerable string keys, so a class instance
      // loses its prototype.
      return ['object', ...Object.entries(value).flatMap(([key, entry]) => [key, add(entry)])];
    }

    return JSON.stringify([add(root), nodes]);
  }

  function revive(text: string) {
    const [root, nodes] = JSON.parse(text) as [number, Node[]];
    const values: unknown[] = [];
    const done: boolean[] = [];

    function at(place: number): unknown {
      if (place < 0) return SPECIAL[-1 - place];
      if (done[place]) return values[place];
      // Marked before the value is built. Containers are kept while still empty and filled
      // afterwards, so a circle gets the very object that is being filled.
      done[place] = true;
      const node = nodes[place] as Node;
      if (!Array.isArray(node)) {
        values[place] = node;
        return node;
      }
      const [tag, ...rest] = node;
      // Two typed views of the same list, so the indexes agree: a hook has its kind at 0 and its
      // id at 1.
      const texts = rest as string[];
      const places = rest as number[];
      const keep = <T>(value: T): T => {
        values[place] = value;
        return value;
      };
      switch (tag) {
        case 'bigint':
          return keep(BigInt(texts[0] as string));
        case 'hook':
          return keep(hooks?.revive(texts[0] as string, places[1] as number));
        case 'array': {
          const list = keep([] as unknown[]);
          for (const item of places) list.push(at(item));
          return list;
        }
        case 'view': {
          const bytes = fromBase64(texts[1] as string);
          // The constructor is found by its name among the globals; if this world has none, the
          // bare bytes are returned. A Node Buffer is tagged Uint8Array and comes back as one.
          const Type = (
            globalThis as unknown as Record<string, new (buffer: ArrayBuffer) => unknown>
          )[texts[0] as string];
          return keep(Type ? new Type(bytes.buffer) : bytes);
        }
        case 'error': {
          const error = keep(new Error(texts[1]));
          if (texts[0] !== 'Error') error.name = texts[0] as string;
          // Errors that went through hooks carry no stack, and keep the one made here.
          if (texts[2]) error.stack = texts[2];
          return error;
        }
        case 'date':
          return keep(new Date(at(places[0] as number) as number));
        case 'map': {
          const map = keep(new Map<unknown, unknown>());
          for (let index = 0; index < places.length; index += 2) {
            map.set(at(places[index] as number), at(places[index + 1] as number));
          }
          return map;
        }
        case 'set': {
          const set = keep(new Set<unknown>());
          for (const item of places) set.add(at(item));
          return set;
        }
        case 'buffer':
          return keep(fromBase64(texts[0] as string).buffer);
        case 'regexp':
          return keep(new RegExp(texts[0] as string, texts[1]));
      }
      const record = keep({} as Record<string, unknown>);
      for (let index = 0; index < rest.length; index += 2) {
        // Defined rather than assigned, so that a key "__proto__" stays an ordinary key.
        Object.defineProperty(record, texts[index] as string, {
          value: at(places[index + 1] as number),
          configurable: true,
          enumerable: true,
          writable: true,
        });
      }
      return record;
    }

    return at(root);
  }

  return {
    // The first letter tells decode which form follows: { a: 1 } becomes j{"a":1}, and undefined
    // becomes g[-1,[]]. The letter is written out because the constant outside doesn't exist where
    // this source runs in a page.
    encode: (value) => (isPlain(value) ? `j${JSON.stringify(value)}` : `g${flatten(value)}`),
    decode: (text) => (text[0] === 'j' ? JSON.parse(text.slice(1)) : revive(text.slice(1))),
  };
}
