/*
 * Builds tiny PNG, JPEG and WebP files byte by byte and checks the size read from them, or null
 * where their structure is refused. Number helpers for both byte orders feed the builders of
 * segments and chunks, and these feed the builders of whole files. The files hold headers without
 * real picture data. A last test covers the limit on the size itself.
 */
import { expect, test } from 'vitest';
import { requireScreenshotSize, robRunImageSize } from './rob-run-image-size';

const text = (letters: string) => [...letters].map((letter) => letter.charCodeAt(0));
/**
 * Lowest byte first: 640 in two bytes becomes 128, 2.
 */
const little = (value: number, bytes: number) =>
  Array.from({ length: bytes }, (_, at) => Math.floor(value / 256 ** at) % 256);
const big = (value: number, bytes: number) => little(value, bytes).reverse();

/**
 * Comes to exactly 33 bytes, the least that is accepted, so the case cut to 32 fails by one byte.
 */
function png(width: number, height: number) {
  const start = [0x89, ...text('PNG\r\n\x1a\n'), ...big(13, 4), ...text('IHDR')];
  return [...start, ...big(width, 4), ...big(height, 4), 8, 6, 0, 0, 0, 0, 0, 0, 0];
}

/**
 * The length counts its own two bytes but not the marker, hence the + 2.
 */
const segment = (marker: number, ...content: number[]) => [
  0xff,
  marker,
  ...big(content.length + 2, 2),
  ...content,
];
const frame = (marker: number) =>
  segment(marker, 8, ...big(480, 2), ...big(640, 2), 3, 1, 0x11, 0, 0);
/**
 * The reader wants four bytes ahead of it, so the zeros let it get as far as the end marker.
 */
const jpeg = (...segments: number[][]) => [0xff, 0xd8, ...segments.flat(), 0xff, 0xd9, 0, 0, 0, 0];

/**
 * Content of odd length gets a padding byte that the length leaves out: the note of 3 bytes takes
 * 8 + 3 + 1 = 12.
 */
const chunk = (type: string, content: number[]) => [
  ...text(type),
  ...little(content.length, 4),
  ...content,
  ...(content.length % 2 ? [0] : []),
];
function webp(...chunks: number[][]) {
  const body = [...text('WEBP'), ...chunks.flat()];
  return [...text('RIFF'), ...little(body.length, 4), ...body];
}
/**
 * The extra 0x4000 lies above the 14 bits of the width and has to be masked off by the reader.
 */
const lossy = chunk('VP8 ', [
  0,
  0,
  0,
  0x9d,
  1,
  0x2a,
  ...little(640 | 0x4000, 2),
  ...little(480, 2),
]);
/**
 * Width and height are each stored less one, in 14 bits.
 */
const lossless = chunk('VP8L', [0x2f, ...little(639 + 479 * 2 ** 14, 4)]);
const canvas = (width: number, flags = 0) =>
  chunk('VP8X', [flags, 0, 0, 0, ...little(width - 1, 3), ...little(479, 3)]);
const note = chunk('EXIF', [1, 2, 3]);

const SIZE = { width: 640, height: 480 };

test.each([
  ['PNG', png(640, 480), SIZE],
  ['PNG cut short', png(640, 480).slice(0, 32), null],
  ['JPEG', jpeg(segment(0xe0, 1, 2), frame(0xc0)), SIZE],
  ['progressive JPEG after a fill byte', jpeg([0xff], frame(0xc2)), SIZE],
  ['JPEG whose picture starts first', jpeg(segment(0xda, 1, 2), frame(0xc0)), null],
  ['JPEG with tables only', jpeg(frame(0xc4)), null],
  ['JPEG with a segment past its end', jpeg([0xff, 0xe0, 0xff, 0xff]), null],
  ['lossy WebP', webp(lossy), SIZE],
  ['lossless WebP with a note', webp(lossless, note), SIZE],
  ['WebP with a canvas', webp(canvas(640), note, lossy), SIZE],
  ['WebP whose canvas differs', webp(canvas(641), lossy), null],
  ['WebP whose canvas comes late', webp(lossy, canvas(640)), null],
  ['WebP with two pictures', webp(lossy, lossless), null],
  ['WebP without a picture', webp(canvas(640)), null],
  ['animated WebP', webp(canvas(640, 2), lossy), null],
  ['WebP with an animation', webp(canvas(640), chunk('ANIM', [0, 0]), lossy), null],
  ['WebP with something behind it', [...webp(lossy), 0, 0], null],
  ['GIF', text('GIF89a, a long one'), null],
  ['nothing', [], null],
])('the size of a %s', (_, bytes, size) => {
  expect(robRunImageSize(Uint8Array.from(bytes))).toEqual(size);
});

// 4000 by 4000 is exactly 16,000,000 pixels and still passes; one more column makes 16,004,000.
test.each([
  [4000, 4000, false],
  [4001, 4000, true],
  [0, 10, true],
])('a picture of %i by %i is refused: %s', (width, height, refused) => {
  const check = () => requireScreenshotSize({ width, height });
  if (refused) expect(check).toThrow("Choose a smaller screenshot or crop it to What's New.");
  else check();
});
