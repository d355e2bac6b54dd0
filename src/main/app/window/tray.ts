import { join } from 'node:path';
import { app, Menu, nativeImage, Tray } from 'electron';
import { appRootDir } from '@/main/app/app-folders';

const TRAY_ICON_SCALE_FACTOR = 2;
const TRAY_ICON_PIXELS = 32;

interface TrayActions {
  openApp(): void;
  checkForUpdates(): void;
  quit(): void;
}

function trayImage() {
  const path = app.isPackaged
    ? join(process.resourcesPath, 'tray-icon.png')
    : join(appRootDir(), 'build/icon.png');
  const icon = nativeImage.createFromPath(path);
  if (icon.isEmpty()) return null;
  const size = { width: TRAY_ICON_PIXELS, height: TRAY_ICON_PIXELS, quality: 'best' } as const;
  return nativeImage.createFromBuffer(icon.resize(size).toPNG(), {
    scaleFactor: TRAY_ICON_SCALE_FACTOR,
  });
}

/** Null when there can be no tray icon; the app then ends with its window. */
export function startTray({ openApp, checkForUpdates, quit }: TrayActions): Tray | null {
  const image = trayImage();
  if (!image) {
    console.warn('[tray] icon missing, running without a tray');
    return null;
  }
  try {
    const tray = new Tray(image);
    tray.setToolTip('Brevane');
    tray.setContextMenu(
      Menu.buildFromTemplate([
        { label: 'Open Brevane', click: openApp },
        { label: 'Check for updates', click: checkForUpdates },
        { type: 'separator' },
        { label: 'Quit Brevane', click: quit },
      ]),
    );
    tray.on('click', openApp);
    return tray;
  } catch (error) {
    console.warn('[tray] could not create tray icon', error);
    return null;
  }
}
