import { appState } from '@/main/app/app-state';
import { showMainWindow } from '@/main/app/window/main-window';
import { notify } from '@/main/system/notify';
import { sendToPage } from '@/main/system/page-push';
import { type GuideHandoff, guideDesktopLink, guideHandoff } from '@/shared/guide-handoff';

type TellWidgets = (channel: 'guide:handoff', guide: GuideHandoff) => void;

let tellWidgets: TellWidgets | null = null;

/** From now on a guide goes to the pages at once. Until then it waits for them. */
export function deliverGuides(tell: TellWidgets): void {
  tellWidgets = tell;
}

export function followGuide(guide: GuideHandoff): void {
  appState.pendingGuide = guide;
  if (!tellWidgets) return;
  sendToPage(showMainWindow(), 'guide:handoff', guide);
  tellWidgets('guide:handoff', guide);
}

export function receiveGuide(value: unknown): void {
  const guide = guideHandoff(value);
  if (guide) followGuide(guide);
}

/** Takes the links that the system starts the app with, whichever instance they reach. */
export function launchGuideArguments(argv: readonly string[]): void {
  const guides = argv.map(guideHandoff).filter((guide) => guide !== null);
  for (const guide of guides) followGuide(guide);
  if (guides.length === 0 && tellWidgets && argv.some(guideDesktopLink))
    notify(
      'Could not open that guide',
      'The link did not arrive whole. Copy it from the web page and paste it under Daevanion, Import guide.',
    );
}
