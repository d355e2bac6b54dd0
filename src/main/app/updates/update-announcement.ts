import { notify } from '@/main/system/notify';
import type { UpdateState } from '@/shared/app-update';

export const RETRY_MS = 30_000;

interface AnnouncementOptions {
  allowed(): boolean;
  inCombat(): boolean;
  openApp(): void;
}

/** Tells of a finished download once per version, and never in the middle of a fight. */
export function updateAnnouncement({ allowed, inCombat, openApp }: AnnouncementOptions) {
  let announced: string | null = null;
  let retry: NodeJS.Timeout | undefined;

  return function follow(state: UpdateState): void {
    clearTimeout(retry);
    if (state.status !== 'ready' || state.version === announced || !allowed()) return;
    if (inCombat()) {
      retry = setTimeout(() => follow(state), RETRY_MS);
      retry.unref();
      return;
    }
    const shown = notify(
      `Brevane ${state.version} is ready`,
      'Restart the app to update. It takes a few seconds and does not close your game.',
      { clicked: openApp },
    );
    if (shown) announced = state.version;
  };
}
