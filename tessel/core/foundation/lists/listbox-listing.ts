import { deriveState } from '../kernel/derive';
import { sameValue } from '../kernel/store';
import type { Store } from '../kernel/types';
import type { ListboxEngine } from './listbox-engine';

/** Item key to a short text, from which each item sees whether it must render again. */
export type Listing = Readonly<Record<string, string>>;

export const noListing: Listing = {};

interface ListedSelection {
  entry(key: string, value: unknown): string;
  /** What the entries depend on. */
  inputs(): readonly unknown[];
}

function sameListing(a: Listing, b: Listing) {
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key]);
}

/** Keeps the `listing` state in step with the list and its selection. */
export function keepListing(
  store: Store,
  listbox: Pick<ListboxEngine, 'listing' | 'listingInputs'>,
  selection?: ListedSelection,
) {
  let last: { inputs: unknown[]; listing: Listing } | undefined;
  deriveState(
    { store },
    ['listing'],
    (state) => {
      const inputs = [...listbox.listingInputs(), ...(selection?.inputs() ?? [])];
      const same =
        last?.inputs.length === inputs.length &&
        inputs.every((input, index) => sameValue(input, last?.inputs[index]));
      if (!same || !last) {
        const next = listbox.listing(selection?.entry);
        const known: Listing = state.listing ?? noListing;
        last = { inputs, listing: sameListing(next, known) ? known : next };
      }
      return { listing: last.listing };
    },
    { live: false },
  );
}
