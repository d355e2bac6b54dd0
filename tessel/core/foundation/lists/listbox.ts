import type { Cleanup } from '../kernel/types';
import { isApple } from '../platform/platform';
import { foldText, leadingSpaces, type MatchMode } from '../text/match';
import { isTypeaheadKey } from '../text/typeahead';
import {
  createListboxEngine,
  type Filtering,
  isGroup,
  isSeparator,
  type ListboxConfig,
  type ListboxEngine,
  type ListEntry,
  type ListFilter,
  type ListGroup,
  type ListItem,
  type ListItemEntry,
  type ListSeparator,
  type ListStep,
  type Matchable,
  toListItem,
} from './listbox-engine';

/** Reads a query once for all items that it is held against. */
function scoring(query: string, filter: ListFilter): (item: Matchable) => number {
  if (!filter || !query.trim()) return () => 1;
  if (typeof filter === 'function') {
    return (item) => {
      const score = filter(item, query);
      return typeof score === 'number' ? Math.max(0, score) : Number(Boolean(score));
    };
  }
  const needle = foldText(query.trim());
  const matches = (text: string) => {
    const folded = foldText(text);
    return filter === 'startsWith'
      ? folded.startsWith(needle, leadingSpaces(folded))
      : folded.includes(needle);
  };
  return ({ label, keywords }) => Number(matches(label) || (keywords?.some(matches) ?? false));
}

/** How well an item matches; 0 drops it. */
export function itemScore(item: Matchable, query: string, filter: ListFilter): number {
  return scoring(query, filter)(item);
}

export function itemMatches(item: Matchable, query: string, filter: ListFilter) {
  return itemScore(item, query, filter) > 0;
}

interface Kept {
  entry: ListItemEntry;
  score: number;
  /** The separator before it, where something else was kept before that. */
  separator?: ListSeparator | undefined;
}

const byScore = (a: { score: number }, b: { score: number }) => b.score - a.score;

function keptEntries(
  data: readonly ListItemEntry[],
  query: string,
  filter: ListFilter,
  ranked: boolean,
) {
  const kept: Kept[] = [];
  let separator: ListSeparator | undefined;
  const score = scoring(query, filter);
  const scoreOf = (item: string | ListItem) => score(toListItem(item));

  function keep(entry: ListItemEntry, best: number) {
    kept.push({ entry, score: best, separator: kept.length > 0 ? separator : undefined });
    separator = undefined;
  }

  function keepGroup(group: ListGroup) {
    const items = group.items
      .map((item) => ({ item, score: scoreOf(item) }))
      .filter((each) => each.score > 0);
    if (items.length === 0) return;
    const best = items.reduce((most, each) => Math.max(most, each.score), 0);
    if (ranked) items.sort(byScore);
    keep({ ...group, items: items.map(({ item }) => item) }, best);
  }

  for (const entry of data) {
    if (isSeparator(entry)) {
      separator = entry;
    } else if (isGroup(entry)) {
      keepGroup(entry);
    } else {
      const own = scoreOf(entry);
      if (own > 0) keep(entry, own);
    }
  }
  return kept;
}

function withSeparators(kept: readonly Kept[]) {
  const list: ListItemEntry[] = [];
  for (const { entry, separator } of kept) {
    if (separator) list.push(separator);
    list.push(entry);
  }
  return list;
}

/** The data with its best matches first; separators stay while nothing moves. */
export function rankData(data: readonly ListItemEntry[], query: string, filter: ListFilter) {
  const kept = keptEntries(data, query, filter, true);
  const ranked = kept.toSorted(byScore);
  const moved = ranked.some((each, index) => each !== kept[index]);
  return moved ? ranked.map(({ entry }) => entry) : withSeparators(kept);
}

/** What a query leaves of the data: the very same list when it leaves everything. */
export function filterData(
  data: readonly ListItemEntry[],
  query: string,
  filter: ListFilter,
  { rank = false }: { rank?: boolean } = {},
): readonly ListItemEntry[] {
  if (!filter || !query.trim()) return data;
  if (rank) return rankData(data, query, filter);
  return withSeparators(keptEntries(data, query, filter, false));
}

export const filtering: Filtering = { data: filterData, matches: itemMatches };

export function createFilteredListbox(config: ListboxConfig) {
  return createListboxEngine(config, filtering);
}

/** How many texts are folded before the page gets its turn again. */
const FOLDED_AT_ONCE = 500;

/** Folds the texts of a long list while the page is idle, as the first query would have to wait. */
export function foldAhead(entries: readonly ListEntry[]): Cleanup {
  let stopped = !('requestIdleCallback' in globalThis);
  const next = (from: number) => {
    if (stopped || from >= entries.length) return;
    requestIdleCallback(() => {
      if (stopped) return;
      const to = from + FOLDED_AT_ONCE;
      for (const { label } of entries.slice(from, to)) foldText(label);
      next(to);
    });
  };
  next(0);
  return () => {
    stopped = true;
  };
}

/** Reads a filter option that is given as an attribute. */
export function filterAttribute<Mode extends MatchMode>(modes: readonly Mode[], fallback: Mode) {
  return (attribute: string | null | undefined): Mode | false | undefined => {
    if (attribute === null || attribute === undefined) return undefined;
    if (attribute === 'false') return false;
    return modes.find((mode) => mode === attribute) ?? fallback;
  };
}

const PAGE = 10;

/** How far a key moves the highlight. */
export function listStep(
  event: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>,
  { apple = false }: { apple?: boolean } = {},
): ListStep | undefined {
  const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
  if (key === 'ArrowDown') return metaKey ? 'last' : 1;
  if (key === 'ArrowUp') return metaKey ? 'first' : -1;
  if (key === 'PageDown') return PAGE;
  if (key === 'PageUp') return -PAGE;
  if (!apple || !ctrlKey || metaKey || altKey || shiftKey) return undefined;
  if (key === 'n') return 1;
  return key === 'p' ? -1 : undefined;
}

function edgeOf({ key }: KeyboardEvent) {
  if (key === 'Home') return 'first';
  return key === 'End' ? 'last' : undefined;
}

/** Follows the link that an option is, if it is one. */
export function followLink(listbox: Pick<ListboxEngine, 'element'>, key: string) {
  const el = listbox.element(key);
  if (!el?.matches('a[href]')) return false;
  el.click();
  return true;
}

/** Handles a key that is pressed inside the list of a control with a text input. */
export function listKeyDown(
  event: KeyboardEvent,
  {
    listbox,
    highlighted,
    choose,
    focusInput,
  }: {
    listbox: ListboxEngine;
    highlighted: string | null;
    choose(key: string, event: KeyboardEvent): void;
    focusInput(): void;
  },
) {
  const step = edgeOf(event) ?? listStep(event, { apple: isApple() });
  if (step !== undefined) {
    event.preventDefault();
    listbox.move(step, event);
  } else if (event.key === 'Enter' || event.key === ' ') {
    event.preventDefault();
    if (highlighted === null) return;
    if (event.key === 'Enter' && followLink(listbox, highlighted)) return;
    choose(highlighted, event);
  } else if (isTypeaheadKey(event)) {
    // The character itself then lands in the input.
    focusInput();
  }
}
