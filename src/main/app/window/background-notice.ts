import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { notify } from '@/main/system/notify';
import { writeFileAtomically } from '@/main/system/write-file-atomically';

function wasShown(path: string) {
  try {
    return JSON.parse(readFileSync(path, 'utf8'))?.shown === true;
  } catch {
    return false;
  }
}

/** Says once that the app runs on without its window; `appKeys` name the keys that bring it back. */
export function announceBackgroundRunning(appKeys: readonly string[]): void {
  const path = join(app.getPath('userData'), 'background-notice.json');
  if (wasShown(path)) return;
  const hotkey = appKeys.length > 0 ? `${appKeys.join('+')} brings it back. ` : '';
  const shown = notify(
    'Brevane is still running',
    `It stays in the tray so alerts keep arriving. ${hotkey}Quit it from the tray icon.`,
  );
  if (!shown) return;
  try {
    writeFileAtomically(path, JSON.stringify({ shown: true }));
  } catch (error) {
    console.warn('[background] could not remember the notice', error);
  }
}
