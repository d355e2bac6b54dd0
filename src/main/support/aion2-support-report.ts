/*
 * Turns diagnostic contexts into JSON text for support, in one form for the session or a saved
 * fight and in another for trouble with signing in. supportReport assembles its object once and
 * then shrinks it in place: the report, the context and the entries array stay linked by
 * reference, so each removed entry shows in the next text. The caller's context keeps its own list
 * and flags. The sign-in form has no such loop and is bounded by a number of entries instead.
 */
import { type ArmoryRegion, aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import type { UpdateChannel, UpdateState } from '@/shared/app-update';
import {
  CONTEXT_MOST_ENTRIES,
  type DiagnosticContext,
  type DiagnosticEntry,
  SUPPORT_REPORT_MAX_BYTES,
} from '@/shared/capture/aion2-diagnostics';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import {
  type Aion2Class,
  type EncounterFigures,
  encounterDiagnostics,
} from '@/shared/fights/aion2-encounter';
import type { PartyMember } from '@/shared/fights/aion2-party-meter';
import { discardDiagnosticEntry } from './diagnostic-entries';

const MOST_TARGETS = 24;
const SIGN_IN_ENTRIES = 40;

/** A saved fight without anything that names a player. */
interface ReportedFight extends NonNullable<ReturnType<typeof encounterDiagnostics>> {
  /**
   * Members are narrowed to class, membership and damage, and targets to their template code. A
   * field added here must also be picked by hand in reportedFight.
   */
  scope: StoredCombat['scope'];
  adapterVersion: string;
  ownClassId: Aion2Class | null;
  targets?: { templateCode: number | null }[];
  members?: Pick<PartyMember, 'classId' | 'membership' | 'damage'>[];
}

interface SupportReport {
  version: 1;
  exportedAt: number;
  game: 'aion-2';
  client: string;
  region: ArmoryRegion | 'unknown';
  fightDiagnostics: 'recent-session' | 'recorded' | 'not-recorded-for-this-fight';
  counterSemantics: typeof COUNTER_SEMANTICS;
  limits: { maxBytes: number; maxEntries: number; contextTruncated: boolean };
  context: DiagnosticContext;
  fight: ReportedFight | null;
}

interface AppSupportReport
  extends Pick<DiagnosticContext['metadata'], 'platform' | 'arch' | 'osRelease' | 'sessionId'> {
  version: string;
  exportedAt: number;
  channel: UpdateChannel;
  update: UpdateState;
  truncated: boolean;
  signIn: DiagnosticEntry[];
}

/**
 * Goes into the report word for word, so that whoever reads it knows which counters add up over a
 * run and which belong to one sample.
 */
const COUNTER_SEMANTICS = {
  combat: 'cumulative-per-capture-run',
  traffic: 'per-sample intervalMs; intervening samples may be omitted; traffic is not aggregated',
  opcodes: 'cumulative-first-32-plus-resource-and-status-markers-no-payload',
} as const;

const indented = (report: object) => JSON.stringify(report, null, 2);

/**
 * Copies chosen fields rather than deleting unwanted ones, so a new field on a target or member
 * stays out until it is picked here. Snapshots come in several shapes, hence the `in` checks.
 * Where there is no detail or no member list, the key is left out altogether; a missing class
 * becomes null.
 */
function reportedFight({ scope, adapterVersion, snapshot }: StoredCombat): ReportedFight {
  const figures: EncounterFigures = snapshot;
  return {
    scope,
    adapterVersion,
    ...encounterDiagnostics(figures)!,
    ownClassId: ('ownClassId' in snapshot && snapshot.ownClassId) || null,
    ...(figures.detail && {
      targets: figures.detail.targets
        .slice(0, MOST_TARGETS)
        .map(({ templateCode }) => ({ templateCode })),
    }),
    ...('members' in snapshot && {
      members: snapshot.members.map(({ classId, membership, damage }) => ({
        classId,
        membership,
        damage,
      })),
    }),
  };
}

/**
 * Either part is enough: a context without entries still counts as recorded if it knows the latest
 * state of some event.
 */
function hasRecord({ entries, latest }: DiagnosticContext) {
  return entries.length > 0 || Object.keys(latest).length > 0;
}

/** What a player hands to support about the running session, or about one saved fight. */
export function supportReport(known: DiagnosticContext, fight?: StoredCombat | null): string {
  // Field values have no fixed type, so both are checked before use. A context that never saw
  // these events yields undefined instead of failing.
  const { serverId } = known.latest['own-identity']?.fields ?? {};
  const { service } = known.latest['game-detection']?.fields ?? {};
  const server = typeof serverId === 'number' ? aion2ArmoryServer(serverId) : null;
  // The loop below splices this array, so it has to be a copy. The entries themselves are shared
  // with the caller and must not be changed.
  const entries = [...known.entries];
  const context = { ...known, entries };
  const recorded = hasRecord(known) ? 'recorded' : 'not-recorded-for-this-fight';
  // A server that is found decides both client and region. Otherwise the client is the detected
  // service if that is a string, and the region is unknown.
  const report: SupportReport = {
    version: 1,
    exportedAt: Date.now(),
    game: 'aion-2',
    client: server ? 'global' : typeof service === 'string' ? service : 'unknown',
    region: server?.region ?? 'unknown',
    fightDiagnostics: fight ? recorded : 'recent-session',
    counterSemantics: COUNTER_SEMANTICS,
    limits: {
      maxBytes: SUPPORT_REPORT_MAX_BYTES,
      maxEntries: CONTEXT_MOST_ENTRIES,
      contextTruncated: context.truncated,
    },
    context,
    fight: fight ? reportedFight(fight) : null,
  };

  // Counts UTF-8 bytes rather than characters, since a character outside ASCII takes more than one
  // byte.
  const fits = (text: string) => Buffer.byteLength(text) <= SUPPORT_REPORT_MAX_BYTES;
  let text = indented(report);
  // Each round drops one entry and writes the whole text again, so it stops at the first list that
  // fits. The loop also ends when the list is empty.
  while (!fits(text) && entries.length > 0) {
    discardDiagnosticEntry(entries);
    context.truncated = true;
    // The least telling entry may come from the middle of the list, so the start moves only when
    // the first one goes. With none left, the span shrinks to its end.
    context.fromAt = entries[0]?.at ?? context.toAt;
    // The limits hold a copy of the flag, made before the loop, so setting it on the context alone
    // would leave the two in disagreement.
    report.limits.contextTruncated = true;
    text = indented(report);
  }
  // Indentation goes last, after all entries, because the loop leaves only the latest events and
  // the fight to take up room.
  return fits(text) ? text : JSON.stringify(report);
}

/** For trouble before anyone is signed in. */
export function appSupportReport(
  { metadata, truncated, entries }: DiagnosticContext,
  update: UpdateState,
  channel: UpdateChannel,
): string {
  const { vantorVersion, platform, arch, osRelease, sessionId } = metadata;
  // Filtering comes before slicing, so other events don't use up the places: of 50 sign-in entries
  // among hundreds, the last 40 remain.
  const signIn = entries.filter(({ event }) => event === 'auth-sign-in').slice(-SIGN_IN_ENTRIES);
  return indented({
    version: vantorVersion,
    platform,
    arch,
    osRelease,
    sessionId,
    exportedAt: Date.now(),
    channel,
    update,
    truncated,
    signIn,
  } satisfies AppSupportReport);
}
