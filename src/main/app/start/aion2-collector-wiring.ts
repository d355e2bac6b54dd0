import { join } from 'node:path';
import type { Account } from '@/main/account/account-session';
import { appState } from '@/main/app/app-state';
import {
  type Aion2Collector,
  type CollectorOptions,
  openCollector,
} from '@/main/capture/aion2-collector';
import type { AccountHistory } from '@/main/fights/history/account-history';
import { keptFile } from '@/main/system/kept-file';
import { sendToPage } from '@/main/system/page-push';
import { onShutdown } from '@/main/system/shutdown';
import { type OwnIdentity, ownIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { CollectorStatus } from '@/shared/capture/aion2-collector-status';
import type { CharacterObservation } from '@/shared/channels/account';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';

export interface CollectorServices
  extends Pick<CollectorOptions, 'startProcess' | 'onAutomaticStart' | 'onFrameRecording'> {
  directory: string;
  /** The fights of whoever is signed in. */
  history: AccountHistory['history'];
  log(event: string, fields: object): void;
  logEncounter(snapshot: EncounterSnapshot): void;
  logParty(party: PartyEncounter | null): void;
  meter(): { publish(): void; publishSoon(): void } | null;
  tellWidgets(
    channel: 'guide:character-observation',
    observation: CharacterObservation | null,
  ): void;
  /** Field bosses seen in one play session say nothing about the next. */
  forgetFieldBossMap(): void;
  characterSeen(identity: OwnIdentity): void;
}

/** How long the end of the app waits for the capture to stop. */
const CAPTURE_STOP_MS = 1000;

function notSaved(error: unknown) {
  console.warn('[aion2-history]', error);
}

/** Connects the collector client with the account's fights, the meter, the windows and the log. */
export function createCollector(services: CollectorServices) {
  const { directory, history, log, meter } = services;
  /** What the game tells anew at every start. */
  const remembered = <Value>(name: string, parse: (stored: unknown) => Value) =>
    keptFile(() => join(directory, `${name}.json`), parse, {
      failure: `[${name}] could not save`,
      replaceable: true,
    });
  const lastIdentity = remembered('aion2-identity', ownIdentity);
  const connections = remembered('aion2-own-connections', (stored) => stored);
  let phase: CollectorStatus['phase'] = 'stopped';

  function observe(observation: CharacterObservation | null) {
    appState.characterObservation = observation;
    sendToPage(appState.mainWindow, 'guide:character-observation', observation);
    services.tellWidgets('guide:character-observation', observation);
  }

  function followPhase(next: CollectorStatus['phase']) {
    if (next === phase) return;
    phase = next;
    if (next === 'ready') return;
    services.forgetFieldBossMap();
    if (next === 'starting') appState.observationSession = String(Date.now());
    else observe(null);
  }

  const collector = openCollector({
    startProcess: services.startProcess,
    onAutomaticStart: services.onAutomaticStart,
    onFrameRecording: services.onFrameRecording,
    onDiagnostic: log,
    onOwnResources: () => meter()?.publish(),

    onStatus(status) {
      followPhase(status.phase);
      console.info('[aion2-collector]', status);
      log('collector-status', {
        phase: status.phase,
        capture: status.capture,
        error: status.error,
      });
      sendToPage(appState.mainWindow, 'aion2:collector-status', status);
    },

    onEncounter(snapshot) {
      services.logEncounter(snapshot);
      const identity = collector.knownIdentity();
      void history()?.checkpoint(snapshot, identity);
      history()?.remember(snapshot, identity).catch(notSaved);
      meter()?.publishSoon();
    },

    onParty(party) {
      services.logParty(party);
      if (party) {
        const { ownName = null, ownCombatPower = null } = collector.encounterSnapshot() ?? {};
        const own = { name: ownName, combatPower: ownCombatPower };
        const identity = collector.knownIdentity();
        void history()?.checkpointParty(party, own, identity);
        history()?.rememberParty(party, own, identity).catch(notSaved);
      }
      meter()?.publishSoon();
    },

    onCounts(kind, counts) {
      console.info('[aion2-collector]', kind, counts);
      log(kind, counts);
    },

    onOwnIdentity(identity, source) {
      const playSessionId = appState.observationSession;
      observe({ identity, source, playSessionId, observedAt: Date.now() });
      lastIdentity.change(() => identity);
      const { classId, serverId } = identity;
      log('own-identity', { identified: true, classId, serverId });
      services.characterSeen(identity);
    },
  });

  collector.keepOwnConnections({
    load: connections.current,
    save: (next) => connections.change(() => next),
  });
  lastIdentity.whenKnown(collector.rememberIdentity);
  return collector;
}

/** Ends the fight under way when its account goes, and when the app ends. */
export function finishFights(collector: Aion2Collector, account: Pick<Account, 'onLeave'>): void {
  account.onLeave(collector.clearSession);
  onShutdown(() => {
    // One that has not stopped in time would keep its fight.
    if (collector.encounterActive()) collector.stop();
  });
  onShutdown(({ join }) => {
    if (!collector.encounterActive()) return;
    collector.stopEncounter();
    join('the capture', collector.waitForCaptureStop(), CAPTURE_STOP_MS);
  });
}
