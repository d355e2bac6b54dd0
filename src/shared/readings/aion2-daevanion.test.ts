import { expect, test } from 'vitest';
import {
  characterKey,
  type DaevanionBoards,
  type DaevanionEvent,
  daevanionAfter,
  daevanionEvent,
  storedDaevanion,
} from './aion2-daevanion';

const own = { name: 'Maerwyn', serverId: 1301 };

function after(events: DaevanionEvent[], before: DaevanionBoards | null = null) {
  return events.reduce(
    (boards, event, index) => daevanionAfter(boards, event, own, index + 1),
    before,
  )!;
}

test.each([
  [{ kind: 'boards', boards: [{ boardId: 11, cells: [] }] }, true],
  [{ kind: 'boards', boards: [] }, false],
  [{ kind: 'taken', boardId: 11, cells: [] }, false],
  [{ kind: 'taken', boardId: 11, cells: [0] }, false],
  [{ kind: 'set', boardId: 11, cells: [226] }, false],
  [{ kind: 'set', boardId: 11, cells: [3, 3] }, false],
  [{ kind: 'set', boardId: 10, cells: [3] }, false],
  [{ kind: 'set', boardId: 99, cells: [225, 1] }, true],
  [{ kind: 'lost', boardId: 99, cells: [1] }, false],
])('%o is an event: %s', (event, valid) => {
  expect(daevanionEvent(event) !== null).toBe(valid);
});

test('a board is exact when every board or all of it has been read', () => {
  const taken: DaevanionEvent = { kind: 'taken', boardId: 20, cells: [7] };
  const all: DaevanionEvent = { kind: 'boards', boards: [{ boardId: 11, cells: [1] }] };
  expect(after([taken]).boards).toEqual([{ boardId: 20, cells: [7], exact: false }]);
  expect(after([taken, { ...taken, kind: 'set' }])).toMatchObject({
    boards: [{ exact: true }],
    complete: false,
  });
  expect(after([all, taken, { ...taken, cells: [3, 7] }])).toEqual({
    ...own,
    boards: [
      { boardId: 11, cells: [1], exact: true },
      { boardId: 20, cells: [3, 7], exact: true },
    ],
    complete: true,
    editedAt: 3,
    editedBoardId: 20,
    readAt: 3,
  });
  expect(after([taken, all])).toMatchObject({ editedAt: 1, editedBoardId: 20, readAt: 2 });
});

test('a record never grows beyond what can be read back', () => {
  const events = Array.from({ length: 20 }, (_, index): DaevanionEvent => {
    return { kind: 'taken', boardId: 11 + index, cells: [1] };
  });
  const boards = after(events);
  expect(boards.boards).toHaveLength(16);
  expect(storedDaevanion(boards)).toEqual(boards);
  const more = after([{ kind: 'taken', boardId: 26, cells: [2] }], boards);
  expect(more.boards.at(-1)?.cells).toEqual([1, 2]);
});

test('a character has a key by its server and name', () => {
  const keys = [own, { name: 'Maerwyn', serverId: null }, { name: null, serverId: 5 }];
  expect(keys.map(characterKey)).toEqual(['1301:Maerwyn', '?:Maerwyn', null]);
});
