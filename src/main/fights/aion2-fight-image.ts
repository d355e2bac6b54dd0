import { access, mkdir, open, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { WebContents } from 'electron';
import type { Channels } from '@/main/system/handle';
import { or, orSay, type Read, record, text, where, whole } from '@/shared/readers';

/** The largest coordinate and side of an image, in pixels of the page. */
const MAX_SIDE = 16_384;
const MAX_STEM = 80;
const MOST_COPIES = 99;

const place = whole(0, MAX_SIDE);
const side = whole(1, MAX_SIDE);

/** What a page shows of a fight, in its own pixels. */
const fightImageArea = record({ x: place, y: place, width: side, height: side });
export type FightImageArea = Read<typeof fightImageArea>;
const shownArea = orSay(fightImageArea, 'There is nothing on screen to save.');
const savedImage = orSay(
  where(text, (file) => basename(file) === file && file.endsWith('.png')),
  'Unknown fight image.',
);
const givenName = or(text, '');

export interface FightImageServices {
  /** The player's folder for pictures. */
  pictures(): string;
  showInFolder(path: string): void;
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
  const stem = givenName(name)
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
    const image = await capture(event.sender, shownArea(area));
    await mkdir(folder(), { recursive: true });
    return { file: await writeImage(folder(), fightImageName(name), image) };
  });

  handle('aion2:fight-image-show', async (_event, file) => {
    const path = join(folder(), savedImage(file));
    await access(path).catch(() => {
      throw new Error('The image was moved or deleted. Save it again.');
    });
    showInFolder(path);
  });
}
