import {
  boolean,
  every,
  lineUpTo,
  made,
  matching,
  maybe,
  named,
  oneOf,
  only,
  type Read,
  type Reader,
  record,
  some,
  text,
  undefinedOr,
  where,
  whole,
} from '@/shared/readers';
import { distinct, isRecord } from '@/shared/value-rules';

export const DAEVANION_REGIONS = ['global', 'kr', 'tw'] as const;

export const DAEVANION_CLASS_IDS = [
  'assassin',
  'brawler',
  'chanter',
  'cleric',
  'elementalist',
  'gladiator',
  'ranger',
  'sorcerer',
  'templar',
] as const;

/** A record with exactly these fields: a guide's digest covers the whole record. */
function exactly<Fields extends object>(
  fields: {
    [Name in keyof Fields]-?: Reader<Fields[Name]>;
  },
) {
  const names = Object.keys(fields);
  const hasNames = only(
    (value): value is object =>
      isRecord(value) &&
      Object.keys(value).length === names.length &&
      names.every((name) => Object.hasOwn(value, name)),
  );
  return made(hasNames, record(fields));
}

const plainText = (least: number, most: number) =>
  where(lineUpTo(most), (known) => known.length >= least);

const between = (least: number, most: number) =>
  only((value): value is number => typeof value === 'number' && value >= least && value <= most);

const id = plainText(1, 100);

const node = where(
  exactly({
    id,
    row: whole(1, 15),
    col: whole(1, 15),
    cost: between(0, 100),
    /** Held by the character from the outset. */
    start: boolean,
    /** Taken by the guide. */
    target: boolean,
  }),
  ({ start, target }) => !(start && target),
);
export type GuideNode = Read<typeof node>;

function neighbours(one: GuideNode, other: GuideNode) {
  return Math.abs(one.row - other.row) + Math.abs(one.col - other.col) === 1;
}

function everyTargetReachable(nodes: GuideNode[]) {
  const reached = nodes.filter((node) => node.start);
  const waiting = new Set(nodes.filter((node) => node.target));
  for (const node of reached) {
    for (const next of waiting) {
      if (!neighbours(node, next)) continue;
      waiting.delete(next);
      reached.push(next);
    }
  }
  return waiting.size === 0;
}

const board = where(
  exactly({ id, nodes: some(node, 225) }),
  ({ nodes }) =>
    distinct(nodes.map(({ row, col }) => `${row}:${col}`)) &&
    nodes.some(({ start }) => start) &&
    everyTargetReachable(nodes),
);
export type GuideBoard = Read<typeof board>;

const milestone = exactly({
  id,
  title: plainText(1, 80),
  note: plainText(0, 500),
  boardId: id,
  nodeIds: some(id, 225),
});
export type GuideMilestone = Read<typeof milestone>;

/** Milestones grow the taken area outward from the start nodes, one adjacent node at a time. */
function milestonesGrow(boards: GuideBoard[], milestones: GuideMilestone[]) {
  const taken = new Set(boards.flatMap((board) => board.nodes.filter((node) => node.start)));
  return milestones.every((milestone) => {
    const nodes = boards.find((board) => board.id === milestone.boardId)?.nodes ?? [];
    return milestone.nodeIds.every((id) => {
      const node = nodes.find((candidate) => candidate.id === id);
      if (!node?.target || taken.has(node)) return false;
      if (!nodes.some((other) => taken.has(other) && neighbours(node, other))) return false;
      taken.add(node);
      return true;
    });
  });
}

const guideSnapshot = where(
  exactly({
    kind: oneOf('daevanion'),
    title: plainText(1, 80),
    region: oneOf(...DAEVANION_REGIONS),
    classId: oneOf(...DAEVANION_CLASS_IDS),
    revision: id,
    packageSha256: matching(/^[0-9a-f]{64}$/),
    selectedBoardId: text,
    boards: some(board, 8),
    milestones: every(milestone, 100),
  }),
  ({ boards, milestones, selectedBoardId }) =>
    distinct(boards.map((one) => one.id)) &&
    distinct(boards.flatMap(({ nodes }) => nodes.map((one) => one.id))) &&
    distinct(milestones.map((one) => one.id)) &&
    boards.some((one) => one.id === selectedBoardId) &&
    milestonesGrow(boards, milestones),
);
export type GuideSnapshot = Read<typeof guideSnapshot>;

/** Where the game's board screen lies on a display. */
const calibration = record({
  x: between(0, 10_000),
  y: between(0, 10_000),
  width: between(150, 10_000),
  height: between(150, 10_000),
  displayId: undefinedOr(matching(/^[\d-]{1,20}$/)),
  layout: plainText(1, 80),
});
export type GuideCalibration = Read<typeof calibration>;

const drawing = where(
  record({
    snapshot: guideSnapshot,
    calibration,
    boardId: text,
    visible: boolean,
    showRemaining: boolean,
    completedNodeIds: every(text, 1800),
    currentNodeIds: every(text, 225),
  }),
  ({ snapshot, boardId }) => snapshot.boards.some((one) => one.id === boardId),
);
export type GuideDrawing = Read<typeof drawing>;

function isValid<Value>(read: Reader<Value>) {
  const known = maybe(named('guide', read));
  return (value: unknown): value is Value => known(value) !== null;
}

export const validNode = isValid(node);
export const validMilestone = isValid(milestone);
export const validGuideSnapshot = isValid(guideSnapshot);
export const guideCalibration = isValid(calibration);
export const guideDrawing = isValid(drawing);
