/** The least time between two changes of the order among the same rows, in milliseconds. */
export const ORDER_HOLD_MS = 500;
/** How much more than the row above it a row needs to pass it. */
const OVERTAKING = 1.01;

interface RankedEntry {
  key: string;
  /** Null when the row has no figure. */
  amount: number | null;
}

/** Lets rows pass those that they clearly lead; two close rows keep their places. */
export function overtakingOrder(previous: readonly string[], ranked: readonly RankedEntry[]) {
  const places = new Map(ranked.map(({ key, amount }, place) => [key, { amount, place }]));
  const order = [...previous];

  function overtakes(lower: string, upper: string) {
    const below = places.get(lower);
    const above = places.get(upper);
    if (below?.amount == null || above?.amount == null) {
      return (below?.place ?? 0) < (above?.place ?? 0);
    }
    return below.amount > above.amount * OVERTAKING;
  }

  // Entries that don't come in the order of their amounts could swap for ever.
  for (let pass = 0; pass < order.length ** 2; pass += 1) {
    let swapped = false;
    for (let at = 1; at < order.length; at += 1) {
      const upper = order[at - 1]!;
      const lower = order[at]!;
      if (!overtakes(lower, upper)) continue;
      order[at - 1] = lower;
      order[at] = upper;
      swapped = true;
    }
    if (!swapped) break;
  }
  return order;
}

function sameOrder(one: readonly string[], other: readonly string[]) {
  return one.length === other.length && one.every((key, at) => key === other[at]);
}

/** Keeps a live ranking calm enough to be read. */
export function createRankOrder(clock = () => performance.now()) {
  let shown: string[] | null = null;
  let lastBasis = '';
  let changedAt = Number.NEGATIVE_INFINITY;

  /** Takes the entries with the highest amount first; another basis is another ranking. */
  return (ranked: readonly RankedEntry[], basis: string): readonly string[] => {
    const fresh = ranked.map(({ key }) => key);
    const known = new Set(shown);
    const sameRows = known.size === fresh.length && fresh.every((key) => known.has(key));
    const now = clock();

    let next = fresh;
    if (shown && sameRows && basis === lastBasis) {
      next = now - changedAt < ORDER_HOLD_MS ? shown : overtakingOrder(shown, ranked);
    }
    lastBasis = basis;
    if (!shown || !sameOrder(shown, next)) {
      shown = next;
      changedAt = now;
    }
    return shown;
  };
}
