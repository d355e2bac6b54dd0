import { expect, test } from 'vitest';
import type { GuideNode } from '@/shared/aion2-guides/snapshot';
import { tellClockAhead } from '@/shared/clock';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';
import type { GuideSession } from '../backend/functions/guides';
import { guideBoardLabel } from './guide-labels';
import { type GameNodes, gameNodes, guidePath } from './guide-path';

/** A row of nodes: the start on cell 1, then one target after the other. */
function board(id: string, names: string) {
  const nodes = Array.from(`S${names}`, (name, index): GuideNode => {
    const start = index === 0;
    return {
      id: start ? `start${id}` : name,
      row: 1,
      col: index + 1,
      cost: 1,
      start,
      target: !start,
    };
  });
  return { id, nodes };
}

const milestone = (boardId: string, nodes: string) => {
  return { id: nodes, title: nodes, note: '', boardId, nodeIds: Array.from(nodes) };
};

const session: GuideSession = {
  guideKey: 'guide',
  version: 1,
  snapshot: {
    kind: 'daevanion',
    title: 'Guide',
    region: 'global',
    classId: 'ranger',
    revision: '1',
    packageSha256: '0'.repeat(64),
    selectedBoardId: '12',
    boards: [board('11', 'ABC'), board('12', 'DE')],
    milestones: [milestone('11', 'AB'), milestone('12', 'DE')],
  },
  character: { name: 'Mira', serverId: 7, serverName: 'Siel', region: 'eu', classId: 'ranger' },
  confirmedNodeIds: ['A'],
  confirmedAt: 100,
  observedNodeIds: ['D'],
  baselineCompatible: true,
  sourceUpdateAvailable: false,
  detailsObservedAt: null,
};

const reading = (changes: Partial<DaevanionBoards>): DaevanionBoards => ({
  name: 'Mira',
  serverId: 7,
  boards: [
    { boardId: 11, cells: [1, 2], exact: true },
    { boardId: 12, cells: [3], exact: true },
  ],
  complete: true,
  editedAt: null,
  editedBoardId: null,
  readAt: 200,
  ...changes,
});

test.each([
  ['of all boards', {}, ['AE', true]],
  ['of a character whose server is not known', { serverId: null }, ['AE', true]],
  ['of another character', { name: 'Robin' }, null],
  ['of a namesake on another server', { serverId: 8 }, null],
  [
    'with a cell the guide knows nothing of',
    { boards: [{ boardId: 11, cells: [9], exact: true }] },
    null,
  ],
  ['without a board that has nothing taken', { boards: [] }, ['', true]],
  ['without a board that was not read', { boards: [], complete: false }, ['D', false]],
  [
    'with a board of which only the latest clicks are known',
    { boards: [{ boardId: 12, cells: [3], exact: false }] },
    ['DE', false],
  ],
])('a reading %s', (_name, changes, expected) => {
  const game = gameNodes(session, reading(changes));
  expect(game && [game.nodeIds.join(''), game.exact]).toEqual(expected);
});

const game: GameNodes = { nodeIds: ['D'], readAt: 200, editedAt: null, exact: true };
const take = (nodeIds: string[], completed = true) => {
  return { nodeIds, completed, expectedVersion: 1 };
};

test.each([
  ['the saved progress', [], null, 'A', 'AD'],
  ['the game alone, once it was read after the last save', [], game, '', 'D'],
  ['both, when the game was read before', [], { ...game, readAt: 100 }, 'A', 'AD'],
  ['both, when the game is read in part', [], { ...game, exact: false }, 'A', 'AD'],
  ['both, as long as a change waits', [take(['B'])], game, 'AB', 'ABD'],
  ['what was taken back, too', [take(['B']), take(['A'], false)], null, 'B', 'BD'],
])('a path follows %s', (_name, pending, known, confirmed, completed) => {
  const path = guidePath(session, pending, null, known);
  expect([...path.confirmed].join('')).toBe(confirmed);
  expect(path.progress.completedNodeIds.join('')).toBe(completed);
});

test('the game alone counts as soon on a computer whose clock is behind', () => {
  tellClockAhead(-150);
  const { confirmed } = guidePath(session, [], null, { ...game, readAt: 50 });
  tellClockAhead(0);
  expect([...confirmed]).toEqual([]);
});

test('an Armory profile that does not fit the guide counts for nothing', () => {
  const { progress } = guidePath({ ...session, baselineCompatible: false }, [], null);
  expect(progress.completedNodeIds).toEqual(['A']);
});

test('the next clicks are those of the current milestone, on its own board', () => {
  const first = guidePath(session, [], null);
  expect([first.boardId, first.nextNodeIds]).toEqual(['11', ['B']]);
  expect(guidePath(session, [], '99').boardId).toBe('11');
  const elsewhere = guidePath(session, [], '12');
  expect([elsewhere.boardId, elsewhere.nextNodeIds]).toEqual(['12', []]);

  const milestones = [milestone('11', 'A')];
  const after = { ...session, snapshot: { ...session.snapshot, milestones } };
  expect(guidePath(after, [], null)).toMatchObject({ boardId: '12', nextNodeIds: ['E'] });
  expect(guidePath(after, [], '11').nextNodeIds).toEqual(['B', 'C']);
});

test.each([
  ['11', 'Nezekan'],
  ['98', 'Yustiel'],
  ['19', 'Board 19'],
  ['01', 'Board 01'],
  ['111', 'Board 111'],
])('board %s is called %s', (id, name) => expect(guideBoardLabel(id)).toBe(name));
