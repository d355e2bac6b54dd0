import { randomUUID } from 'node:crypto';
import { account, accountToken, meterUser } from '@/main/account/account-session';
import { appState } from '@/main/app/app-state';
import type { createOwnReadings } from '@/main/capture/own-readings';
import { buildSettings } from '@/shared/build-settings';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { type OwnFieldBossMap, ownFieldBossMapWith } from '@/shared/readings/aion2-field-boss-map';
import type { OwnTimers } from '@/shared/readings/aion2-own-timers';
import { EMPTY_PVP_STATUS, type PvpStatus } from '@/shared/readings/aion2-pvp-status';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import { installAllowanceRecording } from './aion2-allowances';
import { installCharacterAttestation } from './aion2-character-attestation';
import { daevanionStore } from './aion2-daevanion';
import { farmingHistory, farmingTracker } from './aion2-farming';
import { type FieldBossReports, fieldBossReports } from './aion2-field-boss-reports';
import { petStore } from './aion2-pet-store';
import { type PvpHistory, pvpHistory } from './aion2-pvp-history';
import { pvpTracker } from './aion2-pvp-tracker';
import { saveUnsaved } from './reading-file';

/** The part of the collector client that holds readings. */
export type ReadingCollector = ReturnType<typeof createOwnReadings>['operations'];

/** Where the overlay's windows hear of readings. */
export interface ReadingWindows {
  publishOwnTimers(timers: OwnTimers | null): void;
  publishHiddenCube(sighting: HiddenCubeSighting): void;
  publishPvp(status: PvpStatus): void;
  publishFieldBossMap(map: OwnFieldBossMap | null): void;
}

export interface ReadingServices {
  directory: string;
  collector: ReadingCollector;
  /** Whether the game's traffic can be captured here. */
  captureSupported: boolean;
  /** A recorded connection is played in place of the game: what it shows isn't news. */
  replaying: boolean;
  /** The player wants damage to be tracked. */
  meterWanted(): boolean;
  sharesFieldBosses(): boolean;
  windows: ReadingWindows;
  log(event: string, fields: object): void;
}

/**
 * Leads what the collector reads of the player's character to where it is kept, shown and shared.
 * Whatever belongs to an account changes hands with it.
 */
export function followReadings(services: ReadingServices) {
  const { directory, collector, captureSupported, replaying, windows, log } = services;
  const url = buildSettings.backendUrl;
  const token = () => accountToken();
  const shown = () => captureSupported && meterUser() !== null;

  let fieldBossMap: OwnFieldBossMap | null = null;
  let bossReports: FieldBossReports | null = null;
  let pvpSessions: PvpHistory | null = null;

  const farming = farmingTracker();
  const pvp = pvpTracker({
    now: Date.now,
    newId: randomUUID,
    ended(session) {
      pvpSessions?.remember(session);
      publishPvpStatus();
    },
  });
  const allowances = installAllowanceRecording({
    user: meterUser,
    enabled: services.meterWanted,
    log,
    url,
    token,
  });
  const attestation = installCharacterAttestation({ directory, url, token, log });

  function pvpStatus(): PvpStatus {
    if (meterUser() === null || account.signingOut)
      return { ...EMPTY_PVP_STATUS, replay: replaying };
    return {
      combat: pvp.combat(),
      context: pvp.location(),
      current: pvp.current(),
      history: pvpSessions?.sessions() ?? [],
      replay: replaying,
    };
  }

  function publishPvpStatus() {
    windows.publishPvp(pvpStatus());
  }

  function setFieldBossMap(map: OwnFieldBossMap | null) {
    if (map === null && fieldBossMap === null) return;
    fieldBossMap = map;
    windows.publishFieldBossMap(map);
  }

  function attestOwnCharacter() {
    const user = meterUser();
    if (user === null) return;
    const current = () => meterUser() === user && !account.signingOut;
    void attestation.attestOwnCharacter(collector.knownIdentity(), user, current);
  }

  collector.keepDaevanion(daevanionStore(directory));
  collector.followLoot(farming.loot);
  collector.followAllowances(allowances.character);
  collector.followRoster(allowances.roster);
  collector.followTimers((timers) => {
    if (shown()) windows.publishOwnTimers(timers);
  });
  collector.followHiddenCubes((sighting) => {
    if (shown()) windows.publishHiddenCube(sighting);
  });
  collector.followFieldBossMap((reading) => {
    if (shown()) {
      setFieldBossMap(ownFieldBossMapWith(fieldBossMap, reading, appState.observationSession));
    }
    bossReports?.reportMap(reading);
  });
  collector.followPvp((context) => {
    if (context === null || meterUser() === null) {
      pvp.context(null);
    } else {
      pvp.character(collector.knownIdentity());
      pvp.context(context);
      pvpSessions?.checkpoint(pvp.current(), true);
    }
    publishPvpStatus();
  });
  collector.followPvpActivity((activity) => {
    if (meterUser() === null) {
      if (!pvp.location()) return;
      pvp.context(null);
    } else {
      if (!pvp.activity(activity)) return;
      pvpSessions?.checkpoint(pvp.current(), false);
    }
    publishPvpStatus();
  });

  return {
    farming,
    pvp,
    pvpStatus,
    publishPvpStatus,
    pvpSessions: () => pvpSessions?.sessions() ?? [],
    checkpointPvp: () => pvpSessions?.checkpoint(pvp.current(), true),
    fieldBossMap: () => fieldBossMap,
    forgetFieldBossMap: () => setFieldBossMap(null),

    characterSeen(identity: OwnIdentity) {
      farming.characterSeen(identity);
      if (meterUser() === null) return;
      pvp.character(identity);
      publishPvpStatus();
      attestOwnCharacter();
    },

    /**
     * Nobody is signed in while this runs, so that nothing goes to the wrong account. Returns what
     * is to hear of the fights that this account's history keeps.
     */
    switchAccount(user: string | null, isCurrent: () => boolean): (combat: StoredCombat) => void {
      setFieldBossMap(null);
      pvp.finish('capture-ended');
      pvp.character(null);
      pvp.context(null);
      pvpSessions = user ? pvpHistory(directory, user) : null;
      collector.keepPets(user ? petStore(directory, user) : null);
      farming.keepHistory(user ? farmingHistory(directory, user) : null);
      bossReports?.dispose();
      bossReports = null;
      if (!user) return () => {};
      const reports = fieldBossReports({
        url,
        token,
        current: isCurrent,
        sharing: () => !replaying && services.sharesFieldBosses(),
        log,
      });
      bossReports = reports;
      return reports.report;
    },

    sessionApplied(switched: boolean) {
      if (meterUser() !== null && !pvp.location()) {
        pvp.character(collector.knownIdentity());
        pvp.context(collector.pvpContext());
      }
      if (switched) attestOwnCharacter();
      allowances.sessionChanged();
      publishPvpStatus();
    },

    /** The app quits: what is under way is kept as far as it got. */
    end() {
      farming.end();
      pvp.finish('app-closed');
      saveUnsaved();
    },
  };
}

export type Readings = ReturnType<typeof followReadings>;
