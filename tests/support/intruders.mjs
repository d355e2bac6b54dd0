// Gives the bridge to pages that must not have it, so that only the checks behind it can refuse them.
import { join } from 'node:path';
import { app, BrowserWindow } from 'electron';

const preload = join(import.meta.dirname, '../../out/bridge/main-window.cjs');

app.on('browser-window-created', (_event, { options }) => {
  options.webPreferences.nodeIntegrationInSubFrames = true;
});
app.once('ready', () => {
  const stranger = new BrowserWindow({ show: false, webPreferences: { preload } });
  void stranger.loadURL('data:text/html,<title>Stranger</title>');
});
