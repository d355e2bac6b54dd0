import type { CaptureFootprint } from '@/main/capture/aion2-collector';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';

interface WorkloadSources {
  /** The last status that the windows were told. */
  meter: MeterStatus | null;
  /** The last full details of its fights. */
  ownDetail: CombatDetail | undefined;
  partyDetail: CombatDetail | undefined;
  /** Null while nobody is signed in. */
  history: { savedFights: number | null; historyBytes: number | null } | null;
  capture: CaptureFootprint | null;
}

function lengths(detail: CombatDetail | undefined, list: 'timeline' | 'skillActions') {
  let sum = 0;
  for (const actor of detail?.actors ?? []) sum += actor[list]?.length ?? 0;
  return sum;
}

/** How much there is to do for the processes that the profile measures. */
export function sessionWorkload(sources: WorkloadSources) {
  const { meter, ownDetail, partyDetail, history, capture } = sources;
  const { encounter, party } = meter ?? {};
  return {
    ownFightStartedAt: encounter?.firstHitAt ?? null,
    partyFightStartedAt: party?.firstHitAt ?? null,
    ownEvents: encounter?.events ?? 0,
    partyEvents: party?.events ?? 0,
    partyMembers: party?.members.length ?? 0,
    savedFights: history?.savedFights ?? null,
    historyBytes: history?.historyBytes ?? null,
    meterPayloadBytes: meter && Buffer.byteLength(JSON.stringify(meter)),
    ownTimelineBuckets: lengths(ownDetail, 'timeline'),
    partyTimelineBuckets: lengths(partyDetail, 'timeline'),
    ownSkillActions: lengths(ownDetail, 'skillActions'),
    partySkillActions: lengths(partyDetail, 'skillActions'),
    captureHandles: capture?.captureHandles ?? null,
    trackedConnections: capture?.trackedConnections ?? null,
  };
}

export type SessionWorkload = ReturnType<typeof sessionWorkload>;
