import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import tailwind from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { chromium, type Page } from 'playwright-core';
import { build } from 'vite';

/** The same from here and from where scripts are built to. */
const ROOT = join(import.meta.dirname, '../..');

/** Opens a page of `tests/bench` as players get it: React's development build costs far more. */
export async function withPlainPage<T>(
  name: string,
  viewport: { width: number; height: number },
  work: (page: Page) => Promise<T>,
  beforeScripts?: () => void,
) {
  const folder = mkdtempSync(join(tmpdir(), 'bv-page-'));
  // What runs this file may have chosen development for the whole process.
  const mode = process.env.NODE_ENV;
  process.env.NODE_ENV = 'production';
  await build({
    root: join(ROOT, 'tests/bench', name),
    configFile: false,
    base: './',
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    plugins: [react(), tailwind()],
    build: { outDir: folder, target: 'chrome140', minify: false, modulePreload: { polyfill: false } },
  });
  process.env.NODE_ENV = mode;
  const browser = await chromium.launch({
    executablePath: process.env.BV_BROWSER,
    args: ['--allow-file-access-from-files'],
  });
  try {
    const page = await browser.newPage({ viewport });
    if (beforeScripts) await page.addInitScript(beforeScripts);
    await page.goto(pathToFileURL(join(folder, 'index.html')).href);
    return await work(page);
  } finally {
    await browser.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
