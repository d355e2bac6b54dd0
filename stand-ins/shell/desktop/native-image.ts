/*
 * Holds pictures as PNG bytes and works out sizes and resized copies through ./png. Bytes without
 * a readable PNG header, or a file that can't be read, become an empty image rather than an error.
 */
import { readFileSync } from 'node:fs';
import type Electron from 'electron';
import { decodePng, encodePng, pngSize, scalePixels } from './png';

type RealImage = Pick<Electron.NativeImage, 'isEmpty' | 'toPNG' | 'getSize'>;

/** A picture, kept as the PNG file it came from. */
export class ShellImage implements RealImage {
  readonly #png: Buffer;
  readonly #scale: number;

  constructor(png: Buffer, scale = 1) {
    this.#png = pngSize(png) ? png : Buffer.alloc(0);
    this.#scale = scale;
  }

  isEmpty() {
    return this.#png.length === 0;
  }

  toPNG(_options?: Electron.ToPNGOptions) {
    // A copy, so that a caller who changes the bytes can't alter this image.
    return Buffer.from(this.#png);
  }

  getSize(_scaleFactor?: number) {
    const { width, height } = pngSize(this.#png) ?? { width: 0, height: 0 };
    return { width: Math.round(width / this.#scale), height: Math.round(height / this.#scale) };
  }

  resize({ width, height }: Electron.ResizeOptions) {
    const pixels = decodePng(this.#png);
    const size = this.getSize();
    const wide = Math.round(width ?? ((height ?? 0) * size.width) / size.height);
    // A missing side follows from the other in the same proportions: a 200 by 100 image resized to
    // width 50 gets height 50 * 100 / 200 = 25.
    const high = Math.round(height ?? ((width ?? 0) * size.height) / size.width);
    if (!pixels || wide < 1 || high < 1) return new ShellImage(Buffer.alloc(0));
    return new ShellImage(encodePng(scalePixels(pixels, wide, high)));
  }
}

export const nativeImage = {
  createEmpty: () => new ShellImage(Buffer.alloc(0)),
  createFromPath(path: string) {
    try {
      return new ShellImage(readFileSync(path));
    } catch {
      return new ShellImage(Buffer.alloc(0));
    }
  },
  createFromBuffer: (buffer: Buffer, options: Electron.CreateFromBufferOptions = {}) =>
    new ShellImage(buffer, options.scaleFactor),
};
