import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import { BrowserWindow, clipboard, dialog, shell } from 'electron';
import type { Account } from '@/main/account/account-session';
import type { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import type { Channels } from '@/main/system/handle';
import { hasLivePage } from '@/main/system/page-push';
import type { UpdateChannel, UpdateState } from '@/shared/app-update';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { isSourceKey, type StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { Aion2SupportLog } from './aion2-support-log';
import { appSupportReport, supportReport } from './aion2-support-report';
import { type BugReportSources, saveBugReport } from './bug-report';
import { debugLogTail } from './debug-log-tail';

export interface SupportServices
  extends Required<Pick<BugReportSources, 'performance' | 'combatLog'>> {
  account: Account;
  requireHistoryWindow(): Pick<Aion2CombatHistory, 'combat' | 'diagnostics'>;
  log: Aion2SupportLog;
  updates: { state(): UpdateState; channel(): UpdateChannel };
  /** Notes how the meter stands right now. */
  recordMeter(): void;
  /** Whether this machine can capture the game, which is what the log is mostly about. */
  captureSupported(): boolean;
}

async function chooseReportFile(parent: BrowserWindow | null): Promise<string | null> {
  if (!hasLivePage(parent)) return null;
  const { canceled, filePath } = await dialog.showSaveDialog(parent, {
    title: 'Save bug report',
    defaultPath: `brevane-bug-report-${new Date().toISOString().slice(0, 10)}.json`,
    filters: [{ name: 'Bug report', extensions: ['json'] }],
  });
  return canceled || !filePath ? null : filePath;
}

export function registerSupportChannels({ handle }: Channels, services: SupportServices): void {
  const { account, log, updates, recordMeter, captureSupported, performance, combatLog } = services;
  const { meterUser, requireSession } = account;
  let saving = false;

  const appReport = () =>
    appSupportReport(log.supportDiagnostics(), updates.state(), updates.channel());

  /** For a fight that was saved without what the log knew of its time. */
  function unrecorded({ adapterVersion, snapshot }: StoredCombat): DiagnosticContext {
    const context = log.supportDiagnostics();
    return {
      ...context,
      metadata: { ...context.metadata, vantorVersion: adapterVersion },
      fromAt: snapshot.firstHitAt ?? 0,
      toAt: snapshot.lastHitAt ?? 0,
      truncated: true,
      entries: [],
      latest: {},
    };
  }

  handle('aion2:support-report', async (_event, sourceKey) => {
    requireSession();
    if (sourceKey === undefined || sourceKey === null) {
      recordMeter();
      return supportReport(log.supportDiagnostics());
    }
    if (!isSourceKey(sourceKey)) throw new Error('Invalid fight key.');
    const isCurrent = account.sameAccount();
    const history = services.requireHistoryWindow();
    const fight = await history.combat(sourceKey);
    if (!fight) throw new Error('This fight is no longer on this PC.');
    const context = await history.diagnostics(sourceKey);
    if (!isCurrent()) throw new Error('Your Brevane session changed.');
    return supportReport(context ?? unrecorded(fight), fight);
  });

  handle('app:copy-support-report', () => clipboard.writeText(appReport()));

  handle('app:save-bug-report', async ({ sender }, description) => {
    if (saving) throw new Error('A report is already being saved.');
    saving = true;
    try {
      return await saveBugReport(description, {
        owner: meterUser,
        chooseFile: () => chooseReportFile(BrowserWindow.fromWebContents(sender)),
        report: () =>
          meterUser() === null ? appReport() : supportReport(log.supportDiagnostics()),
        performance,
        combatLog,
      });
    } finally {
      saving = false;
    }
  });

  handle('app:debug-log-tail', () => {
    requireSession();
    const enabled = captureSupported();
    return { enabled, path: log.path, lines: enabled ? debugLogTail(log.path) : [] };
  });

  handle('app:reveal-debug-log', async () => {
    requireSession();
    if (existsSync(log.path)) shell.showItemInFolder(log.path);
    else await shell.openPath(dirname(log.path));
  });
}
