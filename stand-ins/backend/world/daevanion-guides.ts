/*
 * Builds a whole guide from nothing but a region and a code, so that saved guides need to store
 * only these two. The code picks a class, the class gives the ids of four boards, and each board
 * gets a lattice of nodes through which walks are planned as milestones. All random draws are
 * seeded by text made from these ids and the code.
 */
import {
  DAEVANION_CLASS_IDS,
  type GuideMilestone,
  type GuideNode,
  type GuideSnapshot,
} from '@/shared/aion2-guides/snapshot';
import { AION_CLASSES } from './names';
import { createRandom } from './random';
import { defineTable, type Entry } from './store';

const SIDE = 15;
const MIDDLE = 8;
const REACH = 7;
const BOARDS = 4;

const AIMS = [
  ['Open the heart', 'Take these first: they cost little and help everywhere.'],
  ['Strength of the arm', ''],
  ['A firmer stance', 'Stop here when your points run out before a raid.'],
  ['Far corners', ''],
] as const;

/**
 * Distance from the middle without diagonals: row 9, column 11 is 1 + 3 = 4 steps away.
 */
const steps = ({ row, col }: { row: number; col: number }) =>
  Math.abs(row - MIDDLE) + Math.abs(col - MIDDLE);

/** The nodes of a sample board: a lattice around its start node, the same in every guide. */
function boardNodes(boardId: string): GuideNode[] {
  // Seeded by the board alone, so that the costs don't change with the guide's code.
  const { chance } = createRandom(`daevanion board ${boardId}`);
  const nodes: GuideNode[] = [];
  for (let cell = 1; cell <= SIDE * SIDE; cell++) {
    // Cells count from one, row by row: cell 113 is row 8, column 113 - 105 = 8, the start node.
    const row = Math.ceil(cell / SIDE);
    const col = cell - (row - 1) * SIDE;
    // Cells at an odd offset both ways are gaps, except the four diagonal to the start: row 9,
    // column 9 stays, row 9, column 11 goes.
    const hole = (row - MIDDLE) % 2 !== 0 && (col - MIDDLE) % 2 !== 0;
    if (steps({ row, col }) > REACH || (hole && steps({ row, col }) > 2)) continue;
    const start = steps({ row, col }) === 0;
    const cost = start ? 0 : chance(0.25) ? 2 : 1;
    nodes.push({ id: `${boardId}-${cell}`, row, col, cost, start, target: false });
  }
  return nodes;
}

/** Walks outwards from what is taken, as far as the guide has points. */
function plannedNodes(nodes: GuideNode[], milestones: number, seed: string): GuideNode[][] {
  const { int, pick } = createRandom(seed);
  // Shared by all walks of the board, so no node is planned twice and each walk starts beside
  // something already taken.
  const taken = nodes.filter(({ start }) => start);
  const beside = (one: GuideNode) => (other: GuideNode) =>
    Math.abs(one.row - other.row) + Math.abs(one.col - other.col) === 1;
  return Array.from({ length: milestones }, () => {
    const walk: GuideNode[] = [];
    const length = int(6, 10);
    while (walk.length < length) {
      const free = (node: GuideNode) =>
        nodes.filter((other) => beside(node)(other) && !taken.includes(other));
      const ahead = walk.length > 0 ? free(walk.at(-1)!) : [];
      const further = ahead.filter((node) => steps(node) > steps(walk.at(-1)!));
      // Prefers a step outwards, then any free neighbour, then a new branch from any taken node.
      // The first step of a walk always comes from the last list.
      const next = [further, ahead, taken.flatMap(free)].find((list) => list.length > 0);
      if (!next) break;
      const node = pick(next);
      taken.push(node);
      walk.push(node);
    }
    return walk;
  });
}

/** The guide behind a code of the web app. The same code always gives the same one. */
export function sampleGuide(region: GuideSnapshot['region'], code: string): GuideSnapshot {
  const classId = DAEVANION_CLASS_IDS.find((id) => code.startsWith(id)) ?? AION_CLASSES[0].id;
  const classNumber = AION_CLASSES.findIndex(({ id }) => id === classId) + 1;
  const milestones: GuideMilestone[] = [];
  const boards = Array.from({ length: BOARDS }, (_, index) => {
    const id = `${classNumber}${index + 1}`;
    const nodes = boardNodes(id);
    // Later boards get fewer walks: 4, 3, 2, then 1. AIMS needs an entry for each walk of the
    // first board.
    for (const [place, walk] of plannedNodes(nodes, BOARDS - index, `${code} ${id}`).entries()) {
      const [title, note] = AIMS[place]!;
      const nodeIds = walk.map((node) => node.id);
      milestones.push({ id: `${id}-aim${place + 1}`, title, note, boardId: id, nodeIds });
    }
    // Milestones of earlier boards are in here too, but node ids begin with their board's id and
    // so don't clash.
    const targets = new Set(milestones.flatMap(({ nodeIds }) => nodeIds));
    return { id, nodes: nodes.map((node) => ({ ...node, target: targets.has(node.id) })) };
  });
  // "cleric-calm-waters" with the class "cleric" becomes "Cleric, calm waters".
  const word = classId[0]!.toUpperCase() + classId.slice(1);
  return {
    kind: 'daevanion',
    title: `${word}, ${code.replace(/^[a-z]+-/, '').replaceAll(/[-_]+/g, ' ')}`.slice(0, 80),
    region,
    classId,
    revision: '1',
    packageSha256: '0'.repeat(64),
    selectedBoardId: boards[0]!.id,
    boards,
    milestones,
  };
}

/** A guide that an account has saved. */
export interface SavedGuide extends Entry {
  accountId: string;
  region: GuideSnapshot['region'];
  code: string;
}

export const savedGuides = defineTable<SavedGuide>('savedGuides', () => [
  { id: 'guide1', accountId: 'mira', region: 'global', code: 'gladiator-first-boss-build' },
  { id: 'guide2', accountId: 'mira', region: 'global', code: 'cleric-calm-waters' },
]);
