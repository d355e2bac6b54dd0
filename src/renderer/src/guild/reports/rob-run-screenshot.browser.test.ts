import { type ClanNews, drawClanNews } from 'stand-ins/rob-run/clan-news';
import { expect, test } from 'vitest';
import { ocrJob, readRobRunScreenshot } from './rob-run-screenshot';

async function screenshot(news: ClanNews[], scale = 1) {
  const feed = drawClanNews(news);
  const picture = document.createElement('canvas');
  picture.width = feed.width * scale;
  picture.height = feed.height * scale;
  const context = picture.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(feed, 0, 0, picture.width, picture.height);
  return (await fetch(picture.toDataURL())).blob();
}

const won = (property: string, clock = '14:30'): ClanNews => ({
  kind: 'CONFLICT WON',
  property,
  clock,
});

test.each([0.75, 1, 1.5])(
  'reads the news from a picture %d times the size',
  async (scale) => {
    const clocks = ['00:07', '10:01', '11:12', '12:23', '13:34', '15:56'];
    const file = await screenshot(
      [
        { kind: 'CLAIM LOST', property: 'Candle Row 4', clock: '23:58' },
        { heading: 'TODAY' },
        ...clocks.map((clock, at) => won(`Old Tannery ${at + 1}`, clock)),
        { kind: 'CONFLICT LOST', property: 'Harbour Mill', clock: '09:07' },
        { heading: 'YESTERDAY' },
        { kind: 'PROPERTY CLAIM', property: 'Lantern Yard', clock: '18:45' },
      ],
      scale,
    );
    const { entries, preview } = await readRobRunScreenshot(file);
    expect(
      entries.map(({ kind, property, screenshotDay: day, clock }) => [kind, property, day, clock]),
    ).toEqual([
      ['claim_lost', 'Candle Row 4', null, '23:58'],
      ...clocks.map((clock, at) => ['conflict_won', `Old Tannery ${at + 1}`, 'today', clock]),
      ['conflict_lost', 'Harbour Mill', 'today', '09:07'],
      ['property_claim', 'Lantern Yard', 'yesterday', '18:45'],
    ]);
    expect(preview).toMatch(/^data:image\/png/);
    for (const { clockSource } of entries) expect(clockSource).toMatch(/^data:image\/png/);
  },
  60_000,
);

test('refuses a picture with more results than fit, and one without a size', async () => {
  const eleven = Array.from({ length: 11 }, (_, at) => won(`Mill ${at + 1}`));
  await expect(readRobRunScreenshot(await screenshot(eleven))).rejects.toThrow(
    'This screenshot shows more than 10 results.',
  );
  await expect(readRobRunScreenshot(new Blob(['GIF89a, and then some']))).rejects.toThrow(
    'Choose a PNG, JPEG or still WebP screenshot.',
  );
}, 60_000);

test('a job ends with its own answer, a broken worker or the time-out', async () => {
  const script = `onmessage = ({ data }) => {
    const { jobId, action } = data;
    if (action === 'crash') throw new Error('out of memory');
    postMessage({ jobId: 'another', status: 'resolve', data: 'wrong' });
    postMessage({ jobId, status: 'progress', data: 0.5 });
    if (action !== 'hang') postMessage({ jobId, status: action, data: 'right' });
  };`;
  const worker = new Worker(URL.createObjectURL(new Blob([script])));
  const { signal } = new AbortController();
  await expect(ocrJob(worker, signal, 'resolve', {})).resolves.toBe('right');
  await expect(ocrJob(worker, signal, 'reject', {})).rejects.toThrow('could not be read');
  await expect(ocrJob(worker, AbortSignal.timeout(20), 'hang', {})).rejects.toThrow('timed out');
  await expect(ocrJob(worker, AbortSignal.abort(), 'resolve', {})).rejects.toThrow('timed out');
  const crash = ocrJob(worker, signal, 'crash', {});
  worker.addEventListener('error', (event) => event.preventDefault());
  await expect(crash).rejects.toThrow('The OCR worker stopped.');
  worker.terminate();
});
