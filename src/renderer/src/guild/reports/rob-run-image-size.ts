/**
 * Finds the width and height of a picture from its header bytes and refuses sizes that are empty
 * or too large. The entry point makes sure of twelve bytes and picks a reader by the signature;
 * the JPEG and WebP readers rely on that check. Each reader compares lengths before it reads on,
 * because a DataView throws when read past its end, and gives null for a structure it doesn't
 * accept.
 */
export interface ImageSize {
  width: number;
  height: number;
}

export const MAX_SCREENSHOT_BYTES = 12_000_000;
const MAX_SCREENSHOT_PIXELS = 16_000_000;

/** Its message is for the user as it stands. */
export class ScreenshotImportError extends Error {}

const PNG_START = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 13];

function textAt(view: DataView, start: number) {
  return String.fromCharCode(...[0, 1, 2, 3].map((at) => view.getUint8(start + at)));
}

function pngSize(view: DataView): ImageSize | null {
  // The signature takes 8 bytes and the whole IHDR chunk 25: length, type, 13 bytes of content and
  // a checksum.
  if (view.byteLength < 33 || textAt(view, 12) !== 'IHDR') return null;
  return { width: view.getUint32(16), height: view.getUint32(20) };
}

/** The frame of a JPEG has to be described before its picture begins. */
export function jpegSize(view: DataView): ImageSize | null {
  const end = view.byteLength;
  let at = 2;
  while (at + 4 <= end) {
    if (view.getUint8(at) !== 0xff) return null;
    // Fill bytes of 0xff may stand before a marker, so this stops at the first other byte.
    while (at < end && view.getUint8(at) === 0xff) at += 1;
    if (at + 3 > end) return null;
    const marker = view.getUint8(at);
    if (marker === 0xd9 || marker === 0xda) return null;
    const segment = at + 1;
    const length = view.getUint16(segment);
    if (length < 2 || segment + length > end) return null;
    // These three lie within the range of frame markers but describe no frame; 0xc4, for one,
    // holds Huffman tables.
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (isFrame) {
      if (length < 11) return null;
      return { width: view.getUint16(segment + 5), height: view.getUint16(segment + 3) };
    }
    at = segment + length;
  }
  return null;
}

function uint24(view: DataView, at: number) {
  return view.getUint16(at, true) | (view.getUint8(at + 2) << 16);
}

function lossyFrame(view: DataView, at: number, length: number): ImageSize | null {
  // Only a key frame carries the size. Its start code follows a tag of three bytes and is compared
  // in little-endian order. The top two bits of each size are for scaling, so 0x4280 masks to 640.
  const isKeyFrame = length >= 10 && uint24(view, at + 3) === 0x2a019d;
  if (!isKeyFrame) return null;
  return {
    width: view.getUint16(at + 6, true) & 0x3fff,
    height: view.getUint16(at + 8, true) & 0x3fff,
  };
}

function losslessFrame(view: DataView, at: number, length: number): ImageSize | null {
  if (length < 5 || view.getUint8(at) !== 0x2f) return null;
  const bits = view.getUint32(at + 1, true);
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
}

const WEBP_FRAMES: Record<string, typeof lossyFrame> = {
  'VP8 ': lossyFrame,
  VP8L: losslessFrame,
};

/** The size of a still WebP picture. */
export function webpSize(view: DataView): ImageSize | null {
  const end = view.byteLength;
  // The RIFF length leaves out its own first eight bytes, so a file that is cut short or has
  // something behind it is refused.
  if (view.getUint32(4, true) + 8 !== end) return null;
  let canvas: ImageSize | null = null;
  let frame: ImageSize | null = null;
  let at = 12;
  while (at + 8 <= end) {
    const type = textAt(view, at);
    const length = view.getUint32(at + 4, true);
    const start = at + 8;
    if (start + length > end || type === 'ANIM' || type === 'ANMF') return null;
    const frameSize = Object.hasOwn(WEBP_FRAMES, type) && WEBP_FRAMES[type];
    if (type === 'VP8X') {
      const isAnimated = length === 10 && (view.getUint8(start) & 2) !== 0;
      if (at !== 12 || length !== 10 || isAnimated) return null;
      canvas = { width: uint24(view, start + 4) + 1, height: uint24(view, start + 7) + 1 };
    } else if (frameSize) {
      // A second picture gives null just as an unreadable one does, and either ends the reading.
      frame = frame ? null : frameSize(view, start, length);
      if (!frame) return null;
    }
    // Chunks start at even offsets: a length of 5 moves on by 6.
    at = start + length + (length % 2);
  }
  // A canvas without a picture fails here too, since its width never equals undefined.
  const fits = !canvas || (canvas.width === frame?.width && canvas.height === frame.height);
  return fits ? frame : null;
}

/** Reads the size from the head of a PNG, JPEG or still WebP file, without decoding it. */
export function robRunImageSize(bytes: Uint8Array): ImageSize | null {
  if (bytes.length < 12) return null;
  // The bytes may be a window into a larger buffer; without the offset, reading would start at
  // that buffer's beginning.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (PNG_START.every((byte, at) => bytes[at] === byte)) return pngSize(view);
  if (view.getUint16(0) === 0xffd8) return jpegSize(view);
  return textAt(view, 0) === 'RIFF' && textAt(view, 8) === 'WEBP' ? webpSize(view) : null;
}

export function requireScreenshotSize({ width, height }: ImageSize): void {
  // Only the product is limited, so 8000 by 2000 passes just as 4000 by 4000 does.
  if (width === 0 || height === 0 || width * height > MAX_SCREENSHOT_PIXELS) {
    throw new ScreenshotImportError("Choose a smaller screenshot or crop it to What's New.");
  }
}
