import {
  boolean,
  count,
  every,
  everyEntry,
  made,
  matching,
  maybe,
  named,
  nullOr,
  oneOf,
  only,
  type Read,
  record,
  where,
} from '../readers';
import { isCount, isFiniteFromZero, isRecord, isTime } from '../value-rules';

/** The most bytes of a fight's support report. */
export const SUPPORT_REPORT_MAX_BYTES = 131_072;

export const CONTEXT_MAX_BYTES = 98_304;
export const CONTEXT_MOST_ENTRIES = 160;
const MOST_LATEST = 32;

/**
 * Everything that a support log may hold. Players send these logs around, so a field that is not
 * named here never gets in: no names, no chat, no paths.
 */
const FIELD_NAMES: ReadonlySet<string> = new Set(
  `
  vantorVersion sessionId state reason quality damage events hits elapsedMs dps rejectedMessages
  issues firstHitAt lastHitAt ownClassId classId serverId identified ownPresent phase capture
  error httpStatus signedIn platform arch localTest revision automatic errorCode exitCode
  spawnSeen available enabled visible on pids tcpFlows udpPorts source durationMs attempt trigger
  nextBackoffMs restarts members membersWithDamage roster players boundMembers nameConflicts
  summons summonLinks summonDespawns identityFrames partyFrames start end death ownRebinds
  ownPowerFrames ownResourceFrames captureHandles trackedConnections discoveredConnections
  disownedConnections packets payloadBytes ownPackets ownPayloadBytes foreignPackets
  unreadablePackets entryMarkers entryIdentities ownTransfers ownBootstraps ownStatsFollows
  captureRestarts recordedFrames recordingBytes petLists petSouls petLevels petEventsSent
  petServerKnown lootGains lootFallbackFrames lootDrops lootPickups lootItemGains hiddenCubesSeen
  hiddenCubesOpened captureStartedAt captureClockOffsetMs captureDropsSeen dropChecksFailed frames
  damageFrames damageDecoded damageInvalidLayout damageUnsupportedSwitch damageUnsupportedPeriodic
  damageSameActor damageBeforeIdentity damageOtherConnection damageUnattributed damageSupport
  damageZero ownHitsAccepted partyHitsAccepted lastFrameAt lastDamageAt lastOwnHitAt
  lastPartyHitAt intervalMs sequenceGaps invalidFraming decompressionFailures bufferLimits
  otherOpcodeFrames ownBound bossTemplatesKnown damageChained damageEmbedded entityDeaths
  entitiesGone entityStatusOther adapterSwitches selfTeleports pingRequests pingReplies
  pingMatched devicesFound devicesOpened devicesFailed noDevices deviceListFailed dllMissing
  loadFailed setupFailed adminOnly elevated loopbackSupport winPcapCompatible service launcher
  game serverRegion connectionState ownState ownDamage ownDps ownLastHitAt ownEvents ownRejected
  ownIssues partyState partyDamage partyDps partyMembers totalOwnDamage totalOwnDps
  totalPartyDamage totalPartyDps totalRevision meterScope shown ownElapsedMs partyElapsedMs
  captureReceivedAt outcome fightKind savedFights fightsNotSaved targetTemplateCode scope
  memberWorlds window kind target control button captured stage stageAt toolbarAt meterAt dialogAt
  cursor at tab category
`
    .trim()
    .split(/\s+/),
);

