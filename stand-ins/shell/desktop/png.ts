/*
 * Reads, writes and resizes PNG files with nothing but zlib. decodePng unpacks a file into RGBA
 * bytes, scalePixels averages those into another size, and encodePng packs them up again. pngSize
 * looks only at the start of the file and is also decodePng's first check.
 */
import { crc32, deflateSync, inflateSync } from 'node:zlib';

export interface Pixels {
  width: number;
  height: number;
  /** Four bytes for each pixel: red, green, blue, alpha. */
  rgba: Uint8Array;
}

const SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
/**
 * Samples for each pixel by PNG color type: 0 gray, 2 RGB, 3 palette index, 4 gray with alpha, 6
 * RGBA.
 */
const CHANNELS: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };

export function pngSize(png: Buffer) {
  // The size ends at byte 24: 8 bytes of signature, 4 of chunk length, 4 of chunk type, then width
  // and height.
  if (png.length < 24 || !png.subarray(0, 8).equals(SIGNATURE)) return null;
  return { width: png.readUInt32BE(16), height: png.readUInt32BE(20) };
}

/** The pixels of a PNG with 8 bits for each channel and no interlacing; null for any other file. */
export function decodePng(png: Buffer): Pixels | null {
  const size = pngSize(png);
  const channels = CHANNELS[png[25] ?? -1];
  if (!size || !channels || png[24] !== 8 || png[28] !== 0) return null;
  const { width, height } = size;
  const parts: Buffer[] = [];
  let palette = Buffer.alloc(0);
  let alphas = Buffer.alloc(0);
  for (let at = 8; at + 8 <= png.length; ) {
    const length = png.readUInt32BE(at);
    const type = png.toString('latin1', at + 4, at + 8);
    const data = png.subarray(at + 8, at + 8 + length);
    // The IDAT chunks are pieces of one zlib stream, so they are joined before inflating.
    if (type === 'IDAT') parts.push(data);
    if (type === 'PLTE') palette = Buffer.from(data);
    if (type === 'tRNS') alphas = Buffer.from(data);
    // Besides its data, a chunk has 12 bytes: length, type and checksum, 4 each.
    at += length + 12;
  }
  const raw = inflateSync(Buffer.concat(parts));
  const stride = width * channels;
  const lines = new Uint8Array(stride * height);
  for (let y = 0; y < height; y++) {
    // Each line starts with a byte that names its filter, hence stride + 1.
    const filter = raw[y * (stride + 1)];
    for (let x = 0; x < stride; x++) {
      const left = x >= channels ? (lines[y * stride + x - channels] ?? 0) : 0;
      const up = y > 0 ? (lines[(y - 1) * stride + x] ?? 0) : 0;
      const corner = y > 0 && x >= channels ? (lines[(y - 1) * stride + x - channels] ?? 0) : 0;
      // Paeth picks the neighbor nearest to this guess: left 50, up 60 and corner 40 give 70, with
      // distances 20, 10 and 30, so up is taken.
      const guess = left + up - corner;
      const [toLeft, toUp, toCorner] = [left, up, corner].map((near) => Math.abs(guess - near)) as [
        number,
        number,
        number,
      ];
      const paeth = toLeft <= toUp && toLeft <= toCorner ? left : toUp <= toCorner ? up : corner;
      const added = [0, left, up, (left + up) >> 1, paeth][filter ?? 0] ?? 0;
      // The array keeps the low 8 bits, which is the wrapping that PNG filters count on: 200 + 100
      // is stored as 44.
      lines[y * stride + x] = (raw[y * (stride + 1) + 1 + x] ?? 0) + added;
    }
  }
  const rgba = new Uint8Array(width * height * 4);
  for (let pixel = 0; pixel < width * height; pixel++) {
    const [one = 0, two = 0, three = 0, four = 255] = lines.subarray(
      pixel * channels,
      (pixel + 1) * channels,
    );
    const color =
      png[25] === 3
        ? [...palette.subarray(one * 3, one * 3 + 3), alphas[one] ?? 255]
        : channels < 3
          ? [one, one, one, channels === 2 ? two : 255]
          : [one, two, three, four];
    rgba.set(color, pixel * 4);
  }
  return { width, height, rgba };
}

export function encodePng({ width, height, rgba }: Pixels) {
  // The zeros from alloc leave filter 0, no filtering, at the start of each line; the pixels go in
  // one byte later.
  const raw = Buffer.alloc((width * 4 + 1) * height);
  for (let y = 0; y < height; y++) {
    raw.set(rgba.subarray(y * width * 4, (y + 1) * width * 4), y * (width * 4 + 1) + 1);
  }
  const chunk = (type: string, data: Buffer) => {
    const named = Buffer.concat([Buffer.from(type, 'latin1'), data]);
    const frame = Buffer.alloc(8);
    frame.writeUInt32BE(data.length, 0);
    // The checksum covers the type and the data, but not the length.
    frame.writeUInt32BE(crc32(named), 4);
    return Buffer.concat([frame.subarray(0, 4), named, frame.subarray(4)]);
  };
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // 8 bits for each channel and color type 6, RGBA; the three bytes after them stay 0, so there is
  // no interlacing.
  header.set([8, 6], 8);
  const parts = [
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(raw)),
    chunk('IEND', Buffer.alloc(0)),
  ];
  return Buffer.concat([SIGNATURE, ...parts]);
}

/** Each new pixel is the mean of those that it covers. */
export function scalePixels(from: Pixels, width: number, height: number): Pixels {
  const rgba = new Uint8Array(width * height * 4);
  for (let y = 0; y < height; y++) {
    const top = Math.floor((y * from.height) / height);
    // Takes at least one row, so enlarging repeats rows. Shrinking 5 rows to 2 takes rows 0 to 1,
    // then 2 to 4.
    const bottom = Math.max(top + 1, Math.floor(((y + 1) * from.height) / height));
    for (let x = 0; x < width; x++) {
      const left = Math.floor((x * from.width) / width);
      const right = Math.max(left + 1, Math.floor(((x + 1) * from.width) / width));
      const sum = [0, 0, 0, 0] as [number, number, number, number];
      for (let row = top; row < bottom; row++) {
        for (let column = left; column < right; column++) {
          const at = (row * from.width + column) * 4;
          const alpha = from.rgba[at + 3] ?? 0;
          // Colors are weighted by alpha, so clear pixels don't tint the result: opaque red beside
          // clear black gives red 255 with alpha 128.
          sum[0] += (from.rgba[at] ?? 0) * alpha;
          sum[1] += (from.rgba[at + 1] ?? 0) * alpha;
          sum[2] += (from.rgba[at + 2] ?? 0) * alpha;
          sum[3] += alpha;
        }
      }
      const [red, green, blue, alpha] = sum;
      const count = (bottom - top) * (right - left);
      rgba.set(
        [red / (alpha || 1), green / (alpha || 1), blue / (alpha || 1), alpha / count].map(
          Math.round,
        ),
        (y * width + x) * 4,
      );
    }
  }
  return { width, height, rgba };
}
