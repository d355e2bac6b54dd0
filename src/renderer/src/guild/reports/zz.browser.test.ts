import { drawClanNews, clanNewsFile } from 'stand-ins/rob-run/clan-news';
import { test } from 'vitest';
import { commands } from 'vitest/browser';
import { readRobRunScreenshot } from './rob-run-screenshot';
test('x', async () => {
  const news = [{ heading: 'TODAY' as const }, { kind: 'CONFLICT WON' as const, property: 'Old Tannery', clock: '14:30' }, { kind: 'CONFLICT WON' as const, property: 'Old Tannery', clock: '09:07' }];
  const r = await readRobRunScreenshot(await clanNewsFile(news));
  await commands.writeFile('/tmp/brevane/c/page.txt', drawClanNews(news).toDataURL());
  for (const [i, e] of r.entries.entries()) await commands.writeFile(`/tmp/brevane/c/clock${i}.txt`, e.clockSource!);
  console.log(JSON.stringify(r.entries.map(({clock}) => clock)));
}, 60000);
