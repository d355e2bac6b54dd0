// Gives the app an updater that has always found a version: the first one fails to install, and the
// installer of the next one ends the app as it stands.
import { EventEmitter } from 'node:events';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { app } from 'electron';

let installed = 0;
const autoUpdater = Object.assign(new EventEmitter(), {
  autoInstallOnAppQuit: true,
  setFeedURL() {},
  async checkForUpdates() {
    autoUpdater.emit('checking-for-update');
    setTimeout(() => autoUpdater.emit('update-downloaded', { version: '2.0.0' }));
    // What nobody installs has its turn when the app ends.
    app.once('quit', () => {
      if (autoUpdater.autoInstallOnAppQuit) console.log('The installer runs.');
    });
  },
  quitAndInstall() {
    installed += 1;
    if (installed === 1) autoUpdater.emit('error', new Error('EACCES'));
    else process.kill(process.pid, 'SIGKILL');
  },
});

const load = createRequire(join(import.meta.dirname, '../../out/main/index.js'));
const id = load.resolve('electron-updater');
load.cache[id] = { id, filename: id, loaded: true, exports: { autoUpdater } };

// Only a packaged app updates itself, and only one that is not packaged plays a recorded game.
Object.defineProperty(app, 'isPackaged', {
  get: () => new Error().stack.includes('startAppUpdates'),
});
