import type { PartView } from '../kernel/types';
import type { PlacedContentOptions } from '../popups/popup-slots';
import { localeOf } from '../text/locale';
import type { ListState } from './list-state';
import { hiddenInputPart, valueInputPart } from './listbox-form';
import {
  emptyPart,
  groupLabelPart,
  indicatorReads,
  itemIndicatorPart,
  type ListApi,
  type ListItemOptions,
  type ListSlot,
  optionGroupPart,
  optionSeparatorPart,
  statusPart,
} from './listbox-parts';
import { arrowPart } from './listbox-popup';
import { itemTextPart } from './listbox-search';
import { formatLabels } from './listbox-value';

/** The props of the parts that every control with a list in a popup has. */
export interface ListSlots {
  root: object;
  label: object;
  content: PlacedContentOptions;
  viewport: object;
  list: object;
  item: ListItemOptions;
  'item-text': { text?: string; write?: boolean; id?: string };
  'item-indicator': { item?: string; keepMounted?: boolean; id?: string };
  group: { id?: string };
  'group-label': { id?: string; group?: string };
  separator: object;
  empty: { stash?: boolean };
  status: object;
  clear: { keepMounted?: boolean };
  arrow: object;
  'form-input': object;
  'value-input': { value?: string };
}

/** Those of them that are the same in all such controls. */
export function sharedSlots(initial: ListState) {
  const viewport: ListSlot = { present: ({ presentation }) => presentation === 'sheet' };
  return {
    viewport,
    'item-text': itemTextPart<ListState, ListApi>(),
    'item-indicator': itemIndicatorPart(indicatorReads(initial)),
    group: optionGroupPart(),
    'group-label': groupLabelPart(),
    separator: optionSeparatorPart(),
    empty: emptyPart(),
    status: statusPart(),
    arrow: arrowPart(),
    'form-input': hiddenInputPart('form-input'),
    'value-input': valueInputPart(),
  };
}

export interface ValueTextOptions {
  /** How many labels are shown before the rest is only counted. */
  maxLabels?: number | undefined;
  getMoreLabel?: ((more: number) => string) | undefined;
}

/** The labels of what is chosen, as one text. */
export function valueText(
  { pageLocale }: ListState,
  { props, api }: Pick<PartView<ListApi, ValueTextOptions>, 'props' | 'api'>,
) {
  return formatLabels(api.internal.labels(), props, localeOf({ pageLocale }));
}
