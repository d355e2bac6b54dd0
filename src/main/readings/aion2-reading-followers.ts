import { randomUUID } from 'node:crypto';
import type { Account } from '@/main/account/account-session';
import { isLocalServer } from '@/main/account/web-app-origin';
import type { createOwnReadings } from '@/main/capture/own-readings';
import { accountAccess } from '@/main/fights/backups/backup-client';
import { onShutdown } from '@/main/system/shutdown';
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
import { fieldBossReports } from './aion2-field-boss-reports';
import { petStore } from './aion2-pet-store';
import { pvpHistory } from './aion2-pvp-history';
import { pvpTracker } from './aion2-pvp-tracker';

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
  account: Account;
  directory: string;
  /** Names this play session. */
  playSession(): string;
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
  const { account, directory, collector, captureSupported, replaying, windows, log } = services;
  const { meterUser } = account;
  const url = buildSettings.backendUrl;
  const token = () => account.accountToken();
  const shown = () => captureSupported && meterUser() !== null;
  /** A recorded character is nobody's; only the local world may take it for the player's. */
  const tellsAccount = !replaying || isLocalServer(url);

  let fieldBossMap: OwnFieldBossMap | null = null;

  const farming = farmingTracker();
  const pvp = pvpTracker({
    now: Date.now,
    newId: randomUUID,
    ended(session) {
      pvpSessions()?.remember(session);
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
    if (meterUser() === null) return { ...EMPTY_PVP_STATUS, replay: replaying };
    return {
      combat: pvp.combat(),
      context: pvp.location(),
      current: pvp.current(),
      history: pvpSessions()?.sessions() ?? [],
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

  /** Only for whom the game has just shown: the last one known may be somebody else's. */
  function attestOwnCharacter(identity: OwnIdentity) {
    void attestation.attestOwnCharacter(identity, meterUser(), account.sameAccount());
  }

  account.onLeave(() => setFieldBossMap(null));
  const pvpSessions = account.perAccount(
    (user) => pvpHistory(directory, user),
    () => {
      pvp.finish('capture-ended');
      pvp.character(null);
      pvp.context(null);
    },
  );
  account.perAccount(
    (user) => collector.keepPets(petStore(directory, user)),
    () => collector.keepPets(null),
  );
  account.perAccount(
    (user) => farming.keepHistory(farmingHistory(directory, user)),
    () => farming.keepHistory(null),
  );
  const bossReports = account.perAccount(
    (_user, current) =>
      fieldBossReports({
        ...accountAccess(account, current),
        sharing: () => !replaying && services.sharesFieldBosses(),
        log,
      }),
    (reports) => reports.dispose(),
  );
  account.onSession(() => {
    if (meterUser() !== null && !pvp.location()) {
      pvp.character(collector.knownIdentity());
      pvp.context(collector.pvpContext());
    }
    allowances.sessionChanged();
    publishPvpStatus();
  });
  onShutdown(({ final }) => {
    if (!final) return;
    farming.end();
    pvp.finish('app-closed');
  });

  collector.keepDaevanion(daevanionStore(directory));
  collector.followLoot(farming.loot);
  if (tellsAccount) {
    collector.followAllowances(allowances.character);
    collector.followRoster(allowances.roster);
  }
  collector.followTimers((timers) => {
    if (shown()) windows.publishOwnTimers(timers);
  });
  collector.followHiddenCubes((sighting) => {
    if (shown()) windows.publishHiddenCube(sighting);
  });
  collector.followFieldBossMap((reading) => {
    if (shown()) {
      setFieldBossMap(ownFieldBossMapWith(fieldBossMap, reading, services.playSession()));
    }
    bossReports()?.reportMap(reading);
  });
  collector.followPvp((context) => {
    if (context === null || meterUser() === null) {
      pvp.context(null);
    } else {
      pvp.character(collector.knownIdentity());
      pvp.context(context);
      pvpSessions()?.checkpoint(pvp.current(), true);
    }
    publishPvpStatus();
  });
  collector.followPvpActivity((activity) => {
    if (meterUser() === null) {
      if (!pvp.location()) return;
      pvp.context(null);
    } else {
      if (!pvp.activity(activity)) return;
      pvpSessions()?.checkpoint(pvp.current(), false);
    }
    publishPvpStatus();
  });

  return {
    farming,
    pvp,
    pvpStatus,
    publishPvpStatus,
    pvpSessions: () => pvpSessions()?.sessions() ?? [],
    checkpointPvp: () => pvpSessions()?.checkpoint(pvp.current(), true),
    fieldBossMap: () => fieldBossMap,
    forgetFieldBossMap: () => setFieldBossMap(null),

    characterSeen(identity: OwnIdentity) {
      farming.characterSeen(identity);
      if (meterUser() === null) return;
      pvp.character(identity);
      publishPvpStatus();
      if (tellsAccount) attestOwnCharacter(identity);
    },

    fightKept: (combat: StoredCombat) => bossReports()?.report(combat),
  };
}

export type Readings = ReturnType<typeof followReadings>;
