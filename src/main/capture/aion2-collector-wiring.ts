import { join } from 'node:path';
import { account } from '@/main/account/account-session';
import { appState } from '@/main/app/app-state';
import { readingFile } from '@/main/readings/reading-file';
import { sendToPage } from '@/main/system/page-push';
import { type OwnIdentity, ownIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { CollectorStatus } from '@/shared/capture/aion2-collector-status';
import type { CharacterObservation } from '@/shared/channels/account';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { type CollectorOptions, openCollector } from './aion2-collector';

export interface CollectorServices
  extends Pick<CollectorOptions, 'startProcess' | 'onAutomaticStart' | 'onFrameRecording'> {
  directory: string;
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

function notSaved(error: unknown) {
  console.warn('[aion2-history]', error);
}

/** Connects the collector client with the account's fights, the meter, the windows and the log. */
export function createCollector(services: CollectorServices) {
  const { directory, log, meter } = services;
  const file = (name: string) => readingFile(join(directory, `${name}.json`), { tag: name });
  const identityFile = file('aion2-identity');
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
      void account.history?.checkpoint(snapshot, identity);
      account.history?.remember(snapshot, identity).catch(notSaved);
      meter()?.publishSoon();
    },

    onParty(party) {
      services.logParty(party);
      if (party) {
        const { ownName = null, ownCombatPower = null } = collector.encounterSnapshot() ?? {};
        const own = { name: ownName, combatPower: ownCombatPower };
        const identity = collector.knownIdentity();
        void account.history?.checkpointParty(party, own, identity);
        account.history?.rememberParty(party, own, identity).catch(notSaved);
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
      identityFile.save(identity);
      const { classId, serverId } = identity;
      log('own-identity', { identified: true, classId, serverId });
      services.characterSeen(identity);
    },
  });

  collector.keepOwnConnections(file('aion2-own-connections'));
  collector.rememberIdentity(ownIdentity(identityFile.load()));
  return collector;
}
