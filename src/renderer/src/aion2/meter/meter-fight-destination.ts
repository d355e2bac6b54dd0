import type { CombatOutline } from '@/shared/fights/aion2-combat-detail';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyTotal } from '@/shared/fights/aion2-meter-status';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import type { CombatAnalysisTab, OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';

interface SelectedRow {
  rowKey: string;
  tab: CombatAnalysisTab;
  /** The row is one of the totals'. */
  total: boolean;
  /** The party that the meter shows. */
  ranking: PartyEncounter | PartyTotal | null;
  /** The running fight, or the last one. */
  segment: PartyEncounter | EncounterSnapshot | null;
  detail: Pick<CombatOutline, 'actors'> | null;
}

/** The row's player in the running fight: its keys are others than the totals'. */
function actorKey({ rowKey, total, ranking, segment }: SelectedRow) {
  if (!total || ranking?.source !== 'capture') return rowKey;
  const row = ranking.members.find(({ key }) => key === rowKey);
  if (!row?.name || !segment || !('members' in segment)) return undefined;
  return segment.members.find(({ name, classId }) => name === row.name && classId === row.classId)
    ?.key;
}

/** Where the overlay's dialog shows the player of a row in the running fight. */
export function meterFightDestination(selected: SelectedRow): OverlayDialogDestination {
  const { ranking, segment, detail, tab } = selected;
  const startedAt = segment?.firstHitAt ?? null;
  if (startedAt === null) return { tab: 'fights' };
  const key = actorKey(selected);
  const actor = detail?.actors.find((known) => known.key === key);
  return {
    tab: 'fights',
    combat: {
      sourceKey: 'live',
      startedAt,
      scope: ranking?.source === 'capture' ? 'party' : 'own',
      ...(actor && { actorKey: actor.key, tab }),
    },
  };
}
