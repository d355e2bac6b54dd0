import { app, Menu, type MenuItemConstructorOptions, shell } from 'electron';
import { EXTERNAL_LINKS } from '@/main/app/external-links';
import type { UpdateState } from '@/shared/app-update';
import { viewItems } from './menu-keys';

interface UpdateActions {
  checkForUpdates(): void;
  installUpdate(): void;
}

function updateItem(
  { status }: UpdateState,
  { checkForUpdates, installUpdate }: UpdateActions,
): MenuItemConstructorOptions {
  if (status === 'ready') return { label: 'Restart to Update…', click: installUpdate };
  if (status === 'checking') return { label: 'Checking for Updates…', enabled: false };
  if (status === 'downloading') return { label: 'Downloading Update…', enabled: false };
  return { label: 'Check for Updates…', click: checkForUpdates };
}

const separator: MenuItemConstructorOptions = { type: 'separator' };

export function setMacAppMenu(update: UpdateState, actions: UpdateActions): void {
  if (process.platform !== 'darwin') return;
  const link = (label: string, address: string): MenuItemConstructorOptions => ({
    label,
    click: () => void shell.openExternal(address),
  });
  Menu.setApplicationMenu(
    Menu.buildFromTemplate([
      {
        label: app.name,
        submenu: [
          { role: 'about' },
          updateItem(update, actions),
          separator,
          { role: 'services' },
          separator,
          { role: 'hide' },
          { role: 'hideOthers' },
          { role: 'unhide' },
          separator,
          { role: 'quit' },
        ],
      },
      { role: 'editMenu' },
      {
        label: 'View',
        submenu: [...viewItems(), separator, { role: 'togglefullscreen' }],
      },
      { role: 'windowMenu' },
      {
        role: 'help',
        submenu: [
          link('Brevane Website', EXTERNAL_LINKS.website),
          link('Get Help on Discord', EXTERNAL_LINKS.discord),
        ],
      },
    ]),
  );
}
