import { join } from 'node:path';
import { app, type BrowserWindow } from 'electron';
import type { Account } from '@/main/account/account-session';
import { captureHelper } from '@/main/app/app-folders';
import { appState } from '@/main/app/app-state';
import { followMainMeter } from '@/main/app/window/main-meter';
import { registerCollectorChannels } from '@/main/capture/aion2-collector-channels';
import { startCollectorProcess } from '@/main/capture/aion2-collector-process';
import { linuxCaptureAllowed } from '@/main/capture/aion2-linux-capture';
import { aion2Replay } from '@/main/capture/aion2-replay';
import { registerTrafficChannel } from '@/main/capture/aion2-traffic-channel';
import { captureSockets } from '@/main/capture/capture-sockets';
import {
  installCombatCatalog,
  registerCombatCatalogChannel,
} from '@/main/fights/aion2-combat-catalog';
import { meterSkipsFight } from '@/main/fights/aion2-fight-retention';
import { installEncounterControls } from '@/main/fights/meter/aion2-meter-controls';
import { registerHudReadingChannel } from '@/main/fights/meter/hud-reading-channel';
import { aion2GameDetection } from '@/main/games/game-detection';
import { aion2CaptureSockets } from '@/main/games/game-sockets';
import { processRunning } from '@/main/games/process-list';
import { registerReadingChannels } from '@/main/readings/aion2-reading-channels';
import { followReadings } from '@/main/readings/aion2-reading-followers';
import type { Channels } from '@/main/system/handle';
import { savedChoice } from '@/main/system/saved-choice';
import { isShuttingDown } from '@/main/system/shutdown';
import { buildSettings } from '@/shared/build-settings';
import { captureAccess } from '@/shared/capture/meter-setup';
import { MINUTE_MS } from '@/shared/clock';
import {
  bossTemplateCodes,
  trainingDummyTemplateCodes,
} from '@/shared/fights/aion2-combat-catalog';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { type CollectorServices, createCollector, finishFights } from './aion2-collector-wiring';
import { startCaptureSetup, startFrameRecording } from './start-capture-setup';
import { meterEnabled, overlaySettings, tellWidgets } from './start-overlay';
import type { Support } from './start-support';

/** Stands for the account that a test of the meter does without. */
const LOCAL_TESTER = 'local-test';

interface MeterServices extends Pick<CollectorServices, 'history' | 'log'> {
  account: Account;
  support: Pick<Support, 'followMeter' | 'logEncounter' | 'logParty'>;
}

function collectorModule() {
  const folder = app.isPackaged ? process.resourcesPath : join(import.meta.dirname, '..');
  return join(folder, 'collector/aion2-collector-boot.js');
}

/** Tells the main window's page of a new status, if there is such a page. */
let publishMainMeter: ((status: MeterStatus) => void) | null = null;

export function followMeter(window: BrowserWindow): void {
  publishMainMeter = followMainMeter(window, () => appState.encounterControls?.status() ?? null);
}

/** Tells the collector the length of a timed parse, and which targets begin one. */
export function sendTimedParse(): void {
  const minutes = overlaySettings().timedParseMinutes;
  appState.aion2Collector?.setTimedParse({
    durationMs: minutes > 0 ? minutes * MINUTE_MS : null,
    templates: trainingDummyTemplateCodes(appState.latestCombatCatalog),
  });
}

