/*
 * Thins out a stream of meter updates into log lines. Readings, encounters and parties each have
 * their own memory of what was last noted, and a new line is written when the compared part
 * changes. Readings and active encounters are also repeated after a while, so that their moving
 * figures reach the log. Apart from the log, each status is kept along with the last full details,
 * for whoever asks through latest.
 */
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type EncounterSnapshot, encounterDiagnostics } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { type PartyEncounter, partyDamage } from '@/shared/fights/aion2-party-meter';

/** Readings come many times a second; what stays as it was is noted this often. */
const REPEAT_MS = 5000;

type Log = (event: string, fields: object) => void;

/**
 * Null stands for a figure that doesn't exist, and zero for one that does. That difference must
 * survive, because damageBoundaries in the diagnostic entries takes a step between null and a
 * number, or between zero and another number, as a new start.
 */
function readingFields({ automatic, enabled, available, encounter, party, totals }: MeterStatus) {
  const partyFigures = party && partyDamage(party);
  const partyTotal = totals.party && partyDamage(totals.party);
  return {
    automatic: automatic ?? false,
    enabled,
    available,
    ownState: encounter?.state ?? null,
    firstHitAt: encounter?.firstHitAt ?? null,
    ownDamage: encounter?.damage ?? null,
    ownDps: encounter?.dps ?? null,
    ownLastHitAt: encounter?.lastHitAt ?? null,
    ownEvents: encounter?.events ?? null,
    ownRejected: encounter?.rejectedMessages ?? null,
    ownIssues: encounter?.issues ?? [],
    partyState: party?.state ?? null,
    partyDamage: partyFigures?.damage ?? null,
    partyDps: partyFigures?.dps ?? null,
    partyMembers: party?.members.length ?? 0,
    totalOwnDamage: totals.own?.damage ?? null,
    totalOwnDps: totals.own?.dps ?? null,
    totalPartyDamage: partyTotal?.damage ?? null,
    totalPartyDps: partyTotal?.dps ?? null,
    totalRevision: totals.revision,
    captureReceivedAt: Date.now(),
  };
}

/** Notes in the support log how the live meter goes on, without a line for every reading. */
export function createMeterLog(log: Log) {
  let lastMeter: MeterStatus | null = null;
  let ownDetail: CombatDetail | undefined;
  let partyDetail: CombatDetail | undefined;
  // Minus infinity makes any first call overdue, whatever the clock says.
  let reading = { signature: '', at: Number.NEGATIVE_INFINITY };
  let encounter = { transition: '', at: Number.NEGATIVE_INFINITY };
  let partySummary = '';

  return {
    recordMeterReading(status: MeterStatus, force = false): void {
      // Stored before the early return below, so latest also knows the statuses that are not
      // logged.
      lastMeter = status;
      // A running fight comes with a light view in between; its last full detail still counts.
      if (!status.encounter?.inspection) ownDetail = status.encounter?.detail;
      // The same goes for the party. With no party there is no inspection either, so the old
      // detail is dropped rather than kept.
      if (!status.party?.inspection) partyDetail = status.party?.detail;
      // Damage and rates are left out on purpose: they move with nearly every hit, and including
      // them would write a line for almost every reading.
      const signature = JSON.stringify([
        status.enabled,
        status.available,
        status.automatic,
        status.encounter?.state,
        status.encounter?.reason,
        status.encounter?.firstHitAt,
        status.party?.state,
        status.totals.revision,
      ]);
      // This clock only runs forward, so a change of the system time can neither hold back a line
      // nor bring it early.
      const at = performance.now();
      // With an unchanged signature, a reading 4900 ms after the last noted one is skipped and one
      // at 5000 ms is written. Skipped readings don't move the time, so the wait isn't extended.
      if (!force && signature === reading.signature && at - reading.at < REPEAT_MS) return;
      reading = { signature, at };
      log('meter-reading', readingFields(status));
    },

    logEncounter(snapshot: EncounterSnapshot): void {
      const { state, reason, issues, ownClassId = null } = snapshot;
      const transition = JSON.stringify([state, reason, issues]);
      const at = performance.now();
      // A fight that is no longer active is noted once and then stays silent until its state,
      // reason or issues change.
      const due = state === 'active' && at - encounter.at >= REPEAT_MS;
      if (transition === encounter.transition && !due) return;
      encounter = { transition, at };
      log('encounter', { ...encounterDiagnostics(snapshot), ownClassId });
    },

    logParty(party: PartyEncounter | null): void {
      // Damage of zero still counts as damage here; only null means there is none to show.
      const summary = party && {
        state: party.state,
        quality: party.quality,
        members: party.members.length,
        membersWithDamage: party.members.filter(({ damage }) => damage !== null).length,
        roster: party.members.length,
      };
      // A missing party becomes the text "null", which differs from the empty start value. The
      // first null is therefore logged, and further ones are not.
      const text = JSON.stringify(summary);
      if (text === partySummary) return;
      partySummary = text;
      log('party', summary ?? { state: null });
    },

    /** The last published status, and the last full details of its fights. */
    latest: () => ({ meter: lastMeter, ownDetail, partyDetail }),

    /** For another account: the next reading is noted at once. */
    forgetReadings(): void {
      lastMeter = null;
      ownDetail = undefined;
      partyDetail = undefined;
      // Without this, a first reading with the same signature within five seconds would be taken
      // for a repeat and skipped.
      reading = { signature: '', at: Number.NEGATIVE_INFINITY };
    },
  };
}

export type MeterLog = ReturnType<typeof createMeterLog>;
