import {
  initialListState,
  type ListOptions,
  type ListState,
  syncListState,
} from '../../foundation/lists/list-state';

export interface SelectOptions extends ListOptions {
  placeholder?: string | undefined;
  /** Leaves focus on the trigger while the list is open. */
  virtualFocus?: boolean | undefined;
  autoComplete?: string | undefined;
}

export interface SelectState extends ListState {
  placeholder: string | undefined;
  virtualFocus: boolean;
  /** Whether there is a label part; null until that is known. */
  labeled: boolean | null;
  /** Whether there is a search field in the content. */
  searchable: boolean;
}

function mirrored({ placeholder, virtualFocus, autoComplete }: SelectOptions) {
  return { placeholder, virtualFocus: !!virtualFocus, autoComplete };
}

export function initialSelectState(options: SelectOptions): SelectState {
  return {
    ...initialListState(options),
    ...mirrored(options),
    labeled: null,
    searchable: false,
  };
}

export function syncSelectState(options: SelectOptions): Partial<SelectState> {
  return { ...syncListState(options), ...mirrored(options) };
}