/** Sets up the damage meter. The collector itself starts when there is a game to follow. */
export function startMeter(channels: Channels, services: MeterServices): void {
  const { account, history, log, support } = services;
  const { meterUser } = account;
  const { localMeterTest: localTest } = buildSettings;
  const replay = aion2Replay({
    packaged: app.isPackaged,
    localTest,
    authenticated: process.env.BV_AION2_AUTHENTICATED_REPLAY === '1',
  });
  appState.replay = replay;
  appState.meterAccess = replay ? 'npcap' : captureAccess(process.platform);
  const setup = startCaptureSetup(channels, { account, log, tellWidgets, meterEnabled });
  const sockets = captureSockets({
    recorded: replay?.sockets ?? null,
    list: aion2CaptureSockets,
    detectGame: aion2GameDetection,
    log,
  });

  const collector = createCollector({
    directory: app.getPath('userData'),
    startProcess: () =>
      startCollectorProcess(collectorModule(), {
        captureHelper: linuxCaptureAllowed() ? captureHelper() : null,
      }),
    history,
    log,
    logEncounter: support.logEncounter,
    logParty: support.logParty,
    meter: () => appState.encounterControls,
    tellWidgets,
    forgetFieldBossMap: () => appState.readings?.forgetFieldBossMap(),
    characterSeen: (identity) => appState.readings?.characterSeen(identity),
    onAutomaticStart: () => void catalog.current(),
    onFrameRecording: (progress) => appState.frameRecording?.updateProgress(progress),
  });
  appState.aion2Collector = collector;

  const captureSupported = appState.meterAccess !== null;
  const readings = followReadings({
    account,
    playSession: () => appState.observationSession,
    directory: app.getPath('userData'),
    collector,
    captureSupported,
    replaying: replay !== null,
    meterWanted: meterEnabled,
    sharesFieldBosses: () => overlaySettings().shareFieldBossKills,
    windows: {
      publishOwnTimers: (timers) => appState.overlay?.publishOwnTimers(timers),
      publishHiddenCube: (sighting) => appState.overlay?.publishHiddenCube(sighting),
      publishPvp: (status) => appState.overlay?.publishPvp(status),
      publishFieldBossMap: (map) => tellWidgets('aion2:field-boss-map', map),
    },
    log,
  });
  appState.readings = readings;
  // What hears of the last readings goes after the collector.
  finishFights(collector, account);
  registerReadingChannels(channels, { account, collector, readings, captureSupported });

  const catalog = installCombatCatalog({
    directory: app.getPath('userData'),
    onCatalog(latest) {
      appState.latestCombatCatalog = latest;
      collector.setBossTemplates(bossTemplateCodes(latest));
      sendTimedParse();
    },
  });
  registerCombatCatalogChannel(channels, catalog);

  const controls = installEncounterControls(channels, {
    hudHidden: savedChoice('damage-hud-hidden.json'),
    meterEnabled,
    keepLastFight: () => overlaySettings().keepLastFight,
    meterSkipsFight: (fight) =>
      meterSkipsFight(fight, overlaySettings(), appState.latestCombatCatalog),
    sessionUser: () => meterUser() ?? (localTest ? LOCAL_TESTER : null),
    localTest,
    collector: () => collector,
    overlayAllowed: () => appState.overlay !== null && overlaySettings().mode !== 'off',
    showOverlay: (visible) => appState.overlay?.showMeter(visible),
    publish(status) {
      support.followMeter(status);
      appState.overlay?.publishMeter(status);
      publishMainMeter?.(status);
      setup.followEncounter(status.encounter);
    },
    npcapRunning: setup.npcapRunning,
    async captureBlocked() {
      const blocked = await setup.captureBlocked();
      // A fight that began now would be lost.
      return isShuttingDown() ? 'busy' : blocked;
    },
    readyCollector: collector.ready,
    sockets,
    processRunning,
    log,
  });
  appState.encounterControls = controls;
  account.onLeave(controls.sessionChanged);
  app.on('will-quit', () => {
    controls.dispose();
    collector.stop();
  });
  startFrameRecording(channels, { account, log });

  registerHudReadingChannel(channels, { signedIn: () => meterUser() !== null, log });
  registerCollectorChannels(channels, { account, collector, detectGame: aion2GameDetection });
  registerTrafficChannel(channels, {
    account,
    collector,
    captureRunning: setup.npcapRunning,
    sockets,
    diagnostics: controls.diagnostics,
  });
}
