import type Electron from 'electron';
import { nativeImage, type ShellImage } from '../desktop/native-image';
import { pretend } from '../desktop/shell-state';
import { BrowserWindow } from './browser-window';

/** Pictures of the app's own windows: those of other programs are out of a browser's reach. */
export const desktopCapturer = {
  async getSources({ types, thumbnailSize }: Electron.SourcesOptions) {
    pretend('pictures of the windows of other programs');
    if (!types.includes('window')) return [];
    const { width, height } = thumbnailSize ?? { width: 150, height: 150 };
    const windows = BrowserWindow.getAllWindows().filter((window) => window.isVisible());
    return Promise.all(
      windows.map(async (window) => {
        const picture = (await window.capturePage()) as unknown as ShellImage;
        const size = picture.getSize();
        const scale = Math.min(1, width / size.width, height / size.height);
        return {
          id: `window:${window.id}:0`,
          name: window.getTitle(),
          display_id: '',
          appIcon: nativeImage.createEmpty(),
          thumbnail:
            width === 0 || height === 0
              ? nativeImage.createEmpty()
              : scale < 1
                ? picture.resize({ width: size.width * scale, height: size.height * scale })
                : picture,
        };
      }),
    );
  },
};
