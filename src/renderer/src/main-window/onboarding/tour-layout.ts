/** How far the spotlight reaches beyond its target. */
export const HOLE_PADDING = 6;
export const CARD_GAP = 10;
/** The least distance between the card and the workspace's edges. */
export const WINDOW_EDGE = 12;
export const CARD_WIDTH = 300;
/** Room enough for any card. */
export const CARD_ROOM = 190;

/** In pixels from the workspace's top left corner. */
export interface Hole {
  top: number;
  left: number;
  width: number;
  height: number;
  radius: number;
}

interface TourLayout {
  width: number;
  height: number;
  /** The spotlight of each possible target, by its `data-tour` value. */
  anchors: Map<string, Hole>;
}

interface CardPlacement {
  width: number;
  left: number;
  /** With neither `top` nor `bottom`, the card stands in the middle. */
  top?: number;
  bottom?: number;
  maxHeight: number;
}

function holeAround(target: Element, workspace: DOMRect): Hole | null {
  const box = target.getBoundingClientRect();
  if (box.width === 0 || box.height === 0) return null;
  const height = box.height + 2 * HOLE_PADDING;
  const corner = Number.parseFloat(getComputedStyle(target).borderTopLeftRadius) || 0;
  return {
    top: box.top - workspace.top - HOLE_PADDING,
    left: box.left - workspace.left - HOLE_PADDING,
    width: box.width + 2 * HOLE_PADDING,
    height,
    radius: Math.min(corner + HOLE_PADDING, height / 2),
  };
}

export function tourLayout(workspace: HTMLElement | null): TourLayout {
  const anchors = new Map<string, Hole>();
  if (!workspace) return { width: innerWidth, height: innerHeight, anchors };
  const box = workspace.getBoundingClientRect();
  for (const target of workspace.querySelectorAll<HTMLElement>('[data-tour]')) {
    const hole = target.dataset.tour && holeAround(target, box);
    if (hole) anchors.set(target.dataset.tour!, hole);
  }
  return { width: box.width, height: box.height, anchors };
}

export function cardPlacement(
  hole: Hole | null,
  { width: fullWidth, height }: Pick<TourLayout, 'width' | 'height'>,
): CardPlacement {
  const width = Math.min(CARD_WIDTH, fullWidth - 2 * WINDOW_EDGE);
  if (!hole) return { width, left: (fullWidth - width) / 2, maxHeight: height - 2 * WINDOW_EDGE };

  const centred = hole.left + hole.width / 2 - width / 2;
  const left = Math.min(Math.max(centred, WINDOW_EDGE), fullWidth - width - WINDOW_EDGE);
  const bottom = hole.top + hole.height;
  const below = height - bottom - CARD_GAP - WINDOW_EDGE;
  const above = hole.top - CARD_GAP - WINDOW_EDGE;
  return below >= CARD_ROOM || below >= above
    ? { width, left, top: bottom + CARD_GAP, maxHeight: below }
    : { width, left, bottom: height - hole.top + CARD_GAP, maxHeight: above };
}
