interface Shared {
  /** Settles with the last operation. */
  last: Promise<void>;
  revision: number;
}

/** By history, over all stores: an account that returns gets a new one. */
const histories = new Map<string, Shared>();
let revisions = 0;

/** Lets the operations on a history's files run one after another, and numbers what came of them. */
export function historyQueue(path: string) {
  const shared = histories.get(path) ?? { last: Promise.resolve(), revision: ++revisions };
  histories.set(path, shared);
  let pending = 0;
  let settled = Promise.resolve();

  return {
    run<Result>(operation: () => Promise<Result>): Promise<Result> {
      pending++;
      const result = shared.last.then(operation);
      const settle = () => {
        pending--;
      };
      settled = result.then(settle, settle);
      shared.last = settled;
      return result;
    },
    /** Whether something that was asked for here is still to be done. */
    busy: () => pending > 0,
    /** Settles, never failing, when everything asked for here so far is done. */
    settled: () => settled,
    /** No revision is ever used again for another state. */
    changed() {
      shared.revision = ++revisions;
    },
    revision: () => shared.revision,
  };
}
