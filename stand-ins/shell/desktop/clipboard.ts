/*
 * Reads and writes the system clipboard by running navigator.clipboard calls in a browser page
 * over its devtools connection. The first call prepares the page, and later calls share that
 * connection.
 */
import type Electron from 'electron';
import { browser } from '../browser/browser';
import { evaluate } from '../browser/devtools-pipe';

type RealClipboard = Pick<Electron.Clipboard, 'readText' | 'writeText'>;

/** The system's clipboard can only be asked through a page. */
async function openClipboard() {
  const chromium = await browser();
  const { devtools } = await chromium.stage();
  const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite'];
  await chromium.browser.send('Browser.grantPermissions', { permissions }).catch(() => {});
  await devtools.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  return devtools;
}

let opened: ReturnType<typeof openClipboard> | null = null;

async function inPage<Value>(expression: string) {
  opened ??= openClipboard();
  return evaluate<Value>(await opened, expression);
}

export const clipboard: RealClipboard = {
  readText: () => inPage('navigator.clipboard.readText()'),
  // JSON.stringify makes the text a quoted literal, so quotes and line breaks in it can't end the
  // expression early.
  writeText: (text) => inPage(`navigator.clipboard.writeText(${JSON.stringify(text)})`),
};
