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

export interface GuideNode {
  id: string;
  row: number;
  col: number;
  cost: number;
  /** Held by the character from the outset. */
  start: boolean;
  /** Taken by the guide. */
  target: boolean;
}

export interface GuideBoard {
  id: string;
  nodes: GuideNode[];
}

export interface GuideMilestone {
  id: string;
  title: string;
  note: string;
  boardId: string;
  nodeIds: string[];
}

export interface GuideSnapshot {
  kind: 'daevanion';
  title: string;
  region: (typeof DAEVANION_REGIONS)[number];
  classId: (typeof DAEVANION_CLASS_IDS)[number];
  revision: string;
  packageSha256: string;
  selectedBoardId: string;
  boards: GuideBoard[];
  milestones: GuideMilestone[];
}

/** Where the game's board screen lies on a display. */
export interface GuideCalibration {
  x: number;
  y: number;
  width: number;
  height: number;
  displayId?: string;
  layout: string;
}

export interface GuideDrawing {
  snapshot: GuideSnapshot;
  calibration: GuideCalibration;
  boardId: string;
  visible: boolean;
  showRemaining: boolean;
  completedNodeIds: string[];
  currentNodeIds: string[];
}

/** A record with exactly these keys: a guide's digest covers the whole record. */
function hasExactly(value: unknown, keys: string[]): value is Record<string, unknown> {
  return (
    isRecord(value) &&
    Object.keys(value).length === keys.length &&
    keys.every((key) => Object.hasOwn(value, key))
  );
}

function isText(value: unknown, min: number, max: number): value is string {
  return (
    typeof value === 'string' &&
    value.length >= min &&
    value.length <= max &&
    !/[\u0000-\u001f\u007f]/.test(value)
  );
}

function isNumber(value: unknown, min: number, max: number): value is number {
  return typeof value === 'number' && value >= min && value <= max;
}

function isList(value: unknown, min: number, max: number): value is unknown[] {
  return Array.isArray(value) && value.length >= min && value.length <= max;
}

function isOneOf<const Known extends string>(
  value: unknown,
  known: readonly Known[],
): value is Known {
  return (known as readonly unknown[]).includes(value);
}

export function validNode(value: unknown): value is GuideNode {
  return (
    hasExactly(value, ['id', 'row', 'col', 'cost', 'start', 'target']) &&
    isText(value.id, 1, 100) &&
    Number.isInteger(value.row) &&
    isNumber(value.row, 1, 15) &&
    Number.isInteger(value.col) &&
    isNumber(value.col, 1, 15) &&
    isNumber(value.cost, 0, 100) &&
    typeof value.start === 'boolean' &&
    typeof value.target === 'boolean' &&
    !(value.start && value.target)
  );
}

export function validMilestone(value: unknown): value is GuideMilestone {
  return (
    hasExactly(value, ['id', 'title', 'note', 'boardId', 'nodeIds']) &&
    isText(value.id, 1, 100) &&
    isText(value.title, 1, 80) &&
    isText(value.note, 0, 500) &&
    isText(value.boardId, 1, 100) &&
    isList(value.nodeIds, 1, 225) &&
    value.nodeIds.every((id) => isText(id, 1, 100))
  );
}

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

function validBoard(value: unknown): value is GuideBoard {
  if (!hasExactly(value, ['id', 'nodes']) || !isText(value.id, 1, 100)) return false;
  if (!isList(value.nodes, 1, 225) || !value.nodes.every(validNode)) return false;
  const cells = new Set(value.nodes.map((node) => `${node.row}:${node.col}`));
  return (
    cells.size === value.nodes.length &&
    value.nodes.some((node) => node.start) &&
    everyTargetReachable(value.nodes)
  );
}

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

export function validGuideSnapshot(value: unknown): value is GuideSnapshot {
  const keys = [
    'kind',
    'title',
    'region',
    'classId',
    'revision',
    'packageSha256',
    'selectedBoardId',
    'boards',
    'milestones',
  ];
  if (
    !hasExactly(value, keys) ||
    value.kind !== 'daevanion' ||
    !isText(value.title, 1, 80) ||
    !isOneOf(value.region, DAEVANION_REGIONS) ||
    !isOneOf(value.classId, DAEVANION_CLASS_IDS) ||
    !isText(value.revision, 1, 100) ||
    typeof value.packageSha256 !== 'string' ||
    !/^[0-9a-f]{64}$/.test(value.packageSha256) ||
    !isList(value.boards, 1, 8) ||
    !value.boards.every(validBoard) ||
    !isList(value.milestones, 0, 100) ||
    !value.milestones.every(validMilestone)
  )
    return false;
  const { boards, milestones } = value;
  return (
    distinct(boards.map((board) => board.id)) &&
    distinct(boards.flatMap((board) => board.nodes.map((node) => node.id))) &&
    distinct(milestones.map((milestone) => milestone.id)) &&
    boards.some((board) => board.id === value.selectedBoardId) &&
    milestonesGrow(boards, milestones)
  );
}

export function guideCalibration(value: unknown): value is GuideCalibration {
  return (
    isRecord(value) &&
    isNumber(value.x, 0, 10_000) &&
    isNumber(value.y, 0, 10_000) &&
    isNumber(value.width, 150, 10_000) &&
    isNumber(value.height, 150, 10_000) &&
    (value.displayId === undefined ||
      (typeof value.displayId === 'string' && /^[\d-]{1,20}$/.test(value.displayId))) &&
    isText(value.layout, 1, 80)
  );
}

export function guideDrawing(value: unknown): value is GuideDrawing {
  if (!isRecord(value) || !validGuideSnapshot(value.snapshot)) return false;
  const isIds = (ids: unknown, max: number) =>
    isList(ids, 0, max) && ids.every((id) => typeof id === 'string');
  return (
    guideCalibration(value.calibration) &&
    value.snapshot.boards.some((board) => board.id === value.boardId) &&
    typeof value.visible === 'boolean' &&
    typeof value.showRemaining === 'boolean' &&
    isIds(value.completedNodeIds, 1800) &&
    isIds(value.currentNodeIds, 225)
  );
}
