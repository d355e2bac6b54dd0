import {
  type Acquisition,
  type GuideProgress,
  guideAcquisitions,
  guideProgress,
} from '@/lib/aion2-guides/guide';
import type { GuideBoard } from '@/shared/aion2-guides/snapshot';
import { clockAhead } from '@/shared/clock';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';
import type { GuideSession } from '../backend/functions/guides';
import type { PendingConfirmation } from './pending-confirmations';

/** What the game has told of the session's character. */
export interface GameNodes {
  nodeIds: string[];
  readAt: number;
  editedAt: number | null;
  /** Every board of the guide was read whole. */
  exact: boolean;
}

export interface GuidePath {
  /** Confirmed by hand, the latest last. */
  confirmed: ReadonlySet<string>;
  progress: GuideProgress;
  boardId: string;
  board: GuideBoard | undefined;
  acquisitions: Acquisition[];
  nextNodeIds: string[];
}

const BOARD_COLUMNS = 15;

/** Null when the reading is another character's, or doesn't fit the guide. */
export function gameNodes(
  { snapshot, character, observedNodeIds, baselineCompatible }: GuideSession,
  reading: DaevanionBoards | null,
): GameNodes | null {
  if (!reading || reading.name !== character.name) return null;
  if (reading.serverId !== null && reading.serverId !== character.serverId) return null;
  const baseline = new Set(baselineCompatible ? observedNodeIds : []);
  const ids = new Set<string>();
  let exact = true;
  for (const { id, nodes } of snapshot.boards) {
    const board = reading.boards.find(({ boardId }) => String(boardId) === id);
    if (!(board ? board.exact : reading.complete)) {
      exact = false;
      for (const node of nodes) if (baseline.has(node.id)) ids.add(node.id);
    }
    if (!board) continue;
    const byCell = new Map(nodes.map((node) => [(node.row - 1) * BOARD_COLUMNS + node.col, node]));
    for (const cell of board.cells) {
      const node = byCell.get(cell);
      if (!node) return null;
      if (!node.start) ids.add(node.id);
    }
  }
  return { nodeIds: [...ids], readAt: reading.readAt, editedAt: reading.editedAt, exact };
}

/** A guide's state and next clicks, from all that is known of the nodes a character has. */
export function guidePath(
  session: GuideSession,
  pending: readonly PendingConfirmation[],
  boardChoice: string | null,
  game: GameNodes | null = null,
): GuidePath {
  const { snapshot } = session;
  // The game has seen everything that was confirmed before it was read as a whole.
  const superseded =
    game?.exact && pending.length === 0 && game.readAt - clockAhead() > (session.confirmedAt ?? 0);
  const confirmed = new Set(superseded ? [] : session.confirmedNodeIds);
  for (const { nodeIds, completed } of pending) {
    for (const id of nodeIds) {
      if (completed) confirmed.add(id);
      else confirmed.delete(id);
    }
  }
  const baseline = session.baselineCompatible ? session.observedNodeIds : [];
  const progress = guideProgress(snapshot, game?.nodeIds ?? baseline, confirmed);
  const { currentMilestone: milestone, remainingNodeIds } = progress;

  const chosen = snapshot.boards.find(({ id }) => id === boardChoice);
  const boardId = chosen?.id ?? milestone?.boardId ?? snapshot.selectedBoardId;
  const remaining = new Set(remainingNodeIds);
  const ahead = milestone?.boardId === boardId ? milestone.nodeIds : [];
  const acquisitions = guideAcquisitions(
    snapshot,
    boardId,
    [...progress.completedNodeIds, ...progress.extraNodeIds],
    milestone ? ahead.filter((id) => remaining.has(id)) : remainingNodeIds,
  );
  return {
    confirmed,
    progress,
    boardId,
    board: snapshot.boards.find(({ id }) => id === boardId),
    acquisitions,
    nextNodeIds: acquisitions.flatMap(({ nodeIds }) => nodeIds),
  };
}
