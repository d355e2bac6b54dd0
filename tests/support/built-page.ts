import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';

/** The same from here and from where scripts are built to. */
const ROOT = join(import.meta.dirname, '../..');

/** Opens a page of `tests/bench` as players get it: React's development build costs far more. */
export async function withBuiltPage<T>(
  name: string,
  viewport: { width: number; height: number },
  work: (page: Page) => Promise<T>,
  beforeScripts?: () => void,
) {
  const outDir = join(ROOT, 'out/tests-bench-pages', name);
  process.env.NODE_ENV = 'production';
  await build({
    root: join(ROOT, 'tests/bench', name),
    configFile: false,
    base: './',
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    plugins: [react(), tailwind()],
    build: { outDir, emptyOutDir: true, target: 'chrome140', modulePreload: { polyfill: false } },
  });
  const browser = await chromium.launch({
    executablePath: process.env.BV_BROWSER,
    args: ['--allow-file-access-from-files'],
  });
  try {
    const page = await browser.newPage({ viewport });
    if (beforeScripts) await page.addInitScript(beforeScripts);
    await page.goto(pathToFileURL(join(outDir, 'index.html')).href);
    return await work(page);
  } finally {
    await browser.close();
  }
}
