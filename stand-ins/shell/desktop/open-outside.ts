/*
 * Opens addresses, files and folders through openOutside, and notes them in shellState before
 * trying.
 */
import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type Electron from 'electron';
import { openOutside } from '../browser/browser';
import { hasDisplay } from '../browser/chromium';
import { pretend, shellState } from './shell-state';

type RealShell = Pick<Electron.Shell, 'openExternal' | 'openPath' | 'showItemInFolder'>;

export const shell: RealShell = {
  async openExternal(url) {
    // An address that can't be parsed throws here, before it is noted.
    const address = new URL(url);
    shellState.openedAddresses.push(url);
    if (address.protocol === 'http:' || address.protocol === 'https:') await openOutside(url);
    else pretend(`other programs for ${address.protocol} links`);
  },
  async openPath(path) {
    shellState.openedPaths.push(path);
    if (!existsSync(path)) return 'The file does not exist.';
    if (hasDisplay()) await openOutside(pathToFileURL(path).href);
    // Electron's openPath reports a failure as text, so an empty string means success.
    return '';
  },
  showItemInFolder(path) {
    shellState.openedPaths.push(path);
    const folder = dirname(path);
    if (!hasDisplay() || !existsSync(folder)) return;
    // Nobody awaits this promise, so a failure has to end here or it would be an unhandled
    // rejection.
    openOutside(pathToFileURL(folder).href).catch(() => {});
  },
};
