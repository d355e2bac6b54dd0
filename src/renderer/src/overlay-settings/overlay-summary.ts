import type { OverlaySettings, OverlayStatus } from '@/shared/overlay/overlay';

type SummarySource = Pick<OverlayStatus, 'runningGame'> & {
  settings: Pick<OverlaySettings, 'mode' | 'onlyAboveGame' | 'systemNotifications'>;
};

interface OverlaySummary {
  title: string;
  detail: string;
  active: boolean;
}

export function overlaySummary(
  { settings, runningGame }: SummarySource,
  signedIn = true,
): OverlaySummary {
  if (settings.mode === 'off') {
    const detail = settings.systemNotifications
      ? 'Alerts arrive as desktop notifications'
      : 'Alerts only show in the app';
    return { title: 'Off', detail, active: false };
  }
  if (!signedIn) {
    return { title: 'Waiting for you', detail: 'Shows once you have signed in', active: false };
  }
  // While a game runs, other programs are left free, if the system tells which one is in front.
  const keepsToGame = settings.onlyAboveGame && window.bvVantor.platform === 'win32';
  if (runningGame && (settings.mode === 'playing' || keepsToGame))
    return { title: 'On', detail: `Over ${runningGame}`, active: true };
  if (settings.mode === 'always') return { title: 'On', detail: 'Over any app', active: true };
  return {
    title: 'Waiting for a game',
    detail: 'Turns on when one of your games runs',
    active: false,
  };
}
