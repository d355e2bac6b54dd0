import { createRequire } from 'node:module';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { app, BrowserWindow, ipcMain, session } from 'electron';

const tell = (what, value) => console.log(JSON.stringify({ what, value }));
const beside = (file) => join(import.meta.dirname, file);

/** @param {import('electron').IpcMainInvokeEvent} event */
const describeSender = ({ sender, senderFrame }) => ({
  file: senderFrame.url.split('/').at(-1),
  isTop: senderFrame === sender.mainFrame,
});

ipcMain.handle('echo', (_event, value) => value);
ipcMain.handle('fail', () => {
  throw new Error('Not today.');
});
ipcMain.handle('sender', describeSender);
ipcMain.handle('forget', () => void Promise.reject(new Error('Nobody hears.')));
ipcMain.handle('fetch', async (_event, url) => {
  const partition = session.fromPartition('persist:test');
  const response = await partition.fetch(url);
  const cookies = await partition.cookies.get({ name: 'account' });
  return { text: await response.text(), cookies: cookies.map(({ value }) => value) };
});

// The app loads most of itself before it asks.
await wait(20);
if (app.requestSingleInstanceLock()) {
  app.on('second-instance', (_event, argv) => tell('second', argv.at(-1)));
  app.once('before-quit', (event) => {
    if (!process.argv.includes('--hold')) return;
    event.preventDefault();
    tell('held', null);
  });
  app.on('will-quit', () => tell('will-quit', BrowserWindow.getAllWindows().length));
  app.on('quit', () => tell('quit', null));
  app.whenReady().then(() => {
    tell('ready', createRequire(import.meta.url)('electron').app === app);
    const window = new BrowserWindow({
      width: 700,
      height: 500,
      webPreferences: {
        preload: beside('bridge.cjs'),
        additionalArguments: ['--given=yes'],
        nodeIntegrationInSubFrames: process.argv.includes('--subframes'),
      },
    });
    window.webContents.on('will-navigate', (event) => {
      tell('will-navigate', event.url.split('/').at(-1));
      if (!event.url.endsWith('index.html')) event.preventDefault();
    });
    window.webContents.setWindowOpenHandler(({ url }) => {
      tell('open', url.split('/').at(-1));
      return { action: 'deny' };
    });
    window.on('closed', () => app.quit());
    window.on('session-end', () => tell('session-end', null));
    window.loadFile(beside('index.html'));
    ipcMain.on('hide', () => window.hide());
  });
} else {
  tell('refused', null);
  app.quit();
}
