import { pathToFileURL } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { findBrowser, ROOT } from '../../scripts/prepare.mjs';

const out = '/tmp/meter-profile';
process.env.NODE_ENV = 'production';
await build({
  root: ROOT + '/' + (process.argv[2] ?? 'tests/bench/meter-page'),
  configFile: false,
  base: './',
  logLevel: 'error',
  resolve: { tsconfigPaths: true },
  plugins: [react(), tailwind()],
  build: {
    outDir: out,
    emptyOutDir: true,
    target: 'chrome140',
    minify: !process.argv[3],
    modulePreload: { polyfill: false },
  },
});
const browser = await chromium.launch({
  executablePath: findBrowser(),
  args: ['--no-sandbox', '--allow-file-access-from-files'],
});
const page = await browser.newPage({ viewport: { width: 480, height: 400 } });
page.on('pageerror', (e) => console.log(String(e)));
await page.goto(pathToFileURL(out + '/index.html').href);
await page.locator('ol > li').nth(7).waitFor();
const s = await page.context().newCDPSession(page);
await s.send('Performance.enable', { timeDomain: 'threadTicks' });
await page.waitForTimeout(3000);
const read = async () =>
  Object.fromEntries(
    (await s.send('Performance.getMetrics')).metrics.map((m) => [m.name, m.value]),
  );
let best;
for (let i = 0; i < 5; i++) {
  const a = await read();
  await page.waitForTimeout(3000);
  const b = await read();
  const r = Object.fromEntries(
    [
      'TaskDuration',
      'ScriptDuration',
      'LayoutDuration',
      'RecalcStyleDuration',
      'LayoutCount',
      'RecalcStyleCount',
    ].map((k) => [k, +((b[k] - a[k]) / 3).toFixed(4)]),
  );
  if (!best || r.TaskDuration < best.TaskDuration) best = r;
}
console.log(best);
if (process.argv[3]) {
  await s.send('Profiler.enable');
  await s.send('Profiler.setSamplingInterval', { interval: 200 });
  await s.send('Profiler.start');
  await page.waitForTimeout(6000);
  const { profile } = await s.send('Profiler.stop');
  const self = new Map();
  const byId = new Map(profile.nodes.map((n) => [n.id, n]));
  const dt = profile.timeDeltas;
  profile.samples.forEach((id, i) => {
    const n = byId.get(id);
    const k = n.callFrame.functionName + ':' + n.callFrame.lineNumber;
    self.set(k, (self.get(k) ?? 0) + dt[i]);
  });
  console.log(
    [...self]
      .sort((a, b) => b[1] - a[1])
      .slice(0, 45)
      .map(([k, v]) => (v / 6000).toFixed(3) + 'ms/s ' + k)
      .join('\n'),
  );
}
await browser.close();
