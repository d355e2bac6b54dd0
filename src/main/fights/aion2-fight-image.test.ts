import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { IpcMainInvokeEvent, WebContents } from 'electron';
import { afterAll, expect, test, vi } from 'vitest';
import type { Channels } from '@/main/system/handle';
import { testChannels } from '../../../tests/support/channel-tester';
import { fightImageName, installFightImage } from './aion2-fight-image';

const pictures = mkdtempSync(join(tmpdir(), 'pictures-'));
afterAll(() => rmSync(pictures, { recursive: true }));

const capturePage = vi.fn(async () => ({ isEmpty: () => false, toPNG: () => Buffer.from('png') }));
const sender = { capturePage, getZoomFactor: () => 1.25 } as unknown as WebContents;
const pages = testChannels();
// The tester's pages are no real ones, so the handlers get one that can be captured.
const handle: Channels['handle'] = (channel, handler) =>
  pages.handle(channel, (event, ...args) =>
    handler({ ...event, sender } as IpcMainInvokeEvent, ...args),
  );
const showInFolder = vi.fn();
installFightImage({ ...pages, handle }, { pictures: () => pictures, showInFolder });

const area = { x: 10, y: 10, width: 100, height: 50 };
const save = (shown: unknown, name: unknown) =>
  pages.request('fights', 'aion2:fight-image-save', shown, name);
const show = (file: unknown) => pages.request('fights', 'aion2:fight-image-show', file);

test('an image gets the first free name', async () => {
  const files = [await save(area, 'Ludra'), await save(area, 'Ludra'), await save(area, 'Ludra')];
  expect(files.map((saved) => (saved as { file: string }).file)).toEqual([
    'Ludra.png',
    'Ludra 2.png',
    'Ludra 3.png',
  ]);
  expect(capturePage).toHaveBeenLastCalledWith({ x: 12, y: 12, width: 126, height: 63 });
  await show('Ludra 2.png');
  expect(showInFolder).toHaveBeenCalledWith(join(pictures, 'Brevane', 'Ludra 2.png'));
});

test.each([{ x: 1.5 }, { y: -1 }, { width: 0 }, { height: 16_385 }])(
  'no image of %o',
  async (wrong) => {
    const before = readdirSync(join(pictures, 'Brevane'));
    await expect(save({ ...area, ...wrong }, 'x')).rejects.toThrow('There is nothing on screen');
    expect(readdirSync(join(pictures, 'Brevane'))).toEqual(before);
  },
);

test.each([
  ['../Ludra.png', 'Unknown fight image.'],
  ['a/b.png', 'Unknown fight image.'],
  ['Ludra.jpg', 'Unknown fight image.'],
  [undefined, 'Unknown fight image.'],
  ['Gone.png', 'The image was moved or deleted. Save it again.'],
])('%s is not shown', async (file, sentence) => {
  await expect(show(file)).rejects.toThrow(sentence);
});

test.each([
  ['  ..Boss: Orc Chief!  ', 'Boss Orc Chief'],
  ['?!:', 'aion2-fight'],
  [7, 'aion2-fight'],
  ['../../etc', 'etc'],
  ['x'.repeat(200), 'x'.repeat(80)],
  ['Großdrache 드래곤', 'Großdrache 드래곤'],
])('%s makes the name %s', (name, stem) => {
  expect(fightImageName(name)).toBe(stem);
});
