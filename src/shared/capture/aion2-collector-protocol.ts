import { isCharacterName, isCount, isRecord, isWholeBetween } from '../value-rules';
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

export interface OwnIdentity {
  name: string;
  serverId: number | null;
  classId: string | null;
}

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

export interface CaptureFailure {
  /** Epoch milliseconds at which the main process heard of it. */
  at: number;
  reason: (typeof CAPTURE_FAILURE_REASONS)[number];
  devicesFound: number;
  devicesOpened: number;
  devicesFailed: number;
}

export type CaptureCounts = Record<string, number | boolean | string | null>;

export interface FrameRecorderProgress {
  active: boolean;
  bytes: number;
  frames: number;
  error: string | null;
  limitReached: boolean;
}

const CLASS_WORD = /^[a-z]{3,16}$/;
const COUNT_NAME = /^[A-Za-z][A-Za-z0-9]{0,39}$/;
const RECORDER_ERROR = /^[A-Za-z0-9][A-Za-z0-9 ._:-]{0,119}$/;
const MOST_COUNTS = 128;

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

export function ownIdentity(value: unknown): OwnIdentity | null {
  if (!isRecord(value)) return null;
  const { name, serverId = null, classId = null } = value;
  if (!isCharacterName(name)) return null;
  if (serverId !== null && !isWholeBetween(serverId, 0, 65_535)) return null;
  if (classId !== null && (typeof classId !== 'string' || !CLASS_WORD.test(classId))) return null;
  return { name, serverId, classId };
}

export function captureFailure(value: unknown, at = Date.now()): CaptureFailure | null {
  if (!isRecord(value)) return null;
  const { devicesFound, devicesOpened, devicesFailed } = value;
  const reason = CAPTURE_FAILURE_REASONS.find((known) => known === value.reason);
  if (!reason || !isCount(devicesFound) || !isCount(devicesOpened) || !isCount(devicesFailed)) {
    return null;
  }
  return { at, reason, devicesFound, devicesOpened, devicesFailed };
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

export function frameRecorderProgress(value: unknown): FrameRecorderProgress | null {
  if (!isRecord(value)) return null;
  const { active, bytes, frames, error = null, limitReached = false } = value;
  if (typeof active !== 'boolean' || typeof limitReached !== 'boolean') return null;
  if (!isCount(bytes) || !isCount(frames)) return null;
  if (error !== null && typeof error !== 'string') return null;
  // A free text could name folders of the player, and it ends up in reports.
  const word = error === null || RECORDER_ERROR.test(error) ? error : 'collector-error';
  return { active, bytes, frames, error: word, limitReached };
}
