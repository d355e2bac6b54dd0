import { app, type BrowserWindow, screen } from 'electron';
import type { Account } from '@/main/account/account-session';
import { askArmory, guideArmoryRequest } from '@/main/account/armory-requests';
import { appState } from '@/main/app/app-state';
import type { Channels } from '@/main/system/handle';
import { sendToPage } from '@/main/system/page-push';
import { type GuideDrawing, guideDrawing } from '@/shared/aion2-guides/snapshot';
import type { GuideHandoff } from '@/shared/guide-handoff';
import { deliverGuides } from './guide-links';

interface GuideServices {
  account: Account;
  showMainWindow(): BrowserWindow | null;
  tellWidgets(channel: 'guide:handoff', guide: GuideHandoff): void;
  publishGuidePreview(drawing: GuideDrawing | null): void;
  detectGame(): Promise<{ game: string }>;
}

export function registerGuideChannels(
  { handle, senderName }: Channels,
  services: GuideServices,
): void {
  const { account, showMainWindow, tellWidgets } = services;
  /** Counts the requests for a preview, so that a late answer can tell it is outdated. */
  let guidePreviewRequest = 0;
  deliverGuides((guide) => {
    sendToPage(showMainWindow(), 'guide:handoff', guide);
    tellWidgets('guide:handoff', guide);
  });

  handle('guide:pending', () => appState.pendingGuide);
  handle('guide:clear-pending', () => {
    appState.pendingGuide = null;
  });
  handle('guide:character-observation', () => appState.characterObservation);

  handle('guide:displays', () => {
    const current = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
    return screen.getAllDisplays().map(({ id, bounds, scaleFactor }) => ({
      id: String(id),
      width: bounds.width,
      height: bounds.height,
      scaleFactor,
      current: id === current.id,
    }));
  });

  handle('guide:armory', async (_event, request) => {
    if (!guideArmoryRequest(request)) throw new Error('Invalid Armory request.');
    const token = await account.accountToken();
    if (!token) throw new Error('Sign in before using Armory.');
    return askArmory(request, token);
  });

  handle('guide:preview', async (event, drawing) => {
    if (drawing !== null && senderName(event) !== 'main')
      throw new Error('Guide preview belongs to the main window.');
    if (drawing !== null && !guideDrawing(drawing)) throw new Error('Invalid guide preview.');
    guidePreviewRequest += 1;
    const request = guidePreviewRequest;
    if (drawing !== null && app.isPackaged)
      throw new Error('Screen preview is available in development builds only.');
    if (drawing !== null && process.platform === 'win32') {
      const { game } = await services.detectGame();
      if (game !== 'not-running')
        throw new Error('Close AION 2 before using the simulated screen preview.');
    }
    if (request === guidePreviewRequest) services.publishGuidePreview(drawing);
  });
}
