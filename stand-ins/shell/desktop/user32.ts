import { BrowserWindow } from '../windows/browser-window';
import { shellState } from './shell-state';

/** Stands for whatever else has the keyboard, usually a game. */
const OTHER_PROGRAM = { window: 0xffff, process: 1 };

const windowOf = (handle: number) =>
  BrowserWindow.getAllWindows().find(({ id }) => id === Number(handle));

/** What Windows answers about windows, for an app that only believes to run there. */
export const user32 = {
  GetForegroundWindow: () => BrowserWindow.getFocusedWindow()?.id ?? OTHER_PROGRAM.window,
  GetWindowThreadProcessId(handle: number, owner: Uint32Array) {
    owner[0] = windowOf(handle) ? process.pid : OTHER_PROGRAM.process;
    return 1;
  },
  GetWindowRect(handle: number, edges: Int32Array) {
    const bounds = windowOf(handle)?.getBounds();
    if (bounds) {
      const { x, y, width, height } = bounds;
      edges.set([x, y, x + width, y + height]);
    }
    return Number(Boolean(bounds));
  },
  SetForegroundWindow(handle: number) {
    const window = windowOf(handle);
    if (window) window.activate();
    else BrowserWindow.getFocusedWindow()?.blur();
    return 1;
  },
  SetWindowPos: () => 1,
  FindWindowExW: () => OTHER_PROGRAM.window,
  IsWindowVisible(handle: number) {
    const window = windowOf(handle);
    return Number(!window || window.isVisible() || window.isMinimized());
  },
  IsIconic: (handle: number) => Number(windowOf(handle)?.isMinimized() ?? false),
  ChangeWindowMessageFilter() {
    shellState.hearsOrdinaryPrograms = true;
    return 1;
  },
};

/** The package that such an app loads the system's library with. */
export const playedKoffi = {
  load: () => ({ func: (_convention: string, name: keyof typeof user32) => user32[name] }),
};
