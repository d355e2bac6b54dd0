import { cpSync, mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { installGame } from 'stand-ins/addon/game';
import type { Computer } from '@/main/addon/addon-folder-search';

export const SHIPPED_ADDON = join(import.meta.dirname, '../../stand-ins/addon/Brevane');

/** A folder with the game in it and a user-data folder that names it as the player's choice. */
export function gameComputer() {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'bv-addon-')));
  const userData = join(folder, 'user');
  mkdirSync(userData);
  const client = installGame(join(folder, 'World of Warcraft'));
  const addonsPath = join(client, 'Interface', 'AddOns');
  const locationPath = join(userData, 'addon-location.json');
  writeFileSync(locationPath, JSON.stringify({ clientPath: client }));
  return {
    folder,
    userData,
    client,
    addonsPath,
    locationPath,
    installAddon: () => cpSync(SHIPPED_ADDON, join(addonsPath, 'Brevane'), { recursive: true }),
    dispose: () => rmSync(folder, { recursive: true, force: true }),
  };
}

/** A computer of any system whose drives and folders all lie in one folder. */
export function computerIn(
  folder: string,
  platform: NodeJS.Platform,
  env: NodeJS.ProcessEnv = {},
): Computer {
  return {
    platform,
    env,
    home: join(folder, 'home'),
    applications: join(folder, 'Applications'),
    drive: (letter) => join(folder, letter),
  };
}
