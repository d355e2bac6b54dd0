import type { GuideMilestone, GuideSnapshot } from '@/shared/aion2-guides/snapshot';
import { type AcquisitionRoute, acquisitionRoutes } from '../aion2-daevanion/planning';

/** One click in the game, and the nodes that it takes. */
export interface Acquisition {
  destinationId: string;
  fromId: string;
  nodeIds: string[];
}

/** Lists of ids are in the order of the guide's boards and their nodes. */
export interface GuideProgress {
  completedNodeIds: string[];
  remainingNodeIds: string[];
  currentMilestone: GuideMilestone | null;
  nextNodeId: string | null;
  /** Taken in the game, although the guide doesn't take them. */
  extraNodeIds: string[];
  unobservedConfirmedNodeIds: string[];
  remainingPoints: number;
}

/**
 * The clicks that take the wanted nodes of a board, in order. The game chooses among equally cheap
 * ways by itself, so a click is only planned where all of them take nothing but wanted nodes.
 */
export function guideAcquisitions(
  { boards }: Pick<GuideSnapshot, 'boards'>,
  boardId: string,
  ownedNodeIds: Iterable<string>,
  wantedNodeIds: Iterable<string>,
): Acquisition[] {
  const nodes = boards.find(({ id }) => id === boardId)?.nodes ?? [];
  const onBoard = new Set(nodes.map(({ id }) => id));
  const owned = new Set(ownedNodeIds);
  for (const { id, start } of nodes) if (start) owned.add(id);
  const wanted = new Set<string>();
  for (const id of wantedNodeIds) if (onBoard.has(id) && !owned.has(id)) wanted.add(id);

  const clicks: Acquisition[] = [];
  while (wanted.size > 0) {
    const routeTo = acquisitionRoutes(nodes, owned);
    let longest: AcquisitionRoute | null = null;
    for (const id of wanted) {
      const route = routeTo(id);
      if (!route || route.nodeIds.length <= (longest?.nodeIds.length ?? 0)) continue;
      if (Array.from(route.tiedNodeIds).every((tied) => wanted.has(tied))) longest = route;
    }
    if (!longest) break;
    const { fromId, nodeIds } = longest;
    clicks.push({ destinationId: nodeIds.at(-1)!, fromId, nodeIds });
    for (const id of nodeIds) {
      owned.add(id);
      wanted.delete(id);
    }
  }
  return clicks;
}

export function guideProgress(
  { boards, milestones }: Pick<GuideSnapshot, 'boards' | 'milestones'>,
  observedNodeIds: Iterable<string>,
  confirmedNodeIds: Iterable<string>,
): GuideProgress {
  const observed = new Set(observedNodeIds);
  const confirmed = new Set(confirmedNodeIds);
  const taken = (id: string) => observed.has(id) || confirmed.has(id);
  const nodes = boards.flatMap((board) => board.nodes);
  const targets = nodes.filter(({ target }) => target);
  const remaining = targets.filter(({ id }) => !taken(id));
  const open = new Set(remaining.map(({ id }) => id));
  const currentMilestone =
    milestones.find(({ nodeIds }) => nodeIds.some((id) => open.has(id))) ?? null;
  const ids = (list: typeof nodes) => list.map(({ id }) => id);
  return {
    completedNodeIds: ids(targets.filter(({ id }) => taken(id))),
    remainingNodeIds: ids(remaining),
    currentMilestone,
    nextNodeId: currentMilestone?.nodeIds.find((id) => open.has(id)) ?? null,
    extraNodeIds: ids(
      nodes.filter(({ id, target, start }) => !target && !start && observed.has(id)),
    ),
    unobservedConfirmedNodeIds: ids(
      targets.filter(({ id }) => confirmed.has(id) && !observed.has(id)),
    ),
    remainingPoints: remaining.reduce((sum, { cost }) => sum + cost, 0),
  };
}
