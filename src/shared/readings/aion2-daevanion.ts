import { cleanList, distinct, isFiniteNumber, isRecord, isWholeBetween } from '../value-rules';

/** A board is a grid of 15 rows by 15 columns, its cells numbered row by row from 1. */
const BOARD_CELLS = 225;
const MAX_BOARDS = 16;

export interface BoardReading {
  boardId: number;
  /** The taken cells, ascending. */
  cells: number[];
}

export type DaevanionEvent =
  /** Every board of the character. */
  | { kind: 'boards'; boards: BoardReading[] }
  /** Cells of one board that have just been taken. */
  | ({ kind: 'taken' } & BoardReading)
  /** All taken cells of one board. */
  | ({ kind: 'set' } & BoardReading);

export interface DaevanionBoard extends BoardReading {
  /** False when only the cells taken since the record began are known. */
  exact: boolean;
}

/**
 * What is known of one character's boards. A board that isn't listed has no taken cells when the
 * record is complete, and is unknown otherwise.
 */
export interface DaevanionBoards {
  name: string | null;
  serverId: number | null;
  boards: DaevanionBoard[];
  /** A reading of every board has been applied. */
  complete: boolean;
  /** When and where cells of a single board last changed. */
  editedAt: number | null;
  editedBoardId: number | null;
  readAt: number;
}

export interface BoardOwner {
  name: string | null;
  serverId: number | null;
}

export function boardId(value: unknown): value is number {
  return isWholeBetween(value, 11, 99);
}

export function cells(value: unknown): number[] | null {
  const taken = cleanList(value, BOARD_CELLS, (cell) =>
    isWholeBetween(cell, 1, BOARD_CELLS) ? cell : null,
  );
  return taken && distinct(taken) ? taken.sort((one, other) => one - other) : null;
}

function boardReading(value: unknown): BoardReading | null {
  if (!isRecord(value) || !boardId(value.boardId)) return null;
  const taken = cells(value.cells);
  return taken && { boardId: value.boardId, cells: taken };
}

function distinctBoards<Board extends BoardReading>(boards: Board[] | null) {
  return boards && distinct(boards.map((board) => board.boardId)) ? boards : null;
}

export function daevanionEvent(input: unknown): DaevanionEvent | null {
  if (!isRecord(input)) return null;
  const { kind } = input;
  if (kind === 'boards') {
    const boards = distinctBoards(cleanList(input.boards, MAX_BOARDS, boardReading));
    return boards?.length ? { kind, boards } : null;
  }
  if (kind !== 'taken' && kind !== 'set') return null;
  const board = boardReading(input);
  return board?.cells.length ? { kind, ...board } : null;
}

function storedBoard(value: unknown): DaevanionBoard | null {
  const board = boardReading(value);
  if (!board) return null;
  const { exact } = value as { exact: unknown };
  return typeof exact === 'boolean' ? { ...board, exact } : null;
}

export function storedDaevanion(input: unknown): DaevanionBoards | null {
  if (!isRecord(input)) return null;
  const { name, serverId, complete, editedAt, editedBoardId, readAt } = input;
  const boards = distinctBoards(cleanList(input.boards, MAX_BOARDS, storedBoard));
  if (!boards || typeof complete !== 'boolean') return null;
  if (!isFiniteNumber(readAt) || (editedAt !== null && !isFiniteNumber(editedAt))) return null;
  if (name !== null && typeof name !== 'string') return null;
  if (serverId !== null && !isFiniteNumber(serverId)) return null;
  return {
    name,
    serverId,
    boards,
    complete,
    editedAt,
    editedBoardId: boardId(editedBoardId) ? editedBoardId : null,
    readAt,
  };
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
