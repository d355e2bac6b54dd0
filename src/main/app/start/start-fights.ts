import { app, shell } from 'electron';
import type { HistoryServices } from '@/main/account/account-history';
import { appState } from '@/main/app/app-state';
import { installFightImage } from '@/main/fights/aion2-fight-image';
import { keepsFight } from '@/main/fights/aion2-fight-retention';
import { registerBackupChannels } from '@/main/fights/backups/aion2-backup-channels';
import { registerHistoryChannels } from '@/main/fights/history/aion2-history-channels';
import { overlaySettings } from './start-overlay';

type Log = (event: string, fields: object) => void;

/** What every account's fight history works with. */
export function historyServices(log: Log): HistoryServices {
  const catalog = () => appState.latestCombatCatalog;
  return {
    directory: app.getPath('userData'),
    appVersion: app.getVersion(),
    keepsFight: keepsFight({ settings: overlaySettings, catalog, log }),
    mayUpload: () => !appState.replay,
    catalog,
    log,
  };
}

export function registerFightChannels(log: Log): void {
  registerHistoryChannels();
  registerBackupChannels({ log });
  installFightImage({
    pictures: () => app.getPath('pictures'),
    showInFolder: (path) => shell.showItemInFolder(path),
  });
}
