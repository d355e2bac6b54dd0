import { app, shell } from 'electron';
import type { Account } from '@/main/account/account-session';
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
import type { Channels } from '@/main/system/handle';
import { heldFile } from '@/main/system/held-file';
import { sendToPage } from '@/main/system/page-push';
import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type { PushChannel, Pushes } from '@/shared/channels';

interface CaptureServices {
  account: Account;
  log(event: string, fields: object): void;
  /** Tells the overlay's widgets. */
  tellWidgets<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void;
  meterEnabled(): boolean;
}

/** Follows whether this machine can capture, and lets the player set it up from the windows. */
export function startCaptureSetup(channels: Channels, services: CaptureServices): CaptureSetup {
  const { account, log, tellWidgets, meterEnabled } = services;
  const { replay, meterAccess: access } = appState;
  const linuxStatus = () => linuxCaptureStatus(captureHelper());
  const readStatus = async () =>
    replay?.npcapStatus ?? aion2NpcapStatus({ ...thisMachine, linuxStatus });

  const setup = installCaptureSetup({
    access,
    readStatus,
    tracking: meterEnabled,
    captureFailure: () => appState.aion2Collector?.captureFailure() ?? null,
    captureAllowed() {
      // Only a new collector starts through the helper. One that captures has its right already.
      const collector = appState.aion2Collector;
      if (process.platform === 'linux' && !collector?.encounterActive()) void collector?.stop();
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
      : installNpcapSetup(
          setup.publishInstall,
          playerMachine({ hold: heldFile, open: shell.openPath }),
        );
  const openAddress = (address: string) => shell.openExternal(address);
  registerCaptureSetupChannels(channels, { account, setup, installer, readStatus, openAddress });
  return setup;
}

export function startFrameRecording(
  channels: Channels,
  { account, log }: Pick<CaptureServices, 'account' | 'log'>,
): void {
  const recording = installFrameRecording({
    appVersion: app.getVersion(),
    directory: () => app.getPath('desktop'),
    applyRecorder: (recorder) => appState.aion2Collector?.setFrameRecorder(recorder),
    publish: (status) => sendToPage(appState.mainWindow, 'aion2:frame-recording-status', status),
    log,
  });
  appState.frameRecording = recording;
  account.onLeave(() => recording.setEnabled(false));
  registerFrameRecordingChannels(channels, account, recording, () => {
    const serverId = appState.aion2Collector?.knownIdentity()?.serverId;
    return aion2ArmoryServer(serverId)?.region ?? 'unknown';
  });
}
