import { join } from 'node:path';
import { app } from 'electron';
import { meterUser } from '@/main/account/account-session';
import { registerCollectorChannels } from '@/main/capture/aion2-collector-channels';
import { type CollectorServices, createCollector } from '@/main/capture/aion2-collector-wiring';
import { CAPTURE_HELPER, linuxCaptureAllowed } from '@/main/capture/aion2-linux-capture';
import { aion2Replay } from '@/main/capture/aion2-replay';
import { registerTrafficChannel } from '@/main/capture/aion2-traffic-channel';
import { captureSockets, type GameDetection } from '@/main/capture/capture-sockets';
import {
  installCombatCatalog,
  registerCombatCatalogChannel,
} from '@/main/fights/aion2-combat-catalog';
import { meterSkipsFight } from '@/main/fights/aion2-fight-retention';
import { installEncounterControls } from '@/main/fights/aion2-meter-controls';
import { registerHudReadingChannel } from '@/main/fights/hud-reading-channel';
import { registerReadingChannels } from '@/main/readings/aion2-reading-channels';
import { followReadings } from '@/main/readings/aion2-reading-followers';
import { sendToPage } from '@/main/system/page-push';
import { savedChoice } from '@/main/system/saved-choice';
import { bossTemplateCodes, trainingDummyTemplateCodes } from '@/shared/aion2-combat-catalog';
import { captureAccess } from '@/shared/meter-setup';
import { appState } from './app-state';
import {
  type CaptureSetupServices,
  startCaptureSetup,
  startFrameRecording,
} from './start-capture-setup';
import { fightSettings } from './start-fights';

export interface MeterServices
  extends Pick<CollectorServices, 'log'>,
    Pick<CaptureSetupServices, 'tellWidgets'> {
  detectGame(): Promise<GameDetection>;
}

const nothing = () => {};
const NO_GAME = { gamePids: [], tcpFlows: [], udpPorts: [] };

function collectorModule() {
  const folder = app.isPackaged ? process.resourcesPath : join(import.meta.dirname, '..');
  return join(folder, 'collector/aion2-collector-boot.js');
}

function isRunning(pid: number) {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

/** Tells the collector the length of a timed parse, and which targets begin one. */
export function sendTimedParse(minutes = 0): void {
  appState.aion2Collector?.setTimedParse({
    durationMs: minutes > 0 ? minutes * 60_000 : null,
    templates: trainingDummyTemplateCodes(appState.latestCombatCatalog),
  });
}

/** Sets up the damage meter. The collector itself starts when there is a game to follow. */
export function startMeter({ log, tellWidgets, detectGame }: MeterServices): void {
  const replay = aion2Replay({
    packaged: app.isPackaged,
    authenticated: process.env.BV_AION2_AUTHENTICATED_REPLAY === '1',
  });
  appState.replay = replay;
  const meterEnabled = () => true;
  const setup = startCaptureSetup({ log, tellWidgets, meterEnabled, recordFeatureUse: nothing });
  const sockets = captureSockets({
    recorded: replay?.sockets ?? null,
    list: async () => NO_GAME,
    detectGame,
    log,
  });

  const collector = createCollector({
    directory: app.getPath('userData'),
    modulePath: collectorModule(),
    captureHelper: () => (linuxCaptureAllowed() ? CAPTURE_HELPER : null),
    log,
    logEncounter: nothing,
    logParty: nothing,
    meter: () => appState.encounterControls,
    tellWidgets,
    forgetFieldBossMap: () => appState.readings?.forgetFieldBossMap(),
    characterSeen: (identity) => appState.readings?.characterSeen(identity),
    onAutomaticStart: () => void catalog.current(),
    onFrameRecording: (progress) => appState.frameRecording?.updateProgress(progress),
  });
  appState.aion2Collector = collector;

  const captureSupported = replay !== null || captureAccess(process.platform) !== null;
  const readings = followReadings({
    directory: app.getPath('userData'),
    collector,
    captureSupported,
    replaying: replay !== null,
    meterWanted: () => true,
    sharesFieldBosses: () => true,
    windows: {
      publishOwnTimers: nothing,
      publishHiddenCube: nothing,
      publishPvp: nothing,
      publishFieldBossMap: nothing,
    },
    log,
  });
  appState.readings = readings;
  registerReadingChannels({ collector, readings, captureSupported });

  const catalog = installCombatCatalog({
    directory: app.getPath('userData'),
    onCatalog(latest) {
      appState.latestCombatCatalog = latest;
      collector.setBossTemplates(bossTemplateCodes(latest));
      sendTimedParse();
    },
  });
  registerCombatCatalogChannel(catalog);

  const controls = installEncounterControls({
    hudHidden: savedChoice('damage-hud-hidden.json'),
    meterEnabled,
    keepLastFight: () => false,
    meterSkipsFight: (fight) =>
      meterSkipsFight(fight, fightSettings(), appState.latestCombatCatalog),
    sessionUser: meterUser,
    collector: () => collector,
    overlayAllowed: () => false,
    showOverlay: nothing,
    publish(status) {
      sendToPage(appState.mainWindow, 'aion2:meter', status);
      setup.followEncounter(status.encounter);
    },
    npcapRunning: setup.npcapRunning,
    captureBlocked: setup.captureBlocked,
    readyCollector: collector.ready,
    sockets,
    processRunning: isRunning,
    log,
  });
  appState.encounterControls = controls;
  startFrameRecording(log);

  registerHudReadingChannel({ signedIn: () => meterUser() !== null, log });
  registerCollectorChannels({ collector, detectGame });
  registerTrafficChannel({
    collector,
    captureRunning: setup.npcapRunning,
    sockets,
    diagnostics: controls.diagnostics,
  });
}

/** Settles when the capture has stopped and the fight under way is handed to the history. */
export async function finishFight(): Promise<void> {
  appState.encounterControls?.dispose();
  appState.aion2Collector?.stopEncounter();
  await appState.aion2Collector?.waitForCaptureStop();
}
