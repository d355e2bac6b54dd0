import type { Channels } from '@/main/system/handle';
import type { SavedChoice } from '@/main/system/saved-choice';
import { withHeldDetail } from '@/shared/aion2-combat/held-detail';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import {
  type EncounterReason,
  type EncounterSnapshot,
  unavailableEncounter,
} from '@/shared/fights/aion2-encounter';
import type { GamePing, MeterStatus, OwnResources } from '@/shared/fights/aion2-meter-status';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { meterInspection } from '@/shared/fights/meter-hud-status';
import { freshPing } from '@/shared/readings/aion2-own-readings';
import { createMeterTotals } from './aion2-meter-totals';
import {
  type CapturingCollector,
  createKeptCapture,
  type KeptCaptureOptions,
} from './kept-capture';
import { createShownFights, type ShownFightsOptions } from './shown-fights';

const SESSION_TICK_MS = 1000;
const READING_PUBLISH_MS = 16;

/** A capture that ended like this can often start again at once. */
const RECHECK_REASONS: (EncounterReason | null)[] = [
  'process-changed',
  'connection-changed',
  'process-exit',
  'capture-failed',
  'capture-timeout',
  'invalid-message',
];

const SIGN_IN = 'Sign in to Brevane to use your damage HUD.';
const TURN_ON = 'Turn on Track AION 2 damage in overlay settings to start capture.';

/** The part of the collector client that the meter reads and steers. */
export interface MeterCollector extends CapturingCollector {
  encounterSnapshot(): EncounterSnapshot | null;
  partyEncounter(): PartyEncounter | null;
  finishAutomaticEncounter(): void;
  knownIdentity(): OwnIdentity | null;
  ownResources(): OwnResources | null;
  ping(): GamePing | null;
}

export interface EncounterControlsOptions
  extends Omit<KeptCaptureOptions, 'collector' | 'shownEncounter' | 'publish' | 'beforeCheck'>,
    Pick<ShownFightsOptions, 'keepLastFight' | 'meterSkipsFight'> {
  collector(): MeterCollector | null;
  /** The meter is tried on its own, without an account. */
  localTest?: boolean;
  /** Whether the player hid the damage HUD. */
  hudHidden: SavedChoice;
  overlayAllowed(): boolean;
  showOverlay(visible: boolean): void;
  publish(status: MeterStatus): void;
}

export type EncounterControls = ReturnType<typeof installEncounterControls>;

