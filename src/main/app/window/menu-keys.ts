import { app, Menu, type MenuItemConstructorOptions } from 'electron';

/** What the View menu holds on every system. */
export function viewItems(): MenuItemConstructorOptions[] {
  const developerItems: MenuItemConstructorOptions[] = app.isPackaged
    ? []
    : [{ role: 'reload' }, { role: 'toggleDevTools' }, { type: 'separator' }];
  return [
    ...developerItems,
    { role: 'resetZoom' },
    { role: 'zoomIn' },
    // On many keyboards the plus needs Shift, which nobody presses for it.
    { role: 'zoomIn', accelerator: 'CommandOrControl+=', visible: false },
    { role: 'zoomOut' },
  ];
}

/**
 * Only macOS shows a menu, but the keys of one count everywhere, and those of the shell's own would
 * close the window, quit the app and load the page anew under the player's hands.
 */
export function setMenuKeys(): void {
  if (process.platform === 'darwin') return;
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'View', submenu: viewItems() }]));
}
