import type { DiagnosticEntry } from '@/shared/capture/aion2-diagnostics';

/** The events that tell how the damage meter fared. All others go to the log's file alone. */
export const SUPPORT_EVENTS: readonly string[] = [
  'debug-log-started',
  'auth-sign-in',
  'session-changed',
  'collector-status',
  'collector-lifecycle',
  'collector-failure',
  'socket-listing',
  'encounter',
  'party',
  'party-diagnostic',
  'combat-signal',
  'own-identity',
  'capture-failure',
  'capture-restart',
  'capture-restart-decision',
  'capture-recovered',
  'meter-visibility',
  'meter-setting',
  'meter-reading',
  'hud-reading',
  'game-detection',
  'npcap-status',
  'overlay-input-lost',
];

const fieldNames = (names: string) => names.trim().split(/\s+/);

/** Events that repeat a state, each with the fields that make it up. */
export const SNAPSHOT_TRANSITIONS: Readonly<Record<string, readonly string[]>> = {
  encounter: fieldNames('state reason quality issues firstHitAt ownClassId'),
  party: fieldNames('state quality members membersWithDamage roster'),
  'party-diagnostic': fieldNames(`
    ownBound ownPresent ownRebinds ownTransfers ownBootstraps ownStatsFollows entryMarkers
    entryIdentities captureRestarts captureClockOffsetMs selfTeleports adapterSwitches sequenceGaps
    invalidFraming decompressionFailures bufferLimits captureDropsSeen dropChecksFailed
    captureHandles trackedConnections discoveredConnections disownedConnections roster boundMembers
    memberWorlds nameConflicts
  `),
  'meter-reading': fieldNames(`
    enabled available automatic ownState firstHitAt partyState partyMembers totalRevision ownIssues
  `),
  'hud-reading': fieldNames('meterScope shown'),
};

/** Of these counters only the first count says something new. */
const FIRST_COUNTS: Readonly<Record<string, readonly string[]>> = {
  'party-diagnostic': ['packets', 'ownPackets'],
};

/** An entry never changes, and reports go through the same ones again and again. */
const stateKeys = new WeakMap<DiagnosticEntry, string>();

function stateKey(entry: DiagnosticEntry): string {
  const known = stateKeys.get(entry);
  if (known !== undefined) return known;
  const { event, fields } = entry;
  const state = SNAPSHOT_TRANSITIONS[event]?.map((name) => fields[name]) ?? [];
  const counts = FIRST_COUNTS[event]?.map((name) => {
    const count = fields[name];
    return typeof count === 'number' ? count === 0 : null;
  });
  const key = JSON.stringify([...state, ...(counts ?? [])]);
  stateKeys.set(entry, key);
  return key;
}

function startsOver(before: unknown = null, after: unknown = null) {
  if ((before === null) !== (after === null) || (before === 0) !== (after === 0)) return true;
  return typeof before === 'number' && typeof after === 'number' && after < before;
}

/** The readings on both sides of each moment at which a fight's damage began anew. */
function damageBoundaries(entries: readonly DiagnosticEntry[]) {
  const boundaries = new Set<DiagnosticEntry>();
  for (const event of ['meter-reading', 'hud-reading']) {
    const readings = entries.filter((entry) => entry.event === event);
    for (const [index, reading] of readings.entries()) {
      const before = readings[index - 1];
      const restarted = ['ownDamage', 'partyDamage'].some((name) =>
        startsOver(before?.fields[name], reading.fields[name]),
      );
      if (before && restarted) boundaries.add(before).add(reading);
    }
  }
  return boundaries;
}

/** The entries in the order in which a reader can do without them. */
function* leastTellingFirst(entries: readonly DiagnosticEntry[]): Generator<DiagnosticEntry> {
  const run = entries.at(-1)?.fields.sessionId;
  const ofThisRun = ({ fields }: DiagnosticEntry) => fields.sessionId === run;
  yield* entries.filter((entry) => !ofThisRun(entry));

  const own = entries.filter(ofThisRun);
  const newest = new Map(own.map((entry) => [entry.event, entry]));
  const isOutdated = (entry: DiagnosticEntry) =>
    entry.event in SNAPSHOT_TRANSITIONS && newest.get(entry.event) !== entry;
  const boundaries = damageBoundaries(own);
  const states = new Map<string, string>();
  const repeated = new Set<DiagnosticEntry>();
  for (const entry of own) {
    if (!(entry.event in SNAPSHOT_TRANSITIONS)) continue;
    const state = stateKey(entry);
    const same = states.get(entry.event) === state;
    states.set(entry.event, state);
    if (same && isOutdated(entry) && !boundaries.has(entry)) repeated.add(entry);
  }
  yield* repeated;
  yield* own.filter((entry) => isOutdated(entry) && !repeated.has(entry));
  yield* own.filter((entry) => !isOutdated(entry));
}

/** Takes out the entry whose loss costs a reader least. The list must not be empty. */
export function discardDiagnosticEntry(entries: DiagnosticEntry[]): DiagnosticEntry {
  const { value } = leastTellingFirst(entries).next();
  return entries.splice(entries.indexOf(value), 1)[0] as DiagnosticEntry;
}

/** The entries that are left when all but so many are taken out, those that tell least first. */
export function mostTelling(entries: readonly DiagnosticEntry[], most: number): DiagnosticEntry[] {
  const discarded = new Set<DiagnosticEntry>();
  for (const entry of leastTellingFirst(entries)) {
    if (entries.length - discarded.size <= most) break;
    discarded.add(entry);
  }
  return entries.filter((entry) => !discarded.has(entry));
}
