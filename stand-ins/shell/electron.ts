import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { app } from './app/app';
import { moduleSlot } from './app/module-slot';
import { utilityProcess } from './app/utility-process';
import { serveControl } from './control/server';
import { clipboard } from './desktop/clipboard';
import { dialog } from './desktop/dialog';
import { globalShortcut } from './desktop/global-shortcut';
import { Menu } from './desktop/menu';
import { nativeImage } from './desktop/native-image';
import { Notification } from './desktop/notification';
import { shell } from './desktop/open-outside';
import { Tray } from './desktop/tray';
import { playedKoffi } from './desktop/user32';
import { net } from './network/net';
import { session } from './network/session';
import { ipcMain } from './pages/ipc-main';
import { webContents } from './pages/web-contents';
import { BrowserWindow } from './windows/browser-window';
import { desktopCapturer } from './windows/desktop-capturer';
import { WebContentsView } from './windows/embedded-view';
import { screen } from './windows/screen';

/** Power events never come here; the updates of macOS belong to the packaged app. */
const powerMonitor = new EventEmitter();
/**
 * Checking for updates does nothing and emits no event, and quitAndInstall only quits.
 */
const autoUpdater = Object.assign(new EventEmitter(), {
  setFeedURL() {},
  checkForUpdates() {},
  quitAndInstall: () => app.quit(),
});

// Code that asks process whether it runs in Electron's main process finds the usual fields here.
// An unset or empty BV_SHELL_PACKAGED leaves the app's own path as resourcesPath.
Object.assign(process, {
  type: 'browser',
  defaultApp: !app.isPackaged,
  resourcesPath: process.env.BV_SHELL_PACKAGED || app.getAppPath(),
});

/**
 * The check at the end refuses a key that Electron doesn't export, but not a value of another
 * shape, as the values are unknown to it.
 */
const electron = {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  nativeImage,
  net,
  Notification,
  powerMonitor,
  screen,
  session,
  shell,
  Tray,
  utilityProcess,
  webContents,
  WebContentsView,
} satisfies Partial<Record<keyof typeof Electron, unknown>>;

// Both names are filled before the control server starts.
Object.assign(moduleSlot, { electron, koffi: playedKoffi });
if (process.env.BV_SHELL_CONTROL) serveControl(process.env.BV_SHELL_CONTROL);

export {
  app,
  autoUpdater,
  BrowserWindow,
  clipboard,
  desktopCapturer,
  dialog,
  globalShortcut,
  ipcMain,
  Menu,
  Notification,
  nativeImage,
  net,
  powerMonitor,
  screen,
  session,
  shell,
  Tray,
  utilityProcess,
  WebContentsView,
  webContents,
};
export default electron;
