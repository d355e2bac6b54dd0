const BOARD_NAMES = [
  'Nezekan',
  'Zikel',
  'Vaizel',
  'Triniel',
  'Ariel',
  'Azphel',
  'Marchutan',
  'Yustiel',
];

/** The second digit of a board's id names it; the first one is that of its class. */
export function guideBoardLabel(boardId: string): string {
  const [, number] = /^[1-9]([1-8])$/.exec(boardId) ?? [];
  return BOARD_NAMES[Number(number) - 1] ?? `Board ${boardId}`;
}
