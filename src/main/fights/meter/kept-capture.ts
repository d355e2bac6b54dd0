/*
 * Keeps one capture going across repeated ticks. Each tick first watches the shown reading for a
 * stall, then, if a check is due, asks for the game's sockets and starts, refreshes or stops the
 * capture to match. The closure's flags keep checks, recoveries, collector replacements and
 * diagnostics apart, and the generation number lets slow work notice that it has been overtaken.
 * For that reason code that continues after an await has to test whether it is still current
 * before it changes what is shown.
 */
import { answeredWithin } from '@/shared/answer-deadline';
import type { CaptureSockets } from '@/shared/capture/aion2-collector-protocol';
import type { CollectorError } from '@/shared/capture/aion2-collector-status';
import {
  type EncounterReason,
  type EncounterSnapshot,
  PREPARING_ENCOUNTER,
  unavailableEncounter,
} from '@/shared/fights/aion2-encounter';

const NO_GAME_CHECK_MS = 10_000;
const ENTRY_CHECK_MS = 2000;
const ACTIVE_CHECK_MS = 3000;
/**
 * Serves two spans: how long a live capture may stall before it is stopped, and how long it must
 * run well before earlier restarts are forgiven.
 */
const STALL_MS = 8000;
const CONNECTION_GRACE_MS = 60_000;
const STOP_WAIT_MS = 5000;
const RESTART_BACKOFF_MS = [2000, 4000, 8000, 15_000];

/** Reasons that lie with the machine or the game: starting the capture again mends none of them. */
const ENVIRONMENT_REASONS: (EncounterReason | null)[] = [
  'npcap-not-running',
  'npcap-admin-only',
  'npcap-capture-blocked',
  'collector-broken',
  'game-not-running',
  'connection-unavailable',
  'identity-unavailable',
  'busy',
];

/** The part of the collector client that the capture needs. */
export interface CapturingCollector {
  encounterActive(): boolean;
  startAutomaticEncounter(sockets: CaptureSockets): unknown;
  refreshEncounter(sockets: CaptureSockets): void;
  stopEncounter(): void;
  waitForCaptureStop(): Promise<unknown>;
  status(): { error?: CollectorError | null };
  stop(): unknown;
}

export interface KeptCaptureOptions {
  sessionUser(): string | null;
  meterEnabled(): boolean;
  collector(): CapturingCollector | null;
  npcapRunning(): Promise<boolean>;
  /** Why the capture can't work on this machine right now. */
  captureBlocked(): Promise<EncounterReason | null>;
  readyCollector(): Promise<boolean>;
  sockets(): Promise<CaptureSockets>;
  processRunning(pid: number): boolean;
  log(event: string, fields: Record<string, unknown>): void;
  /** The own reading as the meter shows it. */
  shownEncounter(): EncounterSnapshot | null;
  publish(): void;
  /** Brings the capture in line with the account and the settings before each check. */
  beforeCheck(): void;
}

type Stall = EncounterReason | 'preparing' | 'unknown';

/** Why a reading needs a new capture; null when it needs none. */
export function stalledReason(encounter: EncounterSnapshot | null): Stall | null {
  if (encounter?.state === 'preparing') return 'preparing';
  if (encounter?.state !== 'unavailable' || ENVIRONMENT_REASONS.includes(encounter.reason)) {
    return null;
  }
  return encounter.reason ?? 'unknown';
}

/**
 * The two stalls that are no reasons of their own become ones that the meter can show.
 */
function shownReason(stall: Stall): EncounterReason {
  if (stall === 'preparing') return 'capture-timeout';
  return stall === 'unknown' ? 'capture-failed' : stall;
}

/** Spans must not depend on the time of day, which can be set back. */
const now = () => performance.now();
/**
 * Any time minus this is infinite, so a check counts as due at once.
 */
const LONG_AGO = Number.NEGATIVE_INFINITY;

