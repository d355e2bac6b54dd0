import type { UpdateState } from '@/shared/app-update';
import { pageSettings } from '@/shared/page-settings';

function unavailable(reason: string) {
  switch (reason) {
    case 'pilot':
      return 'Pilot build: install the next test build manually.';
    case 'development':
      return 'Updates are off in development builds.';
    case 'relocate':
      return 'Move Brevane to Applications to get updates.';
    default:
      return `Can't update itself. Download the latest from ${new URL(pageSettings().webAppOrigin).host}.`;
  }
}

/** The state of the app's updates in one line. */
export function appUpdateSummary(state: UpdateState | null) {
  switch (state?.status) {
    case undefined:
      return 'Checking update status…';
    case 'unavailable':
      return unavailable(state.reason);
    case 'current':
      return state.checkedAt === null ? 'Updates on.' : "You're up to date.";
    case 'checking':
      return 'Checking for updates…';
    case 'downloading':
      return state.percent === null
        ? `Downloading ${state.version}…`
        : `Downloading ${state.version} · ${state.percent}%`;
    case 'ready':
      return `Version ${state.version} is ready. Restart to finish.`;
    case 'failed':
      return "Couldn't check for updates.";
  }
}
