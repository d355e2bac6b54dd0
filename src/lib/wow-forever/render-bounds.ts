const SAMPLE_WIDTH = 160;
const SAMPLE_HEIGHT = 120;
/** Above this alpha, a pixel belongs to the figure and not to its shadow. */
const OPAQUE = 40;

/** Where the figure stands in its picture, in shares of the picture's height. */
interface RenderBounds {
  top: number;
  bottom: number;
}

const USUAL_BOUNDS: RenderBounds = { top: 0.3, bottom: 0.83 };

/** In shares of the stage's height: where the figure stands, and how much of it the figure fills. */
const FEET = 0.925;
const FILL = 0.86;
const SCALE = 1.38;

export function opaqueBounds(pixels: Uint8ClampedArray): RenderBounds | null {
  const isFigure = (row: number) => {
    for (let column = 0; column < SAMPLE_WIDTH; column += 1) {
      if (pixels[(row * SAMPLE_WIDTH + column) * 4 + 3]! > OPAQUE) return true;
    }
    return false;
  };
  const rows = Array.from({ length: SAMPLE_HEIGHT }, (_, row) => row).filter(isFigure);
  const [first = 0] = rows;
  const last = rows.at(-1) ?? 0;
  return last > first ? { top: first / SAMPLE_HEIGHT, bottom: (last + 1) / SAMPLE_HEIGHT } : null;
}

/** Null when the picture can't be had, or its server keeps pages from reading it. */
export async function measureRenderBounds(address: string): Promise<RenderBounds | null> {
  try {
    const picture = new Image();
    picture.crossOrigin = 'anonymous';
    picture.src = address;
    await picture.decode();
    const canvas = document.createElement('canvas');
    canvas.width = SAMPLE_WIDTH;
    canvas.height = SAMPLE_HEIGHT;
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return null;
    context.drawImage(picture, 0, 0, SAMPLE_WIDTH, SAMPLE_HEIGHT);
    return opaqueBounds(context.getImageData(0, 0, SAMPLE_WIDTH, SAMPLE_HEIGHT).data);
  } catch {
    return null;
  }
}

/** Puts every figure on the same line and gives it the same height, whatever its picture's frame. */
export function renderPlacement(measured: RenderBounds | null | undefined) {
  const fits =
    measured && measured.top >= 0 && measured.bottom <= 1 && measured.bottom > measured.top;
  const { top, bottom } = fits ? measured : USUAL_BOUNDS;
  const height = Math.min(SCALE, FILL / (bottom - top));
  return { top: FEET - bottom * height, height };
}
