import type { CombatCatalog, CombatNpc } from '@/shared/fights/aion2-combat-catalog';
import type { CombatInspection } from '@/shared/fights/aion2-combat-detail';
import type { OverlaySettings } from '@/shared/overlay/overlay';
import { primaryTarget } from './fight-subjects';

export type FightKind = 'boss' | 'trash' | 'training' | 'unknown';

export function trainingDummy({ name }: { name?: string }) {
  return name !== undefined && /Training Scarecrow|Punching Bag/.test(name);
}

export function encounterBoss(npc: Pick<CombatNpc, 'boss' | 'subType'> & { name?: string }) {
  return npc.boss && npc.subType !== 'normalsummon' && !trainingDummy(npc);
}

export function npcKind(
  templateCode: number | null,
  catalog: CombatCatalog | null | undefined,
): FightKind {
  const npc = templateCode === null ? undefined : catalog?.npcs[templateCode];
  if (!npc) return 'unknown';
  if (trainingDummy(npc)) return 'training';
  return encounterBoss(npc) ? 'boss' : 'trash';
}

/** What a fight was against, told by its primary target. */
export function fightKind(
  detail: Pick<CombatInspection, 'targets' | 'primaryTargetKey'> | null | undefined,
  catalog: CombatCatalog | null | undefined,
): FightKind {
  if (!detail || !catalog) return 'unknown';
  const primary = primaryTarget(detail);
  if (!primary) return 'unknown';
  if (primary.templateCode !== null) return npcKind(primary.templateCode, catalog);
  const boss = detail.targets.some((target) => npcKind(target.templateCode, catalog) === 'boss');
  return boss ? 'boss' : 'unknown';
}

/** Whether fights of a kind are saved by themselves. */
export function savesFights(
  kind: FightKind,
  settings: Pick<OverlaySettings, 'savedFights' | 'saveTrainingDummyFights'>,
): boolean {
  if (settings.savedFights === 'all') return true;
  return kind === 'training' ? settings.saveTrainingDummyFights : kind !== 'trash';
}
