import { app, BrowserWindow } from 'electron';
import { appState } from '@/main/app/app-state';
import type { AccountHistory } from '@/main/fights/history/account-history';
import type { SupportContext } from '@/main/fights/history/aion2-combat-history';
import { debugLog, openSupportLog } from '@/main/support/aion2-support-log';
import { createMeterLog, type MeterLog } from '@/main/support/meter-log';
import { sessionPerformance } from '@/main/support/session-performance';
import { sessionWorkload } from '@/main/support/session-workload';
import { registerSupportChannels, type SupportServices } from '@/main/support/support-channels';
import { followWindowTime, startUsageAnalytics } from '@/main/support/usage-analytics';
import { registerUsageChannels } from '@/main/support/usage-channels';
import type { Channels } from '@/main/system/handle';
import { hasLivePage, isOnScreen } from '@/main/system/page-push';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';

/** Counts how the app is used, unless the player keeps that to themselves. */
export function startUsage(channels: Channels): void {
  startUsageAnalytics();
  followWindowTime(() => {
    const window = appState.mainWindow;
    return {
      visible: isOnScreen(window) && appState.mainPageShown,
      focused: hasLivePage(window) && window.isFocused(),
    };
  });
  registerUsageChannels(channels, (shown) => {
    appState.mainPageShown = shown;
  });
}

export interface Support extends Pick<MeterLog, 'logEncounter' | 'logParty'> {
  /** Hears of every status that the windows are told. */
  followMeter(status: MeterStatus): void;
  /** What is known about the time of a fight. */
  context: SupportContext;
}

interface SupportOptions extends Pick<SupportServices, 'account' | 'updates'> {
  history(): AccountHistory;
  meterEnabled(): boolean;
}

/** Opens the support log and measures the app's processes while the damage meter is on. */
export function startSupport(channels: Channels, options: SupportOptions): Support {
  const { account, history, updates, meterEnabled } = options;
  const log = openSupportLog(app.getPath('userData'), {
    vantorVersion: app.getVersion(),
    platform: process.platform,
    arch: process.arch,
  });
  const meterLog = createMeterLog(debugLog);

  const profile = sessionPerformance(channels, {
    enabled: () => account.meterUser() !== null && meterEnabled(),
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
        history: history().history()?.footprint() ?? null,
        capture: appState.aion2Collector?.captureFootprint() ?? null,
      }),
  });
  app.on('will-quit', profile.dispose);

  /** Gives each account a log and a profile of its own. */
  function switchAccount(userId: string | null) {
    profile.clear();
    log.switchDiagnosticAccount(userId);
    meterLog.forgetReadings();
    debugLog('session-changed', { signedIn: userId !== null });
  }
  account.perAccount(switchAccount, () => switchAccount(null));

  registerSupportChannels(channels, {
    account,
    requireHistoryWindow: () => history().requireHistoryWindow(),
    log,
    updates,
    recordMeter() {
      const { meter } = meterLog.latest();
      if (meter) meterLog.recordMeterReading(meter, true);
    },
    captureSupported: () => appState.meterAccess !== null,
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
  };
}
