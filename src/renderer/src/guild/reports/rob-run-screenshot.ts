import model from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url&inline';
import engine from 'tesseract.js/dist/worker.min.js?raw';
import engineCore from 'tesseract.js-core/tesseract-core-simd-lstm.wasm.js?raw';
import {
  type RecognizedLine,
  type RobRunFeedEntry,
  robRunClock,
  robRunFeedEntries,
} from './rob-run-feed';
import {
  MAX_SCREENSHOT_BYTES,
  requireScreenshotSize,
  robRunImageSize,
  ScreenshotImportError,
} from './rob-run-image-size';

export interface RobRunScreenshotEntry
  extends Pick<RobRunFeedEntry, 'kind' | 'property' | 'screenshotDay'> {
  /** Empty when it wasn't readable. */
  clock: string;
  /** A picture of the clock, to compare with. */
  clockSource: string | null;
}

export interface RobRunScreenshotReading {
  entries: RobRunScreenshotEntry[];
  /** A reduced picture of the whole screenshot. */
  preview: string;
}

const OCR_TIMEOUT_MS = 45_000;
const CLOCK_MAGNIFICATION = 3;
/** Nothing answers there: the worker takes the language model from its own script. */
const LOCAL_MODEL = 'https://model.invalid';
const LANGUAGE = 'eng';
const LSTM_ONLY = 1;
const SINGLE_LINE = '7';

/** Gives the engine the model that comes with the app, and keeps it from the network. */
function prelude() {
  const address = `${LOCAL_MODEL}/${LANGUAGE}.traineddata.gz`;
  return `{
  const model = ${JSON.stringify(model.slice(model.indexOf(',') + 1))};
  self.fetch = async (address) => {
    if (address !== ${JSON.stringify(address)}) {
      throw new Error('OCR worker only reads its bundled English model.');
    }
    return new Response(Uint8Array.from(atob(model), (letter) => letter.charCodeAt(0)));
  };
}
`;
}

interface JobAnswer<Answer> {
  jobId: string;
  status: 'resolve' | 'reject' | 'progress';
  data: Answer;
}

/** One request to the engine's worker. */
export async function ocrJob<Answer>(
  worker: Worker,
  timeout: AbortSignal,
  action: string,
  payload: object,
  transfer: Transferable[] = [],
): Promise<Answer> {
  const jobId = crypto.randomUUID();
  const settled = new AbortController();
  const { signal } = settled;
  const answer = new Promise<Answer>((resolve, reject) => {
    const fail = (message: string) => reject(new Error(message));
    const expire = () => reject(new ScreenshotImportError('Reading the screenshot timed out.'));
    if (timeout.aborted) return expire();
    timeout.addEventListener('abort', expire, { signal });
    worker.addEventListener(
      'message',
      ({ data }: MessageEvent<JobAnswer<Answer>>) => {
        if (data.jobId !== jobId || data.status === 'progress') return;
        if (data.status === 'reject') fail('The screenshot could not be read.');
        else resolve(data.data);
      },
      { signal },
    );
    for (const event of ['error', 'messageerror']) {
      worker.addEventListener(event, () => fail('The OCR worker stopped.'), { signal });
    }
    try {
      worker.postMessage({ workerId: 'screenshot', jobId, action, payload }, transfer);
    } catch {
      fail('The screenshot could not be read.');
    }
  });
  try {
    return await answer;
  } finally {
    settled.abort();
  }
}

interface Recognition {
  text: string;
  blocks: { paragraphs: { lines: RecognizedLine[] }[] }[] | null;
}

export async function recognize(
  worker: Worker,
  timeout: AbortSignal,
  drawing: HTMLCanvasElement,
  wantsLayout: boolean,
): Promise<Recognition> {
  const png = await new Promise<Blob | null>((resolve) => drawing.toBlob(resolve, 'image/png'));
  if (!png) throw new Error('The screenshot could not be encoded.');
  const image = new Uint8Array(await png.arrayBuffer());
  const output = { text: true, blocks: wantsLayout };
  return ocrJob(worker, timeout, 'recognize', { image, options: {}, output }, [image.buffer]);
}

function surface(width: number, height: number) {
  const drawing = document.createElement('canvas');
  drawing.width = width;
  drawing.height = height;
  const context = drawing.getContext('2d');
  return context && { drawing, context };
}

