import { motionReduced } from '../../hud/use-overlay-appearance';
import { type MapFrame, type MapPoint, movedFrame, zoomedFrame } from './spawn-map-frame';

const TRAVEL_MS = 280;
const WHEEL_SPEED = 0.0015;

interface MapCanvasOptions {
  image: string;
  size: { width: number; height: number };
  points: readonly MapPoint[];
  frame: MapFrame;
  onImageFailed: () => void;
}

function between(from: MapFrame, to: MapFrame, share: number): MapFrame {
  const mix = (side: keyof MapFrame) => from[side] + (to[side] - from[side]) * share;
  return { x: mix('x'), y: mix('y'), width: mix('width'), height: mix('height') };
}

/** One spawn, drawn once and copied to every place: thousands of them move at full speed. */
function dot(side: number, colour: string) {
  const radius = side / 90;
  const outline = side / 400;
  const width = Math.ceil(2 * radius + outline) + 2;
  const picture = new OffscreenCanvas(width, width);
  const context = picture.getContext('2d')!;
  context.beginPath();
  context.arc(width / 2, width / 2, radius, 0, 2 * Math.PI);
  context.fillStyle = colour;
  context.fill();
  context.strokeStyle = '#fff';
  context.lineWidth = outline;
  context.stroke();
  return picture.transferToImageBitmap();
}

/**
 * Draws a map with its spawns. It can be dragged and zoomed, and is drawn anew only when something
 * has changed.
 */
export function openMapCanvas(canvas: HTMLCanvasElement, options: MapCanvasOptions) {
  const { size, points } = options;
  const context = canvas.getContext('2d')!;
  const picture = new Image();
  const ending = new AbortController();
  const { signal } = ending;
  let frame = options.frame;
  let travel: { from: MapFrame; to: MapFrame; startedAt: number } | null = null;
  let spawn: ImageBitmap | null = null;
  let drawing: number | undefined;
  /** The spot of the map that the pointer holds. */
  let held: MapPoint | null = null;

  /** Device pixels to one unit of the map, and where the map's origin lies on the canvas. */
  function projection() {
    const { x, y, width, height } = frame;
    const scale = Math.min(canvas.width / width, canvas.height / height);
    return {
      scale,
      left: (canvas.width - width * scale) / 2 - x * scale,
      top: (canvas.height - height * scale) / 2 - y * scale,
    };
  }

  /** What of the map lies under the pointer, also in a window that is drawn larger than designed. */
  function spotUnder({ clientX, clientY }: MouseEvent): MapPoint {
    const box = canvas.getBoundingClientRect();
    const pixels = canvas.width / box.width;
    const { scale, left, top } = projection();
    return [
      ((clientX - box.left) * pixels - left) / scale,
      ((clientY - box.top) * pixels - top) / scale,
    ];
  }

  function step(now: number) {
    if (!travel) return;
    const share = Math.min(1, Math.max(0, now - travel.startedAt) / TRAVEL_MS);
    frame = between(travel.from, travel.to, 1 - (1 - share) ** 3);
    if (share === 1) travel = null;
    else redraw();
  }

  function draw(now: number) {
    drawing = undefined;
    step(now);
    const { width, height } = canvas;
    context.clearRect(0, 0, width, height);
    if (!picture.complete || picture.naturalWidth === 0 || width === 0 || height === 0) return;
    const { scale, left, top } = projection();
    context.drawImage(picture, left, top, size.width * scale, size.height * scale);
    spawn ??= dot(Math.min(width, height), getComputedStyle(canvas).color);
    const half = spawn.width / 2;
    for (const [x, y] of points) {
      const spotX = left + x * scale - half;
      const spotY = top + y * scale - half;
      const seen = spotX < width && spotY < height && spotX > -2 * half && spotY > -2 * half;
      if (seen) context.drawImage(spawn, Math.round(spotX), Math.round(spotY));
    }
  }

  function redraw() {
    drawing ??= requestAnimationFrame(draw);
  }

  function moveTo(next: MapFrame) {
    travel = null;
    frame = next;
    redraw();
  }

  const resize = new ResizeObserver(([entry]) => {
    const { inlineSize, blockSize } = entry!.devicePixelContentBoxSize[0]!;
    canvas.width = inlineSize;
    canvas.height = blockSize;
    spawn = null;
    redraw();
  });
  resize.observe(canvas, { box: 'device-pixel-content-box' });

  picture.addEventListener('load', redraw, { signal });
  picture.addEventListener('error', options.onImageFailed, { signal });
  picture.src = options.image;

  canvas.addEventListener(
    'pointerdown',
    (event) => {
      if (event.button !== 0) return;
      held = spotUnder(event);
      canvas.setPointerCapture(event.pointerId);
    },
    { signal },
  );
  canvas.addEventListener(
    'pointermove',
    (event) => {
      if (!held) return;
      const [x, y] = spotUnder(event);
      moveTo(movedFrame(frame, [held[0] - x, held[1] - y], size));
    },
    { signal },
  );
  canvas.addEventListener(
    'lostpointercapture',
    () => {
      held = null;
    },
    { signal },
  );
  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      const factor = Math.exp(event.deltaY * WHEEL_SPEED);
      moveTo(zoomedFrame(frame, factor, spotUnder(event), size));
    },
    { signal, passive: false },
  );

  return {
    show(next: MapFrame) {
      if (motionReduced()) moveTo(next);
      else travel = { from: frame, to: next, startedAt: performance.now() };
      redraw();
    },
    stop() {
      ending.abort();
      resize.disconnect();
      if (drawing !== undefined) cancelAnimationFrame(drawing);
      picture.src = '';
    },
  };
}