const OPCODE_COUNTER = /^opcode[0-9A-F]{4}$/;
const LOOT_REASON_COUNTER = /^loot(?:Item)?Reason(?:\d{1,3}|Other)$/;
const WORD = /^[A-Za-z0-9.+_-]{1,80}$/;
const TARGET = /^[A-Za-z0-9#.[\]_-]{1,120}$/;
const ISSUE = /^[a-z-]{1,60}$/;
const EVENT_NAME = /^[a-z][a-z-]{0,59}$/;
const MEMBER_WORLDS = /^\d{1,5}(?:-\d{1,5}){0,7}$/;

export const CAPTURE_TIMESTAMP_FIELDS: ReadonlySet<string> = new Set([
  'captureStartedAt',
  'lastFrameAt',
  'lastDamageAt',
  'lastOwnHitAt',
  'lastPartyHitAt',
]);
export const SIGNED_CAPTURE_FIELDS: ReadonlySet<string> = new Set(['captureClockOffsetMs']);
const SEGMENT_TIMES: ReadonlySet<string> = new Set(['start', 'end', 'death']);
const COORDINATES: ReadonlySet<string> = new Set([
  'stageAt',
  'toolbarAt',
  'meterAt',
  'dialogAt',
  'cursor',
  'at',
]);

export type DiagnosticFields = Record<string, unknown>;

export function captureTimestamp(value: unknown): number | undefined {
  return isTime(value) ? value : undefined;
}

/** The worlds that a party's members come from, as numbers joined by hyphens. */
export function memberWorlds(value: unknown): string | null | undefined {
  if (value === null) return null;
  if (typeof value !== 'string' || !MEMBER_WORLDS.test(value)) return undefined;
  return value.split('-').every((world) => Number(world) <= 65_535) ? value : undefined;
}

function isWord(value: unknown): value is string {
  return typeof value === 'string' && WORD.test(value);
}

function isGeneral(value: unknown) {
  return value === null || typeof value === 'boolean' || isFiniteFromZero(value) || isWord(value);
}

function isListOf(value: unknown, most: number, accepts: (entry: unknown) => boolean) {
  // A gap in a list is no entry to `every`, so the copy turns it into one.
  return Array.isArray(value) && value.length <= most && [...value].every(accepts);
}

function isIssue(value: unknown) {
  return typeof value === 'string' && ISSUE.test(value);
}

function isAllowed(name: string, value: unknown): boolean {
  if (!FIELD_NAMES.has(name) && !OPCODE_COUNTER.test(name) && !LOOT_REASON_COUNTER.test(name)) {
    return false;
  }
  if (name === 'memberWorlds') return memberWorlds(value) !== undefined;
  if (CAPTURE_TIMESTAMP_FIELDS.has(name)) return isTime(value);
  if (SEGMENT_TIMES.has(name)) return isCount(value);
  if (name === 'exitCode') {
    return value === null || (Number.isInteger(value) && isExitCode(value as number));
  }
  if (isGeneral(value)) return true;
  if (name === 'button' || SIGNED_CAPTURE_FIELDS.has(name)) return Number.isFinite(value);
  if (name === 'target') return typeof value === 'string' && TARGET.test(value);
  if (COORDINATES.has(name)) return isListOf(value, 4, Number.isFinite);
  return (name === 'issues' || name.endsWith('Issues')) && isListOf(value, 32, isIssue);
}

/** Systems report exit codes as signed or as unsigned 32-bit numbers. */
function isExitCode(value: number) {
  return value >= -2_147_483_648 && value <= 4_294_967_295;
}

export function diagnosticFields(input: Record<string, unknown>): DiagnosticFields {
  const fields: DiagnosticFields = {};
  for (const name of Object.keys(input)) {
    const value = input[name];
    if (isAllowed(name, value)) fields[name] = value;
  }
  return fields;
}

const word = only(isWord);

const entry = record({
  /** Epoch milliseconds. */
  at: count,
  event: matching(EVENT_NAME),
  fields: made(only(isRecord), diagnosticFields),
});
export type DiagnosticEntry = Read<typeof entry>;
export const diagnosticEntry = maybe(named('diagnostic entry', entry));

/** What the support log knew about the time around a fight. */
const context = where(
  record({
    version: oneOf(1),
    metadata: record({
      vantorVersion: word,
      platform: word,
      arch: word,
      osRelease: (value, at) => word(value ?? 'unknown', at),
      sessionId: word,
      collectorProtocol: () => 1 as const,
    }),
    fromAt: count,
    toAt: count,
    /** Entries were lost on the way. */
    truncated: boolean,
    /** The oldest first. */
    entries: every(entry, CONTEXT_MOST_ENTRIES),
    /** The last entry of each event, which may be older than `entries`. */
    latest: everyEntry(entry),
  }),
  (known) => {
    const latest = Object.entries(known.latest);
    return (
      known.fromAt <= known.toAt &&
      latest.length <= MOST_LATEST &&
      latest.every(([event, last]) => event === last.event) &&
      new TextEncoder().encode(JSON.stringify(known)).length <= CONTEXT_MAX_BYTES
    );
  },
);
export type DiagnosticContext = Read<typeof context>;
export const diagnosticContext = maybe(named('diagnostic context', context));

const amount = only(isFiniteFromZero);
const figure = nullOr(amount);

/** What an overlay's meter showed its player. */
const meterReading = record({
  meterScope: oneOf('segment', 'total'),
  shown: boolean,
  ownDamage: figure,
  ownDps: figure,
  ownElapsedMs: amount,
  partyDamage: figure,
  partyDps: figure,
  partyElapsedMs: amount,
});
export type HudMeterReading = Read<typeof meterReading>;
export const hudMeterReading = maybe(named('meter reading', meterReading));
