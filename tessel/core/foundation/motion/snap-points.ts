/**
 * Where a sheet may rest: "content", a share of its container (up to 1), px (above 1), or a text
 * in px, rem or %.
 */
export type SnapPoint = number | string;

interface SnapContext {
  /** Sizes along the sheet's axis, in px. */
  container: number;
  content: number;
  rootFontSize: number;
}

export interface ResolvedSnapPoint {
  id: string;
  value: SnapPoint;
  /** How much of the sheet shows there, in px. */
  extent: number;
  /** The ids of all values that came out at this point. */
  ids: string[];
}

/** Points closer than this are one, in px. */
const APART = 1;

export function snapPointId(point: SnapPoint) {
  return String(point);
}

/** Not a number when the value means nothing. */
export function snapPointExtent(point: SnapPoint, context: SnapContext) {
  const { container, content, rootFontSize } = context;
  if (typeof point === 'number') return point <= 1 ? point * container : point;
  if (point === 'content') return content;
  const amount = Number.parseFloat(point);
  if (point.endsWith('rem')) return amount * rootFontSize;
  if (point.endsWith('%')) return (amount / 100) * container;
  if (point.endsWith('px')) return amount;
  return Number.NaN;
}

/** The points in ascending order; of those that coincide, the one listed last gives its name. */
export function resolveSnapPoints(
  points: readonly SnapPoint[],
  context: SnapContext,
): ResolvedSnapPoint[] {
  const listed = points
    .map((value, at) => ({
      value,
      at,
      extent: Math.min(snapPointExtent(value, context), context.content),
    }))
    .filter(({ extent }) => extent > 0)
    .sort((one, other) => one.extent - other.extent || one.at - other.at);

  const resolved: (ResolvedSnapPoint & { at: number })[] = [];
  for (const { value, at, extent } of listed) {
    const id = snapPointId(value);
    const last = resolved.at(-1);
    if (!last || extent - last.extent >= APART) {
      resolved.push({ id, value, at, extent: Math.round(extent * 100) / 100, ids: [id] });
      continue;
    }
    last.ids.push(id);
    if (at > last.at) Object.assign(last, { id, value, at });
    last.extent = Math.max(last.extent, extent);
  }
  return resolved.map(({ at: _, ...point }) => point);
}

export function findSnapIndex(
  resolved: readonly ResolvedSnapPoint[],
  point: SnapPoint | null | undefined,
) {
  if (point === null || point === undefined) return -1;
  const id = snapPointId(point);
  return resolved.findIndex(({ ids }) => ids.includes(id));
}

export function isAtOrBelow(
  resolved: readonly ResolvedSnapPoint[],
  point: SnapPoint | null | undefined,
  limit: SnapPoint | null | undefined,
) {
  const at = findSnapIndex(resolved, point);
  return at >= 0 && at <= findSnapIndex(resolved, limit);
}
