/**
 * Writes lossless WebP pictures of few colours. They have to be made without a browser, and pictures
 * of plain areas need little of what the format can do.
 *
 * @typedef {{ colour: number, length: number }[]} PixelRow runs of one colour, from left to right
 * @typedef {[red: number, green: number, blue: number]} Colour
 */

/** As many colours as make a code of six bits together with the 24 lengths of a repetition. */
const MOST_COLOURS = 40;
const LENGTHS = 24;
const CODE_BITS = 6;
const COLOUR_TABLE = 3;
/** The order in which the format names how long the code words of a code's own lengths are. */
const LENGTH_ORDER = [17, 18, 0, 1, 2, 3, 4, 5, 16, 6, 7, 8];
const ZEROS = 18;

function bitWriter() {
  /** @type {number[]} */
  const bytes = [];
  let held = 0;
  let count = 0;

  function write(/** @type {number} */ value, /** @type {number} */ bits) {
    for (let bit = 0; bit < bits; bit++) {
      held |= ((value >> bit) & 1) << count++;
      if (count < 8) continue;
      bytes.push(held);
      held = 0;
      count = 0;
    }
  }

  return {
    write,
    /** A code word: its highest bit comes first. */
    code(/** @type {number} */ value, /** @type {number} */ bits) {
      for (let bit = bits - 1; bit >= 0; bit--) write(value >> bit, 1);
    },
    finish() {
      if (count > 0) bytes.push(held);
      return bytes;
    },
  };
}

/** @typedef {ReturnType<typeof bitWriter>} Writer */

/** A code of one or two symbols, which takes no bit or one. */
function simpleCode(/** @type {Writer} */ out, /** @type {number[]} */ ...symbols) {
  out.write(1, 1);
  out.write(symbols.length - 1, 1);
  out.write(1, 1);
  for (const symbol of symbols) out.write(symbol, 8);
}

/**
 * A code whose words all have the same length.
 * @param {Writer} out
 * @param {number} bits
 * @param {number[]} runs how many symbols have a word, how many after them have none, and so on
 */
function evenCode(out, bits, ...runs) {
  out.write(0, 1);
  out.write(LENGTH_ORDER.length - 4, 4);
  for (const symbol of LENGTH_ORDER) out.write(symbol === ZEROS || symbol === bits ? 1 : 0, 3);
  out.write(0, 1);
  for (const [index, length] of runs.entries()) {
    if (index % 2 === 0) {
      for (let symbol = 0; symbol < length; symbol++) out.write(0, 1);
      continue;
    }
    for (let left = length; left > 0; left -= 138) {
      out.write(1, 1);
      out.write(Math.min(left, 138) - 11, 7);
    }
  }
}

/** Each colour is written as what it differs by from the one before. */
function writeColours(/** @type {Writer} */ out, /** @type {Colour[]} */ colours) {
  out.write(0, 1);
  evenCode(out, 8, 256, 24);
  evenCode(out, 8, 256);
  evenCode(out, 8, 256);
  simpleCode(out, 0, 255);
  simpleCode(out, 0);
  let [red, green, blue] = [0, 0, 0];
  for (let index = 0; index < MOST_COLOURS; index++) {
    const colour = colours[index] ?? [0, 0, 0];
    out.code((colour[1] - green) & 255, 8);
    out.code((colour[0] - red) & 255, 8);
    out.code((colour[2] - blue) & 255, 8);
    out.write(index === 0 ? 1 : 0, 1);
    [red, green, blue] = colour;
  }
}

/**
 * Repeats the pixel before, or the row above.
 * @param {Writer} out
 * @param {number} length
 * @param {boolean} above
 */
function repeat(out, length, above) {
  const rest = length - 1;
  const extra = rest < 4 ? 0 : Math.floor(Math.log2(rest)) - 1;
  const prefix = rest < 4 ? rest : 2 * extra + (rest >> extra);
  out.code(MOST_COLOURS + prefix, CODE_BITS);
  out.write(rest & ((1 << extra) - 1), extra);
  out.write(above ? 0 : 1, 1);
}

/**
 * @param {Colour[]} colours
 * @param {PixelRow[]} rows
 * @param {number} width
 */
export function flatWebp(colours, rows, width) {
  const out = bitWriter();
  out.write(0x2f, 8);
  out.write(width - 1, 14);
  out.write(rows.length - 1, 14);
  out.write(0, 4);
  out.write(1, 1);
  out.write(COLOUR_TABLE, 2);
  out.write(MOST_COLOURS - 1, 8);
  writeColours(out, colours);
  out.write(0, 3);
  evenCode(out, CODE_BITS, MOST_COLOURS, 256 - MOST_COLOURS, LENGTHS);
  simpleCode(out, 0);
  simpleCode(out, 0);
  simpleCode(out, 255);
  simpleCode(out, 0, 1);
  let above = '';
  for (const row of rows) {
    const text = JSON.stringify(row);
    if (text === above) {
      repeat(out, width, true);
      continue;
    }
    above = text;
    for (const { colour, length } of row) {
      out.code(colour, CODE_BITS);
      if (length > 1) repeat(out, length - 1, false);
    }
  }
  const data = Buffer.from(out.finish());
  const padding = Buffer.alloc(data.length % 2);
  const head = Buffer.from('RIFF....WEBPVP8L....', 'latin1');
  head.writeUInt32LE(12 + data.length + padding.length, 4);
  head.writeUInt32LE(data.length, 16);
  return Buffer.concat([head, data, padding]);
}
