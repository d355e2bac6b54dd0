import { access, mkdir, open, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { WebContents } from 'electron';
import type { Channels } from '@/main/system/handle';
import { isRecord, isWholeBetween } from '@/shared/value-rules';

/** The largest coordinate and side of an image, in pixels of the page. */
const MAX_SIDE = 16_384;
const MAX_STEM = 80;
const MOST_COPIES = 99;

/** What a page shows of a fight, in its own pixels. */
export interface FightImageArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface FightImageServices {
  /** The player's folder for pictures. */
  pictures(): string;
  showInFolder(path: string): void;
}

function fightImageArea(value: unknown): FightImageArea | null {
  if (!isRecord(value)) return null;
  const { x, y, width, height } = value;
  if (!isWholeBetween(x, 0, MAX_SIDE) || !isWholeBetween(y, 0, MAX_SIDE)) return null;
  if (!isWholeBetween(width, 1, MAX_SIDE) || !isWholeBetween(height, 1, MAX_SIDE)) return null;
  return { x, y, width, height };
}

/** The part of the window that an area of its page covers. */
function windowArea({ x, y, width, height }: FightImageArea, zoom: number): FightImageArea {
  const left = Math.floor(x * zoom);
  const top = Math.floor(y * zoom);
  return {
    x: left,
    y: top,
    width: Math.max(1, Math.ceil((x + width) * zoom) - left),
    height: Math.max(1, Math.ceil((y + height) * zoom) - top),
  };
}

/** Makes a file's name, without its ending, of what a page calls a fight. */
export function fightImageName(name: unknown): string {
  if (typeof name !== 'string') return 'aion2-fight';
  const stem = name
    .normalize('NFC')
    .replace(/[^\p{L}\p{N} ._-]+/gu, '')
    .replace(/^[ .]+|[ .]+$/g, '');
  return [...stem].slice(0, MAX_STEM).join('') || 'aion2-fight';
}

async function capture(page: WebContents, area: FightImageArea): Promise<Buffer> {
  const image = await page.capturePage(windowArea(area, page.getZoomFactor()));
  if (image.isEmpty()) throw new Error('The fight could not be captured.');
  return image.toPNG();
}

/** Creates a file that isn't there yet; false when the name is taken. */
async function writeNew(path: string, contents: Buffer): Promise<boolean> {
  const file = await open(path, 'wx').catch((error) => {
    if (error.code === 'EEXIST') return null;
    throw error;
  });
  if (!file) return false;
  try {
    await file.writeFile(contents);
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  } finally {
    await file.close();
  }
  return true;
}

async function writeImage(folder: string, stem: string, image: Buffer): Promise<string> {
  for (let copy = 1; copy <= MOST_COPIES; copy++) {
    const file = copy === 1 ? `${stem}.png` : `${stem} ${copy}.png`;
    if (await writeNew(join(folder, file), image)) return file;
  }
  throw new Error('Too many images of this fight. Move some first.');
}

export function installFightImage(
  { handle }: Channels,
  { pictures, showInFolder }: FightImageServices,
): void {
  const folder = () => join(pictures(), 'Brevane');

  handle('aion2:fight-image-save', async (event, area, name) => {
    const shown = fightImageArea(area);
    if (!shown) throw new Error('There is nothing on screen to save.');
    const image = await capture(event.sender, shown);
    await mkdir(folder(), { recursive: true });
    return { file: await writeImage(folder(), fightImageName(name), image) };
  });

  handle('aion2:fight-image-show', async (_event, file) => {
    if (typeof file !== 'string' || basename(file) !== file || !file.endsWith('.png')) {
      throw new Error('Unknown fight image.');
    }
    const path = join(folder(), file);
    await access(path).catch(() => {
      throw new Error('The image was moved or deleted. Save it again.');
    });
    showInFolder(path);
  });
}
