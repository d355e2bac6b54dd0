import { describe, expect, test } from 'vitest';
import { type GuideNode, guideCalibration, guideDrawing, validGuideSnapshot } from './snapshot';

function node(id: string, row: number, col: number, kind: 'start' | 'target' | 'none'): GuideNode {
  return { id, row, col, cost: 1, start: kind === 'start', target: kind === 'target' };
}

/** A row of start, a, b, and a node c that the guide leaves alone. */
function guide() {
  return {
    kind: 'daevanion',
    title: 'First steps',
    region: 'global',
    classId: 'cleric',
    revision: '4',
    packageSha256: '0a'.repeat(32),
    selectedBoardId: 'nezekan',
    boards: [
      {
        id: 'nezekan',
        nodes: [
          node('start', 8, 8, 'start'),
          node('a', 8, 9, 'target'),
          node('b', 8, 10, 'target'),
          node('c', 9, 9, 'none'),
        ],
      },
    ],
    milestones: [{ id: 'm1', title: 'Row', note: '', boardId: 'nezekan', nodeIds: ['a', 'b'] }],
  };
}

type Guide = ReturnType<typeof guide>;

const nodes = (from: Guide) => from.boards[0]!.nodes;
const milestone = (from: Guide) => from.milestones[0]!;

test('a guide whose milestones grow outward from the start is valid', () => {
  expect(validGuideSnapshot(guide())).toBe(true);
});

describe('refuses', () => {
  const faults: [string, (from: Guide) => unknown][] = [
    ['an unknown key', (from) => Object.assign(from, { extra: 1 })],
    ['a line break in the title', (from) => Object.assign(from, { title: 'a\nb' })],
    ['a node that is start and target', (from) => Object.assign(nodes(from)[1]!, { start: true })],
    ['row 16', (from) => Object.assign(nodes(from)[3]!, { row: 16 })],
    ['two nodes on one cell', (from) => Object.assign(nodes(from)[3]!, { row: 8 })],
    ['a target behind a gap', (from) => Object.assign(nodes(from)[2]!, { col: 12 })],
    ['a selected board that is none', (from) => Object.assign(from, { selectedBoardId: 'x' })],
    ['a node taken twice', (from) => milestone(from).nodeIds.push('a')],
    ['a milestone over a gap', (from) => milestone(from).nodeIds.reverse()],
    ['a milestone node that is no target', (from) => milestone(from).nodeIds.push('c')],
    [
      'a repeated milestone',
      (from) => from.milestones.push({ ...milestone(from), nodeIds: ['b'] }),
    ],
    [
      'a node id that two boards share',
      (from) => from.boards.push({ id: 'zikel', nodes: [node('start', 1, 1, 'start')] }),
    ],
  ];
  test.each(faults)('%s', (_, spoil) => {
    const spoilt = guide();
    spoil(spoilt);
    expect(validGuideSnapshot(spoilt)).toBe(false);
  });
});

test('a drawing needs a usable calibration and a board of its guide', () => {
  const calibration = { x: 0, y: 0, width: 150, height: 150, layout: 'wide', measuredBy: 'hand' };
  const drawing = {
    snapshot: guide(),
    calibration,
    boardId: 'nezekan',
    visible: true,
    showRemaining: false,
    completedNodeIds: ['a'],
    currentNodeIds: [],
  };
  expect(guideDrawing(drawing)).toBe(true);
  expect(guideDrawing({ ...drawing, boardId: 'zikel' })).toBe(false);
  expect(guideDrawing({ ...drawing, currentNodeIds: Array(226).fill('a') })).toBe(false);
  expect(guideCalibration({ ...calibration, width: 149 })).toBe(false);
  expect(guideCalibration({ ...calibration, layout: 'x'.repeat(81) })).toBe(false);
  expect(guideCalibration({ ...calibration, x: Number.NaN })).toBe(false);
});
