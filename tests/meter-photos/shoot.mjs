import { mkdirSync, readFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { findBrowser, ROOT } from '../../scripts/prepare.mjs';

const out = '/tmp/meter-photos';
mkdirSync(out, { recursive: true });
if (!process.env.NOBUILD)
  await build({
    root: ROOT + '/tests/meter-photos',
    configFile: false,
    base: './',
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    plugins: [react(), tailwind()],
    build: {
      outDir: out + '/build',
      emptyOutDir: true,
      target: 'chrome140',
      modulePreload: { polyfill: false },
    },
  });
const list = JSON.parse(readFileSync(process.argv[2], 'utf8'));
const browser = await chromium.launch({
  executablePath: findBrowser(),
  args: ['--no-sandbox', '--allow-file-access-from-files'],
});
const page = await browser.newPage({
  deviceScaleFactor: list.dpr ?? 1,
  viewport: { width: list.width ?? 1500, height: list.height ?? 1000 },
});
page.on('console', (m) => m.type() === 'error' && console.log(m.text()));
page.on('pageerror', (e) => console.log(String(e)));
const url = pathToFileURL(out + '/build/index.html').href;
const frames = list.shots
  .map(
    (s) =>
      `<div style="width:${s.w}px"><p>${s.name}</p><iframe src="${url}?${new URLSearchParams(Object.entries(s.q).map(([k, v]) => [k, typeof v === 'string' ? v : JSON.stringify(v)]))}" style="border:0;width:${s.w}px;height:${s.h}px" allowtransparency></iframe></div>`,
  )
  .join('');
const { writeFileSync } = await import('node:fs');
const bg =
  list.bg ??
  'radial-gradient(400px 300px at 20% 20%, #ffe9b0, transparent), radial-gradient(500px 400px at 80% 30%, #7fb4d8, transparent), radial-gradient(600px 500px at 50% 90%, #2b4a2b, transparent), linear-gradient(#c9d8e4, #6d7c55 60%, #33402a)';
writeFileSync(
  out + '/sheet.html',
  `<!doctype html><meta charset=utf-8><style>:root{color-scheme:dark}body{margin:12px;background:${bg};background-attachment:fixed;display:flex;flex-wrap:wrap;gap:14px;align-items:flex-start;font:11px sans-serif;color:#000}p{margin:0 0 2px;background:#fff9;width:max-content}</style>${frames}`,
);
await page.goto(pathToFileURL(out + '/sheet.html').href);
await page.waitForTimeout(list.wait ?? 1500);
for (const step of list.steps ?? []) {
  const f = page.frames()[step.frame + 1];
  if (step.hover) await f.locator(step.hover).first().hover();
  if (step.click) await f.locator(step.click).first().click();
  await page.waitForTimeout(step.wait ?? 600);
}
await page.screenshot({ path: `${out}/${list.name}.png` });
await browser.close();
