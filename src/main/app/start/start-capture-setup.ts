import { app, shell } from 'electron';
import { captureHelper, shippedCaptureProgram } from '@/main/app/app-folders';
import { appState } from '@/main/app/app-state';
import {
  type CaptureSetup,
  installCaptureSetup,
  registerCaptureSetupChannels,
} from '@/main/capture/aion2-capture-setup';
import {
  installFrameRecording,
  registerFrameRecordingChannels,
} from '@/main/capture/aion2-frame-recording';
import { installLinuxCaptureAccess, linuxCaptureStatus } from '@/main/capture/aion2-linux-capture';
import { aion2NpcapStatus, thisMachine } from '@/main/capture/aion2-npcap';
import { installNpcapSetup, playerMachine } from '@/main/capture/aion2-npcap-install';
import { recordFeatureUse } from '@/main/support/usage-analytics';
import { sendToPage } from '@/main/system/page-push';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { captureAccess } from '@/shared/capture/meter-setup';
import type { PushChannel, Pushes } from '@/shared/channels';

export interface CaptureSetupServices {
  log(event: string, fields: object): void;
  /** Tells the overlay's widgets. */
  tellWidgets<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void;
  meterEnabled(): boolean;
}

/** Follows whether this machine can capture, and lets the player set it up from the windows. */
export function startCaptureSetup(services: CaptureSetupServices): CaptureSetup {
  const { log, tellWidgets, meterEnabled } = services;
  const { replay } = appState;
  const access = replay ? 'npcap' : captureAccess(process.platform);
  const linuxStatus = () => linuxCaptureStatus(captureHelper());
  const readStatus = async () =>
    replay?.npcapStatus ?? aion2NpcapStatus({ ...thisMachine, linuxStatus });

  const setup = installCaptureSetup({
    access,
    readStatus,
    tracking: meterEnabled,
    captureFailure: () => appState.aion2Collector?.captureFailure() ?? null,
    captureAllowed() {
      // Only a new collector starts through the helper.
      if (process.platform === 'linux') void appState.aion2Collector?.stop();
      void appState.encounterControls?.check();
    },
    tellWindows(channel, ...payload) {
      tellWidgets(channel, ...payload);
      sendToPage(appState.mainWindow, channel, ...payload);
    },
    log,
    recordFeatureUse: (feature, action) => recordFeatureUse({ feature, action }),
  });
  const installer =
    process.platform === 'linux'
      ? installLinuxCaptureAccess(setup.publishInstall, shippedCaptureProgram())
      : installNpcapSetup(setup.publishInstall, playerMachine(shell.openPath));
  const openAddress = (address: string) => shell.openExternal(address);
  registerCaptureSetupChannels({ setup, installer, readStatus, openAddress });
  return setup;
}

export function startFrameRecording(log: CaptureSetupServices['log']): void {
  const recording = installFrameRecording({
    appVersion: app.getVersion(),
    directory: app.getPath('desktop'),
    applyRecorder: (recorder) => appState.aion2Collector?.setFrameRecorder(recorder),
    publish: (status) => sendToPage(appState.mainWindow, 'aion2:frame-recording-status', status),
    log,
  });
  appState.frameRecording = recording;
  registerFrameRecordingChannels(recording, () => {
    const serverId = appState.aion2Collector?.knownIdentity()?.serverId;
    return aion2ArmoryServer(serverId)?.region ?? 'unknown';
  });
}
