import { cpSync, mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { installGame } from 'stand-ins/addon/game';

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
