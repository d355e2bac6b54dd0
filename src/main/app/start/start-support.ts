import { app, BrowserWindow } from 'electron';
import { account, meterUser } from '@/main/account/account-session';
import { appState } from '@/main/app/app-state';
import type { SupportContext } from '@/main/fights/history/aion2-combat-history';
import { debugLog, openSupportLog } from '@/main/support/aion2-support-log';
import { createMeterLog, type MeterLog } from '@/main/support/meter-log';
import { sessionPerformance } from '@/main/support/session-performance';
import { sessionWorkload } from '@/main/support/session-workload';
import { registerSupportChannels, type SupportServices } from '@/main/support/support-channels';
import { followWindowTime, startUsageAnalytics } from '@/main/support/usage-analytics';
import { registerUsageChannels } from '@/main/support/usage-channels';
import { hasLivePage } from '@/main/system/page-push';
import { captureAccess } from '@/shared/capture/meter-setup';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';

function isOnScreen(window: BrowserWindow) {
  return window.isVisible() && !window.isMinimized();
}

/** Counts how the app is used, unless the player keeps that to themselves. */
export function startUsage(): void {
  startUsageAnalytics();
  followWindowTime(() => {
    const window = appState.mainWindow;
    if (!hasLivePage(window)) return { visible: false, focused: false };
    return { visible: isOnScreen(window) && appState.mainPageShown, focused: window.isFocused() };
  });
  registerUsageChannels();
}

export interface Support extends Pick<MeterLog, 'logEncounter' | 'logParty'> {
  /** Hears of every status that the windows are told. */
  followMeter(status: MeterStatus): void;
  /** What is known about the time of a fight. */
  context: SupportContext;
  /** Gives the next account a log and a profile of its own. */
  switchAccount(userId: string | null): void;
}

interface SupportOptions extends Pick<SupportServices, 'updates'> {
  meterEnabled(): boolean;
}

/** Opens the support log and measures the app's processes while the damage meter is on. */
export function startSupport({ updates, meterEnabled }: SupportOptions): Support {
  const log = openSupportLog(app.getPath('userData'), {
    vantorVersion: app.getVersion(),
    platform: process.platform,
    arch: process.arch,
  });
  const meterLog = createMeterLog(debugLog);

  const profile = sessionPerformance({
    enabled: () => meterUser() !== null && meterEnabled(),
    windows: () =>
      BrowserWindow.getAllWindows()
        .filter(hasLivePage)
        .map((window) => ({
          page: window.webContents,
          role:
            window === appState.mainWindow
              ? 'app-window'
              : (appState.overlay?.sessionRole(window.webContents.id) ?? 'renderer'),
          visible: isOnScreen(window),
        })),
    collector: () => appState.aion2Collector?.performanceSample() ?? null,
    workload: () =>
      sessionWorkload({
        ...meterLog.latest(),
        history: account.history?.footprint() ?? null,
        capture: appState.aion2Collector?.captureFootprint() ?? null,
      }),
  });
  app.on('will-quit', profile.dispose);

  registerSupportChannels({
    log,
    updates,
    recordMeter() {
      const { meter } = meterLog.latest();
      if (meter) meterLog.recordMeterReading(meter, true);
    },
    captureSupported: () => appState.replay !== null || captureAccess(process.platform) !== null,
    performance: profile.snapshot,
    combatLog: async () => (await appState.aion2Collector?.recentGameFrames()) ?? null,
  });

  return {
    logEncounter: meterLog.logEncounter,
    logParty: meterLog.logParty,
    followMeter(status) {
      meterLog.recordMeterReading(status);
      profile.refresh();
    },
    context: (firstHitAt) => log.supportDiagnostics(firstHitAt),
    switchAccount(userId) {
      profile.clear();
      log.switchDiagnosticAccount(userId);
      meterLog.forgetReadings();
      debugLog('session-changed', { signedIn: userId !== null });
    },
  };
}