/** Keeps the capture of the game's traffic running: starts it, follows its sockets, restarts it. */
export function createKeptCapture(options: KeptCaptureOptions) {
  const { sessionUser, meterEnabled, collector, log, shownEncounter, publish } = options;
  let checking = false;
  let diagnosing = false;
  let recovering = false;
  let replacing = false;
  let disposed = false;
  /** Asynchronous work that began under an older number is dropped. */
  let generation = 0;
  let launchSnapshot: EncounterSnapshot | null = null;
  let lastCheckAt = LONG_AGO;
  // As of the last socket lookup; between checks the watch and the timing of checks go by these
  // figures.
  let gamePids: number[] = [];
  let tcpFlowCount = 0;
  let connectionLostAt: number | null = null;
  let restarts = 0;
  // Shared by two clocks: the stall of a live capture and the wait before a failed one is started
  // again.
  let stalledSince: number | null = null;
  let healthySince: number | null = null;
  /** The next start happens at once. */
  let restartOwed = false;
  // The failed start was already counted as a restart, so the next attempt must not count it
  // again.
  let bootFailed = false;

  const isLive = () => collector()?.encounterActive() ?? false;

  function showUnavailable(reason: EncounterReason) {
    launchSnapshot = unavailableEncounter(reason);
  }

  // Raising the generation makes a check that is still waiting drop its result, so it can't bring
  // the stopped capture back. The restart count stays, and with it the longer waits.
  function stop() {
    generation++;
    bootFailed = false;
    launchSnapshot = null;
    collector()?.stopEncounter();
  }

  /** Waits for the capture to stop, but not for one that hangs. */
  async function stopForAnother() {
    const client = collector();
    if (!client) return;
    client.stopEncounter();
    await answeredWithin(client.waitForCaptureStop(), STOP_WAIT_MS).catch(() => {});
  }

  /** Begins with a clean record; `owed` starts the next capture without waiting. */
  function forgetTroubles(owed: boolean) {
    restarts = 0;
    stalledSince = null;
    healthySince = null;
    restartOwed = owed;
  }

  // With no restarts so far the wait is 2000 ms, after one it is 4000, and from the third on it
  // stays at 15000.
  const backoff = () => RESTART_BACKOFF_MS[Math.min(restarts, RESTART_BACKOFF_MS.length - 1)]!;

  function recordRestart(trigger: string, reason: string) {
    // Counted before the wait is worked out, so the log tells of the wait after this attempt: the
    // first one logs attempt 1 and 4000 ms.
    restarts++;
    const next = { attempt: restarts, nextBackoffMs: backoff() };
    log('capture-restart-decision', { trigger, reason, ...next });
  }

  function restartMustWait() {
    // Readings that blame the machine or the game give no stall, so they add no wait beyond the
    // usual time between checks.
    if (restartOwed || !stalledReason(shownEncounter())) return false;
    stalledSince ??= now();
    return now() < stalledSince + backoff();
  }

  /** Takes in where the game is now, and since when its connections are gone. */
  function followGame(sockets: CaptureSockets) {
    const pids = sockets.gamePids;
    // Compares the ids without regard to their order, as a listing may return them in another one.
    const same = pids.length === gamePids.length && pids.every((pid) => gamePids.includes(pid));
    gamePids = pids;
    tcpFlowCount = sockets.tcpFlows.length;
    // A changed set of processes clears the time instead of starting it. If it has no connections
    // either, followSockets finds no grace period and stops a live capture at once.
    if (tcpFlowCount > 0 || pids.length === 0 || !same) connectionLostAt = null;
    else connectionLostAt ??= now();
  }

  async function startCapture(sockets: CaptureSockets, isCurrent: () => boolean) {
    const running = await options.npcapRunning();
    if (!isCurrent()) return;
    // This exit and the one for a blocked capture leave restartOwed as it is, so an owed start
    // still happens without a wait once the obstacle is gone.
    if (!running) {
      showUnavailable('npcap-not-running');
      publish();
      return;
    }
    const ready = await options.readyCollector();
    if (!isCurrent()) return;
    if (!ready) {
      const reason = collector()?.status().error ?? 'collector-not-ready';
      showUnavailable(reason);
      // A collector that won't start is treated like a failed capture: it counts as a restart,
      // gives up the right to start at once and begins the wait now. After a first failure that is
      // 4000 ms.
      recordRestart('collector-start-failed', reason);
      bootFailed = true;
      restartOwed = false;
      stalledSince = now();
      publish();
      return;
    }
    const blocked = await options.captureBlocked();
    if (!isCurrent()) return;
    if (blocked) {
      showUnavailable(blocked);
      publish();
      return;
    }
    // Has to be read before the fields below are cleared, because launchSnapshot can be where the
    // shown reason comes from.
    const reason = stalledReason(shownEncounter());
    if (reason) {
      // A stalled capture was counted when it was stopped, and a failed collector start when it
      // failed; only other failures are counted here.
      if (!restartOwed && !bootFailed) recordRestart('capture-failed', reason);
      const game = { pids: gamePids.length, tcpFlows: tcpFlowCount };
      log('capture-restart', { reason, attempt: restarts, ...game });
    }
    restartOwed = false;
    bootFailed = false;
    launchSnapshot = null;
    stalledSince = null;
    collector()?.startAutomaticEncounter(sockets);
    publish();
  }

  async function followSockets(isCurrent: () => boolean) {
    // Comes before the socket lookup, so that a capture waiting for its restart doesn't cause one.
    if (!isLive() && restartMustWait()) return;
    const sockets = await options.sockets();
    if (!isCurrent()) return;
    followGame(sockets);
    const sinceMs = connectionLostAt === null ? null : now() - connectionLostAt;
    // A live capture outlasts a short loss of connections. If they went 30 seconds ago it keeps
    // running; at 60 seconds it is stopped below.
    if (isLive() && sinceMs !== null && sinceMs < CONNECTION_GRACE_MS) {
      log('capture-transfer-wait', { sinceMs: Math.round(sinceMs), pids: gamePids.length });
    } else if (gamePids.length === 0 || tcpFlowCount === 0) {
      // Without a game or a connection there is nothing to restart, so the claim to an immediate
      // start lapses.
      restartOwed = false;
      showUnavailable(gamePids.length > 0 ? 'connection-unavailable' : 'game-not-running');
      if (isLive()) {
        collector()?.stopEncounter();
        await collector()?.waitForCaptureStop();
      }
      if (isCurrent()) publish();
    } else if (isLive()) {
      collector()?.refreshEncounter(sockets);
    } else {
      await startCapture(sockets, isCurrent);
    }
  }

  async function check() {
    // Runs before the user and the setting are read, because it may change what they say.
    options.beforeCheck();
    const user = sessionUser();
    // Returning here leaves lastCheckAt alone, so the check remains due and a later tick tries
    // again.
    if (disposed || !user || !meterEnabled() || checking || diagnosing || replacing) return;
    checking = true;
    lastCheckAt = now();
    const began = generation;
    // Asked again after each wait on the way to a start; a new user, a disabled meter or a raised
    // generation ends the work quietly.
    const isCurrent = () =>
      !disposed &&
      !diagnosing &&
      !replacing &&
      generation === began &&
      sessionUser() === user &&
      meterEnabled();
    try {
      await followSockets(isCurrent);
    } catch (error) {
      console.warn('[aion2-meter] could not check the capture', error);
      if (isCurrent()) {
        // Must come before the reason is set, since stopping clears launchSnapshot.
        stop();
        showUnavailable('capture-failed');
        publish();
      }
    } finally {
      checking = false;
    }
  }

  // Runs up to its first await within the calling tick, so recovering is already set when that
  // tick decides whether to check.
  async function stopStalledCapture(reason: Stall) {
    recovering = true;
    const began = generation;
    const stalledMs = stalledSince === null ? 0 : Math.round(now() - stalledSince);
    recordRestart(`stalled ${stalledMs} ms`, reason);
    stalledSince = null;
    try {
      await stopForAnother();
      // A capture that is still live after the limited wait is left in place, and the watch times
      // its stall afresh.
      if (disposed || generation !== began || isLive()) return;
      // The stall has served as the wait, so the next tick may check and start at once instead of
      // adding the backoff.
      restartOwed = true;
      showUnavailable(shownReason(reason));
      lastCheckAt = LONG_AGO;
      publish();
    } finally {
      recovering = false;
    }
  }

  function watchHealth(encounter: EncounterSnapshot | null) {
    stalledSince = null;
    if (!isLive()) {
      healthySince = null;
      return;
    }
    healthySince ??= now();
    // A capture healthy since 10000 clears the count at 18000, and the next failure waits 2000 ms
    // again. A shorter good spell keeps the count.
    if (restarts > 0 && now() - healthySince >= STALL_MS) {
      log('capture-recovered', { restarts, state: encounter?.state ?? null });
      restarts = 0;
    }
  }

  function watch() {
    if (disposed || diagnosing || recovering || replacing) return;
    if (!sessionUser() || !meterEnabled()) return;
    const encounter = shownEncounter();
    const reason = stalledReason(encounter);
    if (!reason) {
      watchHealth(encounter);
      return;
    }
    healthySince = null;
    // Set even when no capture is live, so that the restart wait runs from the first tick that saw
    // the failure.
    stalledSince ??= now();
    // A live capture without connections is left to the grace period in followSockets, as a
    // restart would not bring them back.
    const connected = gamePids.length > 0 && tcpFlowCount > 0;
    const stalled = now() - stalledSince >= STALL_MS;
    if (isLive() && connected && !checking && stalled) void stopStalledCapture(reason);
  }

  function checkIsDue() {
    const age = now() - lastCheckAt;
    // A known game is looked at every 2 seconds until the capture runs, an absent one every 10.
    if (!isLive()) return age >= (gamePids.length > 0 ? ENTRY_CHECK_MS : NO_GAME_CHECK_MS);
    // True only when none of the known processes is left, which brings the check forward instead
    // of waiting out the 3 seconds.
    const gameExited = gamePids.length > 0 && !gamePids.some(options.processRunning);
    return age >= ACTIVE_CHECK_MS || gameExited;
  }

  return {
    check,
    stop,
    isLive,

    /** What the meter shows while no capture runs: why there is none, or that one is starting. */
    launchReading: () => (isLive() ? null : launchSnapshot),

    /** Lets the next tick check the capture. */
    checkSoon() {
      lastCheckAt = LONG_AGO;
    },

    tick() {
      // Has to come first: it may begin a recovery, and then this tick must not check as well.
      watch();
      if (!recovering && !replacing && checkIsDue()) void check();
    },

    forgetTroubles,

    isDiagnosing: () => diagnosing,

    /** Starts the collector itself anew, and the capture with it. */
    async replaceCollector() {
      generation++;
      bootFailed = false;
      connectionLostAt = null;
      replacing = true;
      launchSnapshot = PREPARING_ENCOUNTER;
      publish();
      try {
        if (isLive()) await stopForAnother();
        await collector()?.stop();
      } finally {
        replacing = false;
      }
      if (disposed) return;
      forgetTroubles(true);
      // If an older check is still waiting, the call below returns without doing anything, and
      // this lets the next tick make up for it.
      lastCheckAt = LONG_AGO;
      await check();
    },

    /** Runs something that needs the game's traffic for itself. */
    async diagnostics<Result>(capture: () => Promise<Result>): Promise<Result> {
      const user = sessionUser();
      if (!user) throw new Error('Sign in to Brevane to use diagnostics.');
      if (diagnosing) throw new Error('A diagnostic capture is already running.');
      const began = generation;
      // Set before the first wait: it holds off new checks and makes a running one stale, so
      // neither starts a capture beside this one.
      diagnosing = true;
      try {
        if (isLive()) {
          collector()?.stopEncounter();
          await collector()?.waitForCaptureStop();
        }
        if (generation !== began || sessionUser() !== user) {
          throw new Error('Your Brevane session changed.');
        }
        return await capture();
      } finally {
        diagnosing = false;
      }
    },

    dispose() {
      disposed = true;
      generation++;
    },
  };
}
