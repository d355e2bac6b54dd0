import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { app } from './app';
import { BrowserWindow } from './browser-window';
import { clipboard } from './clipboard';
import { serveControl } from './control-server';
import { desktopCapturer } from './desktop-capturer';
import { dialog } from './dialog';
import { WebContentsView } from './embedded-view';
import { globalShortcut } from './global-shortcut';
import { ipcMain } from './ipc-main';
import { Menu, MenuItem } from './menu';
import { nativeImage } from './native-image';
import { net } from './net';
import { Notification } from './notification';
import { shell } from './open-outside';
import { screen } from './screen';
import { session } from './session';
import { Tray } from './tray';
import { utilityProcess } from './utility-process';
import { webContents } from './web-contents';

/** Power events never come here; the updates of macOS belong to the packaged app. */
const powerMonitor = new EventEmitter();
const autoUpdater = Object.assign(new EventEmitter(), {
  setFeedURL() {},
  getFeedURL: () => '',
  checkForUpdates() {},
  quitAndInstall: () => app.quit(),
});

Object.assign(process, { defaultApp: true, type: 'browser', resourcesPath: app.getAppPath() });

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
  MenuItem,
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
  MenuItem,
  nativeImage,
  net,
  Notification,
  powerMonitor,
  screen,
  session,
  shell,
  Tray,
  utilityProcess,
  WebContentsView,
  webContents,
};
export { shellState } from './shell-state';
export default electron;
