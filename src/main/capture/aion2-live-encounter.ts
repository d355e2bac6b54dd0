import { GATHERED_ITEM_IDS } from '@/shared/aion2-combat/gathered-items';
import type {
  CaptureSockets,
  CollectorCommand,
  CollectorMessage,
  FrameRecorder,
  OwnIdentity,
} from '@/shared/capture/aion2-collector-protocol';
import {
  type EncounterFigures,
  type EncounterReason,
  type EncounterSnapshot,
  encounterSnapshot,
  PREPARING_ENCOUNTER,
  unavailableEncounter,
} from '@/shared/fights/aion2-encounter';
import { capturePartyEncounter, type PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { isRecord } from '@/shared/value-rules';

/** The longest that a collector may take for a traffic sample, or to find a game's fights. */
export const SAMPLE_TIMEOUT_MS = 45_000;
export const CAPTURE_STOP_TIMEOUT_MS = 5000;
const WATCHDOG_MS = 1000;
const SILENCE_MS = 5000;

type SnapshotKind = 'encounter' | 'party';
type Validator<Snapshot> = (value: unknown) => Snapshot | null;

/** What a live encounter asks of the client around it. */
export interface EncounterClient {
  /** Whether a collector runs that has booted. */
  isReady(): boolean;
  isSampling(): boolean;
  /** Throws when the collector can't be reached. */
  send(command: CollectorCommand): void;
  /** Ends the collector, with or without calling that a failure. */
  retire(reason: string, error: 'process-error' | null): void;
  note(reason: string): void;
  forgetFigures(): void;
  identity(): OwnIdentity | null;
  ownConnections(): unknown;
  recorder(): FrameRecorder | null;
  /** The capture runs: what the collector needs to know besides the sockets can go out. */
  started(): void;
  /** The collector stopped the capture as asked. */
  captureEnded(): void;
  /** The capture broke off. */
  brokenOff(reason: EncounterReason): void;
  onEncounter(snapshot: EncounterSnapshot): void;
  onParty(party: PartyEncounter | null): void;
}

/** A snapshot as far as it can be taken, and what had to be refused of it. */
export function acceptedSnapshot<Snapshot>(
  raw: unknown,
  validate: Validator<Snapshot>,
): { snapshot: Snapshot | null; refused: 'refused' | 'detail-refused' | null } {
  const whole = validate(raw);
  if (whole || !isRecord(raw)) return { snapshot: whole, refused: whole ? null : 'refused' };
  const { detail: _detail, inspection: _inspection, ...figures } = raw;
  const snapshot = validate(figures);
  return { snapshot, refused: snapshot ? 'detail-refused' : 'refused' };
}

/** The last reading as one to end a fight with: whole again, if it was whole before. */
export function closingReading<Snapshot extends EncounterFigures>(
  last: Snapshot | null,
  whole: Snapshot | null,
): Snapshot | null {
  if (!last?.inspection) return last;
  const { inspection: _, ...figures } = last;
  const detail = whole?.firstHitAt === last.firstHitAt ? whole.detail : undefined;
  return { ...figures, ...(detail && { detail }) } as Snapshot;
}

function closed<Snapshot extends EncounterFigures>(
  reading: Snapshot,
  reason: EncounterReason,
): Snapshot {
  const { hps, issues } = reading;
  return {
    ...reading,
    state: 'finalized',
    reason,
    quality: 'incomplete',
    dps: null,
    ...(hps !== undefined && { hps: null }),
    issues: issues.includes('capture-failed') ? issues : [...issues, 'capture-failed'],
  };
}

/** The snapshots of one kind: the last one, and the last that had the fight's whole detail. */
function followSnapshots<Snapshot extends EncounterFigures>(
  kind: SnapshotKind,
  validate: Validator<Snapshot>,
  note: (reason: string) => void,
) {
  let last: Snapshot | null = null;
  let whole: Snapshot | null = null;
  let refusalNoted = false;

  /** How the fight under way ends when nothing more is heard of it. */
  function closing(reason: EncounterReason) {
    const reading = closingReading(last, whole);
    if (reading?.state !== 'active') return null;
    // The last whole detail may tell of players who have left since: that is no fight to save.
    return acceptedSnapshot(closed(reading, reason), validate).snapshot;
  }

  function accepted(raw: unknown) {
    const { snapshot, refused } = acceptedSnapshot(raw, validate);
    if (refused && !refusalNoted) note(`${kind}-${refused}`);
    refusalNoted = refused !== null;
    if (snapshot) return snapshot;
    const state = isRecord(raw) ? raw.state : null;
    return state === 'finalized' || state === 'unavailable' ? closing('invalid-message') : null;
  }

  return {
    last: () => last,
    closing,

    /** Takes a snapshot in; null when nothing in it is of use. */
    take(raw: unknown): Snapshot | null {
      const snapshot = accepted(raw);
      if (!snapshot) return null;
      last = snapshot;
      if (!snapshot.inspection) whole = snapshot;
      return snapshot;
    },

    /** Shows a snapshot that the client made itself. */
    show(snapshot: Snapshot | null) {
      last = snapshot;
    },

    forget() {
      last = null;
      whole = null;
    },
  };
}

/** The meter's capture: it runs on while fights come and go. */
export function createLiveEncounter(client: EncounterClient) {
  const own = followSnapshots('encounter', encounterSnapshot, client.note);
  const party = followSnapshots('party', capturePartyEncounter, client.note);
  let live = false;
  let updatedAt = 0;
  let watchdog: NodeJS.Timeout | undefined;
  let stopTimer: NodeJS.Timeout | undefined;
  let stopWaiters: (() => void)[] = [];

  const isPreparing = () => own.last()?.state === 'preparing';
  const silenceMs = () => performance.now() - updatedAt;
  const updated = () => {
    updatedAt = performance.now();
  };

  function showOwn(snapshot: EncounterSnapshot) {
    own.show(snapshot);
    client.onEncounter(snapshot);
  }

  function settle() {
    clearInterval(watchdog);
    clearTimeout(stopTimer);
    stopTimer = undefined;
    const waiters = stopWaiters;
    stopWaiters = [];
    for (const stopped of waiters) stopped();
  }

  function end(reason: EncounterReason) {
    client.forgetFigures();
    if (!live) return;
    live = false;
    client.brokenOff(reason);
    const lastOwn = own.closing(reason);
    const lastParty = party.closing(reason);
    if (lastOwn) client.onEncounter(lastOwn);
    if (lastParty) client.onParty(lastParty);
    own.forget();
    party.forget();
    settle();
    showOwn(unavailableEncounter(reason));
  }

  function breakOff(reason: string) {
    end('capture-timeout');
    client.retire(reason, null);
  }

  function send(command: CollectorCommand) {
    try {
      client.send(command);
    } catch {
      end('capture-failed');
      const name = command.kind === 'encounter-sockets' ? 'encounter-refresh' : command.kind;
      client.retire(`${name}-send-failed`, 'process-error');
    }
  }

  function captureEnded() {
    live = false;
    client.forgetFigures();
    client.captureEnded();
    settle();
  }

  return {
    isLive: () => live,
    /** Whether the collector was asked to stop and has not yet. */
    isStopping: () => stopTimer !== undefined,
    own: own.last,
    party: party.last,
    end,

    /** Takes a record of the collector while live; answers whether it was meant for here. */
    take({ kind, snapshot }: CollectorMessage): boolean {
      switch (kind) {
        case 'encounter': {
          const taken = own.take(snapshot);
          if (taken) {
            updated();
            client.onEncounter(taken);
          }
          return true;
        }
        case 'party': {
          if (snapshot === null) party.show(null);
          const taken = snapshot === null ? null : party.take(snapshot);
          if (taken || snapshot === null) client.onParty(taken);
          return true;
        }
        case 'capture-live':
          updated();
          if (isPreparing()) showOwn(unavailableEncounter('identity-unavailable'));
          return true;
        case 'capture-ended':
          captureEnded();
          return true;
        default:
          return false;
      }
    },

    start(sockets: CaptureSockets): EncounterSnapshot {
      if (!client.isReady()) return unavailableEncounter('collector-not-ready');
      if (live || client.isSampling()) return unavailableEncounter('busy');
      party.show(null);
      client.forgetFigures();
      live = true;
      updated();
      showOwn(PREPARING_ENCOUNTER);
      watchdog = setInterval(() => {
        const limit = isPreparing() ? SAMPLE_TIMEOUT_MS : SILENCE_MS;
        if (silenceMs() > limit) breakOff('capture-timeout');
      }, WATCHDOG_MS);
      send({
        protocol: 1,
        kind: 'encounter-start',
        sockets,
        automatic: true,
        identity: client.identity(),
        ownConnections: client.ownConnections(),
        recorder: client.recorder(),
        gatheredItems: GATHERED_ITEM_IDS,
      });
      if (live) client.started();
      return own.last() ?? PREPARING_ENCOUNTER;
    },

    refresh(sockets: CaptureSockets) {
      if (!live) return;
      send({ protocol: 1, kind: 'encounter-sockets', sockets, identity: client.identity() });
    },

    stop() {
      client.forgetFigures();
      if (!live) return;
      const limit = isPreparing()
        ? Math.max(0, SAMPLE_TIMEOUT_MS - silenceMs())
        : CAPTURE_STOP_TIMEOUT_MS;
      stopTimer ??= setTimeout(() => breakOff('capture-stop-timeout'), limit);
      send({ protocol: 1, kind: 'encounter-stop' });
    },

    finishFight() {
      if (live) send({ protocol: 1, kind: 'encounter-finish' });
    },

    /** Settles when the capture has stopped, at once when none runs. */
    stopped: () =>
      new Promise<void>((resolve) => {
        if (live) stopWaiters.push(resolve);
        else resolve();
      }),

    /** Another account must not see the fights of the one before. */
    forget() {
      own.forget();
      party.forget();
    },
  };
}
