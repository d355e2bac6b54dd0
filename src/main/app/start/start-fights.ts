import { app, shell } from 'electron';
import type { Account } from '@/main/account/account-session';
import { appState } from '@/main/app/app-state';
import { installFightImage } from '@/main/fights/aion2-fight-image';
import { keepsFight } from '@/main/fights/aion2-fight-retention';
import { registerBackupChannels } from '@/main/fights/backups/aion2-backup-channels';
import {
  type AccountHistory,
  type HistoryServices,
  openAccountHistory,
} from '@/main/fights/history/account-history';
import { registerHistoryChannels } from '@/main/fights/history/aion2-history-channels';
import type { Channels } from '@/main/system/handle';
import { overlaySettings } from './start-overlay';

interface FightServices extends Pick<HistoryServices, 'supportContext' | 'log'> {
  account: Account;
}

/** Keeps every account's fights, and lets the pages read them. */
export function startFights(channels: Channels, services: FightServices): AccountHistory {
  const { account, supportContext, log } = services;
  const catalog = () => appState.latestCombatCatalog;
  const history = openAccountHistory(account, {
    directory: app.getPath('userData'),
    appVersion: app.getVersion(),
    supportContext,
    keeps: keepsFight({ settings: overlaySettings, catalog, log }),
    gameRuns: () => appState.overlay?.gameRuns() ?? false,
    mayUpload: () => !appState.replay,
    fightKept: (combat) => appState.readings?.fightKept(combat),
    catalog,
    log,
  });
  registerHistoryChannels(channels, account, history);
  registerBackupChannels(channels, { account, history, log });
  installFightImage(channels, {
    pictures: () => app.getPath('pictures'),
    showInFolder: (path) => shell.showItemInFolder(path),
  });
  return history;
}