async function decode(file: Blob): Promise<HTMLCanvasElement> {
  const bitmap = await createImageBitmap(file);
  try {
    requireScreenshotSize(bitmap);
    const page = surface(bitmap.width, bitmap.height);
    if (!page) throw new Error("Couldn't open that screenshot.");
    page.context.drawImage(bitmap, 0, 0);
    return page.drawing;
  } finally {
    bitmap.close();
  }
}

/** The clock of an entry, upright and big enough to be read. */
export function rotatedClock(
  page: HTMLCanvasElement,
  { left, top, ...crop }: RobRunFeedEntry['clockCrop'],
): HTMLCanvasElement | null {
  const width = Math.min(crop.width, page.width - left);
  const height = Math.min(crop.height, page.height - top);
  if (width <= 0 || height <= 0) return null;
  const clock = surface(CLOCK_MAGNIFICATION * height, CLOCK_MAGNIFICATION * width);
  if (!clock) return null;
  const { drawing, context } = clock;
  context.translate(drawing.width, 0);
  context.rotate(Math.PI / 2);
  context.scale(CLOCK_MAGNIFICATION, CLOCK_MAGNIFICATION);
  context.drawImage(page, left, top, width, height, 0, 0, width, height);
  return drawing;
}

export function previewImage(drawing: HTMLCanvasElement, maxWidth = 720, maxHeight = 900): string {
  const { width, height } = drawing;
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  const reduced = surface(
    Math.max(1, Math.round(width * scale)),
    Math.max(1, Math.round(height * scale)),
  );
  if (!reduced) throw new Error("Couldn't open that screenshot.");
  reduced.context.imageSmoothingQuality = 'high';
  reduced.context.drawImage(drawing, 0, 0, reduced.drawing.width, reduced.drawing.height);
  return reduced.drawing.toDataURL('image/png');
}

async function readPage(
  page: HTMLCanvasElement,
  worker: Worker,
  timeout: AbortSignal,
): Promise<RobRunScreenshotReading> {
  const ask = (action: string, payload: object) => ocrJob(worker, timeout, action, payload);
  await ask('load', { options: { lstmOnly: true, logging: false } });
  await ask('loadLanguage', {
    langs: LANGUAGE,
    options: { langPath: LOCAL_MODEL, cacheMethod: 'none', gzip: true, lstmOnly: true },
  });
  await ask('initialize', { langs: LANGUAGE, oem: LSTM_ONLY });
  const { blocks } = await recognize(worker, timeout, page, true);
  const lines = (blocks ?? []).flatMap(({ paragraphs }) =>
    paragraphs.flatMap(({ lines }) => lines),
  );
  const found = robRunFeedEntries(lines);
  if (found.hasOverflow) {
    throw new ScreenshotImportError(
      'This screenshot shows more than 10 results. Crop it into smaller screenshots with up to 10 results each.',
    );
  }

  await ask('setParameters', {
    params: { tessedit_pageseg_mode: SINGLE_LINE, tessedit_char_whitelist: '0123456789:' },
  });
  const entries: RobRunScreenshotEntry[] = [];
  for (const { clockCrop, ...entry } of found.entries) {
    const drawing = rotatedClock(page, clockCrop);
    const clock = drawing && robRunClock((await recognize(worker, timeout, drawing, false)).text);
    entries.push({
      ...entry,
      clock: clock ?? '',
      clockSource: drawing && previewImage(drawing, 120, 48),
    });
  }
  return { entries, preview: previewImage(page) };
}

/** Finds the clan's results on a screenshot of the game's news. It never leaves this computer. */
export async function readRobRunScreenshot(file: Blob): Promise<RobRunScreenshotReading> {
  if (file.size > MAX_SCREENSHOT_BYTES) {
    throw new ScreenshotImportError('Choose a screenshot under 12 MB.');
  }
  const size = robRunImageSize(new Uint8Array(await file.arrayBuffer()));
  if (!size) throw new ScreenshotImportError('Choose a PNG, JPEG or still WebP screenshot.');
  requireScreenshotSize(size);
  const page = await decode(file);

  const script = new Blob([prelude(), engineCore, '\n', engine], { type: 'text/javascript' });
  const address = URL.createObjectURL(script);
  const timeout = new AbortController();
  const worker = new Worker(address);
  const timer = setTimeout(() => {
    worker.terminate();
    timeout.abort();
  }, OCR_TIMEOUT_MS);
  try {
    return await readPage(page, worker, timeout.signal);
  } finally {
    clearTimeout(timer);
    worker.terminate();
    URL.revokeObjectURL(address);
  }
}
