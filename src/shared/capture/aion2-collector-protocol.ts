import {
  boolean,
  count,
  ifGiven,
  made,
  matching,
  maybe,
  named,
  oneOf,
  only,
  type Read,
  record,
  text,
  whole,
  withDefault,
} from '../readers';
import { isCharacterName, isCount, isRecord } from '../value-rules';
import {
  CAPTURE_TIMESTAMP_FIELDS,
  captureTimestamp,
  diagnosticFields,
  memberWorlds,
  SIGNED_CAPTURE_FIELDS,
} from './aion2-diagnostics';

/** What every record between the main process and the collector has. */
export interface CollectorMessage {
  protocol: 1;
  kind: string;
  [field: string]: unknown;
}

export interface TcpFlow {
  localAddress: string;
  localPort: number;
  remoteAddress: string;
  remotePort: number;
}

/** Where the game talks to its servers. */
export interface CaptureSockets {
  gamePids: number[];
  tcpFlows: TcpFlow[];
  udpPorts: number[];
}

const identity = record({
  name: only(isCharacterName),
  serverId: ifGiven(whole(0, 65_535)),
  classId: ifGiven(matching(/^[a-z]{3,16}$/)),
});
export type OwnIdentity = Read<typeof identity>;
export const ownIdentity = maybe(named('own identity', identity));

/** Where the collector writes a recording of the game's frames, and how much of it. */
export interface FrameRecorder {
  metadata: { appVersion: string; region: string; gameBuild: string };
  path: string;
  maxBytes: number;
}

/** What the main process tells the collector. */
export type CollectorCommand = { protocol: 1 } & (
  | {
      kind: 'sample';
      sockets: CaptureSockets;
      includeDamageFrames: boolean;
      identityWatch: boolean;
    }
  | {
      kind: 'encounter-start';
      sockets: CaptureSockets;
      automatic: true;
      identity: OwnIdentity | null;
      /** What the collector last asked to keep, returned unread. */
      ownConnections: unknown;
      recorder: FrameRecorder | null;
      gatheredItems: readonly number[];
    }
  | { kind: 'encounter-sockets'; sockets: CaptureSockets; identity: OwnIdentity | null }
  | { kind: 'encounter-stop' | 'encounter-finish' | 'debug-capture' }
  | { kind: 'encounter-identity'; identity: OwnIdentity | null }
  | { kind: 'boss-templates'; codes: readonly number[] }
  | { kind: 'timed-parse'; durationMs: number | null; templates: readonly number[] }
  | { kind: 'frame-recording'; recorder: FrameRecorder | null }
);

export const CAPTURE_FAILURE_REASONS = [
  'device-list-failed',
  'no-devices',
  'no-capture-devices',
  'npcap-dll-missing',
  'npcap-load-failed',
  'capture-failed',
] as const;

const failure = record({
  reason: oneOf(...CAPTURE_FAILURE_REASONS),
  devicesFound: count,
  devicesOpened: count,
  devicesFailed: count,
});

export interface CaptureFailure extends Read<typeof failure> {
  /** Epoch milliseconds at which the main process heard of it. */
  at: number;
}

export type CaptureCounts = Record<string, number | boolean | string | null>;

const COUNT_NAME = /^[A-Za-z][A-Za-z0-9]{0,39}$/;
const MOST_COUNTS = 128;

/** Only a test: this runs for every message, whose fields are read by whoever takes its kind. */
export function isCollectorMessage(value: unknown): value is CollectorMessage {
  return isRecord(value) && value.protocol === 1 && typeof value.kind === 'string';
}

/** Whether a record is the one with which a collector made for this machine reports for duty. */
export function bootMessage(value: unknown) {
  return (
    isCollectorMessage(value) &&
    value.kind === 'status' &&
    value.phase === 'ready' &&
    value.capture === 'not-started' &&
    value.platform === process.platform &&
    value.arch === process.arch
  );
}

export function captureFailure(value: unknown, at = Date.now()): CaptureFailure | null {
  const known = maybe(named('capture failure', failure))(value);
  return known && { at, ...known };
}

function isCaptureCount(name: string, value: unknown): value is CaptureCounts[string] {
  if (!COUNT_NAME.test(name)) return false;
  if (name === 'memberWorlds') return memberWorlds(value) !== undefined;
  if (CAPTURE_TIMESTAMP_FIELDS.has(name)) return captureTimestamp(value) !== undefined;
  if (typeof value === 'boolean' || isCount(value)) return true;
  return SIGNED_CAPTURE_FIELDS.has(name) && Number.isSafeInteger(value);
}

/** The counters and flags about the capture that may go into the support log. */
export function captureCounts(value: unknown): CaptureCounts | null {
  if (!isRecord(value) || Object.keys(value).length > MOST_COUNTS) return null;
  const fields = diagnosticFields(value);
  const counts: CaptureCounts = {};
  let kept = 0;
  for (const name of Object.keys(fields)) {
    const field = fields[name];
    if (!isCaptureCount(name, field)) continue;
    counts[name] = field;
    kept++;
  }
  return kept > 0 ? counts : null;
}

const RECORDER_ERROR = /^[A-Za-z0-9][A-Za-z0-9 ._:-]{0,119}$/;

const progress = record({
  active: boolean,
  bytes: count,
  frames: count,
  // A free text could name folders of the player, and it ends up in reports.
  error: ifGiven(made(text, (error) => (RECORDER_ERROR.test(error) ? error : 'collector-error'))),
  limitReached: withDefault(boolean, false),
});
export type FrameRecorderProgress = Read<typeof progress>;
export const frameRecorderProgress = maybe(named('frame recording', progress));
