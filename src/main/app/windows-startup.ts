import { app } from 'electron';
import type { Channels } from '@/main/system/handle';

export const TRAY_LOGIN_SWITCH = '--bv-start-in-tray';

export function windowsStartupAvailable(): boolean {
  return process.platform === 'win32' && app.isPackaged && !process.defaultApp;
}

/** Whether Windows started the app at login, where it waits in the tray. */
export function isTrayLoginLaunch(argv: readonly string[]): boolean {
  return windowsStartupAvailable() && argv.includes(TRAY_LOGIN_SWITCH);
}

export function registerWindowsStartup({ handle }: Channels, appId: string): void {
  const item = () => ({ path: `"${process.execPath}"`, args: [TRAY_LOGIN_SWITCH] });

  /** Windows keeps a registered item that the user switched off in its own settings. */
  const read = () => {
    const { openAtLogin, launchItems } = app.getLoginItemSettings(item());
    const allowed = launchItems.some(
      ({ scope, name, enabled }) => scope === 'user' && name === appId && enabled,
    );
    return { registered: openAtLogin, enabled: openAtLogin && allowed };
  };

  handle('startup:get', () => (windowsStartupAvailable() ? read().enabled : null));
  handle('startup:set', (_event, wanted) => {
    if (!windowsStartupAvailable()) throw new Error('Windows startup is unavailable.');
    app.setLoginItemSettings({ ...item(), name: appId, openAtLogin: wanted });
    const { registered, enabled } = read();
    if (registered !== wanted || enabled !== wanted)
      throw new Error('Windows did not apply the startup setting.');
  });
}
