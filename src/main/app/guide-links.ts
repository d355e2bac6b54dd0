import { appState } from '@/main/app/app-state';
import { notify } from '@/main/system/notify';
import { type GuideHandoff, guideDesktopLink, guideHandoff } from '@/shared/guide-handoff';

/** Null until the app has started. */
let deliver: ((guide: GuideHandoff) => void) | null = null;

/** From now on a guide goes to the pages at once. Until then it waits for them. */
export function deliverGuides(toPages: (guide: GuideHandoff) => void): void {
  deliver = toPages;
}

export function followGuide(guide: GuideHandoff): void {
  appState.pendingGuide = guide;
  deliver?.(guide);
}

export function receiveGuide(value: unknown): void {
  const guide = guideHandoff(value);
  if (guide) followGuide(guide);
}

/** Takes the links that the system starts the app with, whichever instance they reach. */
export function launchGuideArguments(argv: readonly string[]): void {
  const guides = argv.map(guideHandoff).filter((guide) => guide !== null);
  for (const guide of guides) followGuide(guide);
  if (guides.length === 0 && deliver && argv.some(guideDesktopLink))
    notify(
      'Could not open that guide',
      'The link did not arrive whole. Copy it from the web page and paste it under Daevanion, Import guide.',
    );
}
