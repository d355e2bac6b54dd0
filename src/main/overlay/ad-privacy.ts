import { app, type BrowserWindow } from 'electron';
import type { Channels } from '@/main/system/handle';
import { overwolfHost } from '@/main/system/overwolf-host';

/** Lets the pages ask for the player's consent to ads, which is the host's to manage. */
export function followAdPrivacy(
  { handle }: Channels,
  mainWindow: () => BrowserWindow | null,
): void {
  handle('ads:consent-required', async () => {
    if (!app.isPackaged && process.env.BV_AD_CONSENT_PREVIEW === '1') return true;
    // Without the host there are no ads.
    return (await overwolfHost()?.isCMPRequired?.()) ?? false;
  });
  handle('ads:open-privacy-settings', async (_event, tab) => {
    const host = overwolfHost();
    if (!host?.openAdPrivacySettingsWindow)
      throw new Error('This installation shows no ads and has no ad privacy settings.');
    const window = mainWindow();
    const parent = window && !window.isDestroyed() ? { parent: window, modal: true } : {};
    await host.openAdPrivacySettingsWindow({
      tab,
      backgroundColor: '#111318',
      preLoaderSpinnerColor: '#5865f2',
      ...parent,
    });
  });
}
