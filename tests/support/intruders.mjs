// Gives the bridge to pages that must not have it, so that only the checks behind it can refuse them,
// and asks for what no page may have.
import { join } from 'node:path';
import { app, BrowserWindow, session } from 'electron';

const preload = join(import.meta.dirname, '../../out/bridge/main-window.cjs');

/** @param {string} what */
const fault = (what) => console.error(`[shell] Something failed: ${what}`);

/** What each session asks before a page gets something; without one, pages get everything. */
const guards = new Map();

app.on('browser-window-created', (_event, { options }) => {
  if (options.webPreferences.sandbox === false) fault('a window has no sandbox');
  options.webPreferences.nodeIntegrationInSubFrames = true;
});
app.once('ready', () => {
  const sessions = [session.defaultSession, session.fromPartition('persist:bv-auth')];
  for (const one of sessions) one.setPermissionRequestHandler = (guard) => guards.set(one, guard);
  const stranger = new BrowserWindow({ show: false, webPreferences: { preload } });
  stranger.webContents.once('did-finish-load', () => {
    const granted = () => fault('a page got the microphone');
    const request = { requestingUrl: 'https://stranger.test/' };
    for (const one of sessions)
      if (guards.has(one))
        guards.get(one)(null, 'media', (/** @type {boolean} */ yes) => yes && granted(), request);
      else granted();
  });
  void stranger.loadURL('data:text/html,<title>Stranger</title>');
});
