import {
  boolean,
  byKind,
  every,
  made,
  maybe,
  named,
  nullOr,
  number,
  only,
  type Read,
  type Reader,
  record,
  text,
  where,
  whole,
} from '../readers';
import { distinct, isWholeBetween } from '../value-rules';

/** A board is a grid of 15 rows by 15 columns, its cells numbered row by row from 1. */
const BOARD_CELLS = 225;
const MAX_BOARDS = 16;

export function boardId(value: unknown): value is number {
  return isWholeBetween(value, 11, 99);
}

const distinctCells = where(every(whole(1, BOARD_CELLS), BOARD_CELLS), distinct);
const takenCells = made(distinctCells, (taken) => taken.sort((one, other) => one - other));
export const cells = maybe(named('Daevanion cells', takenCells));

const board = {
  boardId: only(boardId),
  /** The taken cells, ascending. */
  cells: takenCells,
};

const boardsOf = <Board extends { boardId: number }>(read: Reader<Board>) =>
  where(every(read, MAX_BOARDS), (boards) => distinct(boards.map((one) => one.boardId)));

const someCells = where(record(board), (one) => one.cells.length > 0);

const event = byKind({
  /** Every board of the character. */
  boards: record({ boards: where(boardsOf(record(board)), ({ length }) => length > 0) }),
  /** Cells of one board that have just been taken. */
  taken: someCells,
  /** All taken cells of one board. */
  set: someCells,
});
export type DaevanionEvent = Read<typeof event>;
export const daevanionEvent = maybe(named('Daevanion event', event));

/**
 * What is known of one character's boards. A board that isn't listed has no taken cells when the
 * record is complete, and is unknown otherwise.
 */
export const daevanionBoards = record({
  name: nullOr(text),
  serverId: nullOr(number),
  boards: boardsOf(
    record({
      ...board,
      /** False when only the cells taken since the record began are known. */
      exact: boolean,
    }),
  ),
  /** A reading of every board has been applied. */
  complete: boolean,
  /** When and where cells of a single board last changed. */
  editedAt: nullOr(number),
  editedBoardId: maybe(only(boardId)),
  readAt: number,
});
export type DaevanionBoards = Read<typeof daevanionBoards>;
export type DaevanionBoard = DaevanionBoards['boards'][number];
export const storedDaevanion = maybe(named('Daevanion boards', daevanionBoards));

export interface BoardOwner {
  name: string | null;
  serverId: number | null;
}

/**
 * The record after an event. A character has fewer boards than a record holds, so a seventeenth one
 * is a misreading: it is left out, since a record with it could not be read back.
 */
export function daevanionAfter(
  before: DaevanionBoards | null,
  event: DaevanionEvent,
  { name, serverId }: BoardOwner,
  now: number,
): DaevanionBoards {
  if (event.kind === 'boards') {
    return {
      name,
      serverId,
      boards: event.boards.map((board) => ({ ...board, exact: true })),
      complete: true,
      editedAt: before?.editedAt ?? null,
      editedBoardId: before?.editedBoardId ?? null,
      readAt: now,
    };
  }
  const complete = before?.complete ?? false;
  const held = before?.boards.find((board) => board.boardId === event.boardId);
  const others = before?.boards.filter((board) => board !== held) ?? [];
  if (before && others.length >= MAX_BOARDS) return { ...before, name, serverId };
  const board: DaevanionBoard =
    event.kind === 'set'
      ? { boardId: event.boardId, cells: event.cells, exact: true }
      : {
          boardId: event.boardId,
          cells: [...new Set([...(held?.cells ?? []), ...event.cells])].sort((a, b) => a - b),
          exact: held?.exact ?? complete,
        };
  return {
    name,
    serverId,
    boards: [...others, board].sort((one, other) => one.boardId - other.boardId),
    complete,
    editedAt: now,
    editedBoardId: event.boardId,
    readAt: now,
  };
}

/** Names a character among those of all servers; null for one without a name. */
export function characterKey({ name, serverId }: BoardOwner): string | null {
  return name ? `${serverId ?? '?'}:${name}` : null;
}
