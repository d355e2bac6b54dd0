import { expect, test } from 'vitest';
import type { GuideNode } from '@/shared/aion2-guides/snapshot';
import { acquisitionRoutes } from '../aion2-daevanion/planning';
import { guideAcquisitions, guideProgress } from './guide';

/** Each node is a letter: S for the start, lower case for what the guide doesn't take. */
function board(id: string, ...rows: string[]) {
  const nodes = rows.flatMap((row, index) =>
    Array.from(row).flatMap((name, place): GuideNode[] => {
      if (name === ' ') return [];
      const start = name === 'S';
      const target = !start && name === name.toUpperCase();
      return [{ id: name, row: index + 1, col: place + 1, cost: start ? 0 : 1, start, target }];
    }),
  );
  return { id, nodes };
}

const square = board('11', 'SA', 'BC');

test('of equally cheap ways the one from above is told, and all of them are known', () => {
  const route = acquisitionRoutes(square.nodes, new Set('S'))('C');
  expect(route).toEqual({ fromId: 'S', nodeIds: ['A', 'C'], tiedNodeIds: new Set('ABC') });
});

test.each([
  ['the longest safe way first', square, 'CAB', '', ['S>AC', 'S>B']],
  ['no click that might take another node', square, 'CA', '', ['S>A', 'A>C']],
  ['nothing behind nodes that are not wanted', square, 'C', '', []],
  ['the same, once one of them is owned', square, 'C', 'B', ['B>C']],
  ['the first of equally long ways', board('11', 'ASB'), 'BA', '', ['S>B', 'S>A']],
  ['only nodes of the board that are not owned', board('11', 'SAB'), 'xBABS', 'A', ['A>B']],
  ['nothing that no way leads to', board('11', 'S A'), 'A', '', []],
  ['nothing on another board', board('12', 'SA'), 'A', '', []],
])('plans %s', (_name, rows, wanted, owned, expected) => {
  const clicks = guideAcquisitions({ boards: [rows] }, '11', owned, wanted);
  expect(clicks.map(({ fromId, nodeIds }) => `${fromId}>${nodeIds.join('')}`)).toEqual(expected);
  for (const { destinationId, nodeIds } of clicks) expect(destinationId).toBe(nodeIds.at(-1));
});

test('a full board is planned to its last node', () => {
  const nodes = Array.from({ length: 225 }, (_, index): GuideNode => {
    const start = index === 112;
    const [row, col] = [Math.floor(index / 15) + 1, (index % 15) + 1];
    return { id: `${index}`, row, col, cost: start ? 0 : 1 + (index % 2), start, target: !start };
  });
  const wanted = nodes.map(({ id }) => id);
  const clicks = guideAcquisitions({ boards: [{ id: '11', nodes }] }, '11', [], wanted);
  const taken = clicks.flatMap(({ nodeIds }) => nodeIds);
  expect(taken).toHaveLength(224);
  expect(new Set(taken).size).toBe(224);
});

test('progress tells what is taken, what is next and what the guide knows nothing of', () => {
  const boards = [board('11', 'SABx'), board('12', 'CDE')];
  const milestone = (id: string, nodes: string) => {
    return { id, title: id, note: '', boardId: '11', nodeIds: Array.from(nodes) };
  };
  const milestones = [milestone('first', 'A'), milestone('second', 'CBD')];
  const progress = guideProgress({ boards, milestones }, 'SAx', 'ACx');
  expect(progress).toEqual({
    completedNodeIds: ['A', 'C'],
    remainingNodeIds: ['B', 'D', 'E'],
    currentMilestone: milestones[1],
    nextNodeId: 'B',
    extraNodeIds: ['x'],
    unobservedConfirmedNodeIds: ['C'],
    remainingPoints: 3,
  });
  const done = guideProgress({ boards, milestones }, 'ABCDE', '');
  expect(done).toMatchObject({ currentMilestone: null, nextNodeId: null, remainingPoints: 0 });
});