/** The live damage meter: what it captures, what it shows, and what the windows may do with it. */
export function installEncounterControls(
  { handle, senderName }: Channels,
  options: EncounterControlsOptions,
) {
  const { sessionUser, meterEnabled, collector, hudHidden, log, showOverlay } = options;
  const mode = options.localTest ? { localTest: true } : {};
  const totals = createMeterTotals();
  let hudShown = false;
  let meterOn = meterEnabled();
  let disposed = false;
  let restarting: Promise<MeterStatus> | null = null;
  let readingPublish: NodeJS.Timeout | null = null;
  let last: MeterStatus | null = null;

  const capture = createKeptCapture({
    ...options,
    shownEncounter: () => fights.own(),
    publish,
    beforeCheck: followSettings,
  });
  const fights = createShownFights({
    ...options,
    ownReading: () => collector()?.encounterSnapshot() ?? null,
    partyReading: () => collector()?.partyEncounter() ?? null,
    launchReading: capture.launchReading,
  });

  const isTracking = () => sessionUser() !== null && meterEnabled();

  function observeTotals() {
    return isTracking()
      ? totals.observe(fights.own(), fights.collectedParty())
      : totals.observe(null, null);
  }

  /** The game names a character's server only when it enters the world. */
  function withServer<Own extends { ownName?: string | null }>(own: Own | null): Own | null {
    const identity = collector()?.knownIdentity();
    if (!own || !identity || identity.serverId === null || identity.name !== own.ownName)
      return own;
    return { ...own, ownServerId: identity.serverId };
  }

  function status(): MeterStatus {
    const tracking = isTracking();
    const summed = observeTotals();
    return {
      ...mode,
      totals: { ...summed, own: withServer(summed.own) },
      party: tracking ? fights.party() : null,
      resources: tracking ? (collector()?.ownResources() ?? null) : null,
      ping: tracking ? freshPing(collector()?.ping() ?? null, Date.now()) : null,
      automatic: true,
      enabled: tracking && hudShown,
      available: tracking && options.overlayAllowed(),
      encounter: tracking ? withServer(fights.own()) : null,
    };
  }

  /** With the last full detail of the fight, which readings bring only now and then. */
  function detailed(current: MeterStatus): MeterStatus {
    last = last ? withHeldDetail(last, current) : current;
    return last;
  }

  function cancelReadingPublish() {
    if (readingPublish) clearTimeout(readingPublish);
    readingPublish = null;
  }

  function publish() {
    cancelReadingPublish();
    const current = status();
    detailed(current);
    const { encounter } = current;
    if (encounter && encounter.state !== 'active' && RECHECK_REASONS.includes(encounter.reason)) {
      capture.checkSoon();
    }
    options.publish(current);
  }

  function hideHud() {
    hudShown = false;
    showOverlay(false);
  }

  function releaseSignedOut() {
    if (sessionUser() !== null || !(hudShown || capture.isLive())) return;
    capture.stop();
    hideHud();
    publish();
  }

  function followMeterSetting() {
    if (disposed) return;
    const on = meterEnabled();
    const switched = on !== meterOn;
    if (switched) {
      meterOn = on;
      log('meter-setting', { on });
      capture.forgetTroubles(on);
      capture.checkSoon();
    }
    const leftOver = !on && (hudShown || capture.isLive());
    if (leftOver) {
      capture.stop();
      hideHud();
    }
    if (switched || leftOver) publish();
  }

  function followSettings() {
    releaseSignedOut();
    followMeterSetting();
  }

  /** The HUD comes by itself unless the player hid it. */
  function showHudUnasked() {
    if (hudShown || hudHidden.current() || !isTracking() || !options.overlayAllowed()) return;
    hudShown = true;
    log('meter-visibility', { visible: true, unasked: true });
    showOverlay(true);
    publish();
  }

  function showHud(visible: boolean) {
    const possible = !visible || (meterEnabled() && options.overlayAllowed());
    if (disposed || !sessionUser() || !possible) return status();
    hudShown = visible;
    hudHidden.remember(!visible);
    log('meter-visibility', { visible });
    showOverlay(visible);
    publish();
    return status();
  }

  function restartTotals() {
    totals.reset(fights.own(), fights.collectedParty());
    publish();
  }

  function reset() {
    if (!sessionUser()) return;
    const client = collector();
    const inCombat = client?.encounterSnapshot()?.state === 'active';
    const partyInCombat = client?.partyEncounter()?.state === 'active';
    fights.reset();
    if (inCombat || partyInCombat) client?.finishAutomaticEncounter();
    log('meter-reset', { inCombat });
    restartTotals();
  }

  async function restartCollector() {
    log('meter-soft-restart', {});
    fights.forgetReset();
    totals.clear();
    await capture.replaceCollector();
    return status();
  }

  async function softRestart(): Promise<MeterStatus> {
    if (!sessionUser()) throw new Error(SIGN_IN);
    if (!meterEnabled()) throw new Error(TURN_ON);
    if (!restarting && capture.isDiagnosing()) {
      throw new Error('A diagnostic capture is running. Try again when it ends.');
    }
    restarting ??= restartCollector().finally(() => {
      restarting = null;
    });
    return restarting;
  }

  const tick = setInterval(() => {
    followSettings();
    showHudUnasked();
    capture.tick();
  }, SESSION_TICK_MS);
  tick.unref();

  function requireUser() {
    if (!sessionUser()) throw new Error(SIGN_IN);
  }

  const channels = [
    handle('aion2:encounter-get', () => status().encounter),
    handle('aion2:encounter-start', async (event) => {
      requireUser();
      if (!meterEnabled()) throw new Error(TURN_ON);
      if (senderName(event) !== 'main' && !hudShown) {
        throw new Error('Enable the overlay in Vantor before starting capture.');
      }
      await capture.check();
      return status().encounter ?? unavailableEncounter('busy');
    }),
    handle('aion2:encounter-stop', () => {
      requireUser();
      collector()?.finishAutomaticEncounter();
      return null;
    }),
    handle('aion2:meter-get', () => detailed(status())),
    handle('aion2:meter-inspection', () => meterInspection(status())),
    handle('aion2:meter-show', (_event, visible) => {
      requireUser();
      if (typeof visible !== 'boolean') throw new Error('Meter visibility must be a boolean.');
      return showHud(visible);
    }),
    handle('aion2:meter-presence', (event, present) => {
      requireUser();
      if (senderName(event) !== 'main' || typeof present !== 'boolean') {
        throw new Error('Meter presence belongs to the main window.');
      }
      return null;
    }),
    handle('aion2:meter-reset', () => {
      requireUser();
      reset();
      return status();
    }),
    handle('aion2:meter-restart', softRestart),
  ];

  return {
    status,
    publish,

    /** After a reading: counts it now, and tells the windows of all that came within a frame. */
    publishSoon() {
      if (disposed) return;
      observeTotals();
      readingPublish ??= setTimeout(publish, READING_PUBLISH_MS);
    },

    check: capture.check,
    reset,

    resetTotal() {
      if (sessionUser()) restartTotals();
    },

    softRestart,

    sessionChanged() {
      capture.stop();
      capture.forgetTroubles(false);
      fights.forgetAll();
      totals.clear();
      hideHud();
      publish();
    },

    diagnostics: capture.diagnostics,
    toggleOverlay: () => void showHud(!hudShown),

    /** Leaves the capture as it is, for whoever quits the app to end in peace. */
    dispose() {
      if (disposed) return;
      disposed = true;
      clearInterval(tick);
      cancelReadingPublish();
      capture.dispose();
      for (const close of channels) close();
    },
  };
}
