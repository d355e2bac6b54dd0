import type Electron from 'electron';
import { browser } from '../browser/browser';
import { evaluate } from '../browser/devtools-pipe';

type RealClipboard = Pick<Electron.Clipboard, 'readText' | 'writeText' | 'clear'>;

let text = '';
let changes = 0;

/** The system's clipboard can only be asked through a page, and only later. */
async function openClipboard() {
  const chromium = await browser();
  const { devtools } = await chromium.stage();
  const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite'];
  await chromium.browser.send('Browser.grantPermissions', { permissions }).catch(() => {});
  await devtools.send('Emulation.setFocusEmulationEnabled', { enabled: true });
  return devtools;
}

let opened: ReturnType<typeof openClipboard> | null = null;

async function inPage(expression: string) {
  opened ??= openClipboard();
  return evaluate(await opened, expression);
}

export const clipboard: RealClipboard = {
  /** What was last known; each reading also looks again, so the next one knows of other programs. */
  readText() {
    const before = changes;
    inPage('navigator.clipboard.readText()').then(
      (read) => {
        if (typeof read === 'string' && changes === before) text = read;
      },
      () => {},
    );
    return text;
  },
  writeText(next) {
    text = next;
    changes++;
    inPage(`navigator.clipboard.writeText(${JSON.stringify(next)})`).catch(() => {});
  },
  clear() {
    clipboard.writeText('');
  },
};
