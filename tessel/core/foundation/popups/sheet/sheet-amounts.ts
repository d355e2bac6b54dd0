/** How far a sheet's effects have got, each from 0 to 1. */
export interface Amounts {
  /** How dark the page behind is. */
  dim: number;
  /** How much of the way to its largest point the sheet is open. */
  progress: number;
  /** How much of the last stretch to its largest point it is open. */
  expand: number;
}

function share(extent: number, lower: number, upper: number) {
  const amount = upper > lower ? (extent - lower) / (upper - lower) : Number(extent >= upper);
  return Math.round(Math.min(1, Math.max(0, amount)) * 10_000) / 10_000;
}

/** The page dims up to the first point, or up to the one above the last undimmed point. */
function dimAmount(extent: number, extents: readonly number[], undimmed: number) {
  const lower = extents[undimmed] ?? 0;
  const upper = extents[undimmed + 1];
  if (upper === undefined || upper <= lower) return Number(extent > lower);
  return share(extent, lower, upper);
}

/** `extents` are those of the snap points, ascending; `undimmed` is an index, or -1. */
export function amountsOf(
  extent: number,
  extents: readonly number[],
  undimmed: number,
  into: Amounts,
): Amounts {
  const largest = extents.at(-1) ?? 0;
  into.dim = dimAmount(extent, extents, undimmed);
  into.progress = largest > 0 ? share(extent, 0, largest) : 0;
  into.expand = share(extent, extents.at(-2) ?? 0, largest);
  return into;
}
