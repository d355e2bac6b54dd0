import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { App, BrowserWindow } from 'electron';
import type { BrowserWindow as ShellWindow } from 'stand-ins/shell/electron';
import { afterAll } from 'vitest';
import { appPages } from '@/main/system/app-pages';
import { findBrowser } from '../../scripts/prepare.mjs';

/*
 * Real windows for tests in Node. The shell looks at its surroundings as soon as it is imported, so
 * import this file first:
 *
 *   vi.mock('electron', async () => {
 *     await import('../../../tests/support/shell-windows');
 *     return import('stand-ins/shell/electron');
 *   });
 */
const folder = mkdtempSync(join(tmpdir(), 'overlay-'));
process.env.BV_SHELL_HEADLESS = '1';
process.env.BV_BROWSER = findBrowser() ?? '';
process.argv.push(`--user-data-dir=${folder}`);

const BRIDGE = `
const { contextBridge, ipcRenderer } = require('electron');
contextBridge.exposeInMainWorld('bridge', {
  send: (channel, ...values) => ipcRenderer.send(channel, ...values),
  ask: (channel, ...values) => ipcRenderer.invoke(channel, ...values),
});`;

/** A page that does nothing by itself, and a bridge that lets it say anything. */
export const testPages = {
  pages: appPages(null, folder),
  rendererFile: join(folder, 'overlay.html'),
  preloadPath: join(folder, 'bridge.cjs'),
};

export async function openShell(app: App): Promise<void> {
  writeFileSync(testPages.rendererFile, '<!doctype html><title>Overlay page</title>');
  writeFileSync(testPages.preloadPath, BRIDGE);
  // The shell would end the tests together with their last window.
  app.on('window-all-closed', () => {});
  afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
  await app.whenReady();
}

/** A window with all that the stand-in remembers of it. */
export const remembered = (window: BrowserWindow) => window as unknown as ShellWindow;
