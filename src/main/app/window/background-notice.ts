import { inUserData } from '@/main/system/in-user-data';
import { keptFile } from '@/main/system/kept-file';
import { notify } from '@/main/system/notify';
import { isRecord } from '@/shared/value-rules';

/** Says once that the app runs on without its window; `appKeys` name the keys that bring it back. */
export function announceBackgroundRunning(appKeys: readonly string[]): void {
  const wasShown = keptFile(
    inUserData('background-notice.json'),
    (stored) => isRecord(stored) && stored.shown === true,
    {
      failure: '[background] could not remember the notice',
      text: (shown) => JSON.stringify({ shown }),
      replaceable: true,
    },
  );
  if (wasShown.known() !== false) return;
  const hotkey = appKeys.length > 0 ? `${appKeys.join('+')} brings it back. ` : '';
  notify(
    'Brevane is still running',
    `It stays in the tray so alerts keep arriving. ${hotkey}Quit it from the tray icon.`,
    { shown: () => void wasShown.change(() => true) },
  );
}
