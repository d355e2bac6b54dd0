import { keepsValueOnReset, writeValue } from '../../foundation/forms/value';
import { createAnswerWait, createChange, createDetails } from '../../foundation/kernel/change';
import { deriveFromOptions } from '../../foundation/kernel/derive';
import { sameValue } from '../../foundation/kernel/store';
import type { PrimitiveContext } from '../../foundation/kernel/types';
import type { Details, ListControl } from '../../foundation/lists/list-control';
import type { ListEntry } from '../../foundation/lists/listbox-engine';
import { isLocked } from '../../foundation/lists/listbox-form';
import { describeList, type ListChange } from '../../foundation/lists/listbox-search';
import type { LabelFinder } from '../../foundation/lists/listbox-value';
import { announce } from '../../foundation/platform/announce';
import { type ComboboxOptions, type ComboboxState, initialQuery } from './combobox-state';

type Reasons = Details & { reason: string };

interface TextPieces {
  context: PrimitiveContext<ComboboxState, ComboboxOptions>;
  list: ListControl;
}

/** Keeps the text of the input and the value in step. */
export function createComboboxText({ context, list }: TextPieces) {
  const { store, options, element } = context;
  const { listbox, selection, changeValue, keyOf } = list;
  const change = createChange(context);
  const whenAnswered = createAnswerWait(context);
  /** While a value is being chosen, whoever does that also writes the text. */
  let committing = false;
  /** What was selected before the input was emptied. */
  let cleared: unknown;
  /** What the value was called when that was looked at last. */
  let shownLabel: string | undefined;

  const isEditable = () => !isLocked(store.get());
  const selectedLabel = () => selection.labels()[0] ?? '';
  const hasValue = () => selection.values().length > 0;

  /** `dirty`: the user typed it, so that the options are held against it. */
  function writeQuery(query: string, { reason, event }: Reasons, dirty = false) {
    const changed = change('query', query, { reason, event });
    if (changed || store.get().query === query) store.set({ dirty });
    return changed;
  }

  function emptyQuery(details: Reasons) {
    if (options().keepQuery || store.get().query === '') store.set({ dirty: false });
    else writeQuery('', details);
  }

  /** Asks for a value. The text stands for the old one again if its owner keeps that. */
  function ask(value: unknown, details: Reasons) {
    const took = changeValue(value, details);
    if (took) whenAnswered('value', value, followValue);
    return took;
  }

  function commit(value: unknown, details: Reasons) {
    committing = true;
    try {
      return ask(value, details);
    } finally {
      committing = false;
    }
  }

  /** Takes the typed text as a value; answers whether there was any. */
  function commitCustom(reason: string, event?: Event) {
    const { query, multiple } = store.get();
    const text = query.trim();
    if (!text) return false;
    const key = keyOf(text);
    const typed = { reason: 'input-change', event };
    listbox.remember(key, text, text);
    if (multiple) {
      const isNew = !selection.isSelected(key, text) && !list.isFull();
      if (isNew) changeValue([...selection.values(), text], typed);
      emptyQuery({ reason, event });
    } else if (commit(text, typed)) {
      store.set({ dirty: false });
    } else {
      writeQuery(selectedLabel(), { reason, event });
    }
    return true;
  }

  /** The label of the value, if there is one and it is known. */
  function knownLabel() {
    const [key] = selection.keys();
    if (key === undefined || options().itemToLabel) return selection.labels()[0];
    return listbox.labelOf(key);
  }

  /** Puts a label that has only now become known in the place of its key, or of an older label. */
  function showArrivedLabel() {
    const { multiple, dirty, query } = store.get();
    const before = shownLabel;
    shownLabel = knownLabel();
    if (multiple || dirty || options().query !== undefined || shownLabel === undefined) return;
    if (query === selection.keys()[0] || query === before) store.set({ query: shownLabel });
  }

  function followValue() {
    const { multiple, dirty, query } = store.get();
    const label = selectedLabel();
    if (multiple || dirty || committing || label === query) return;
    if (selection.isFilling() && options().query === undefined) store.set({ query: label });
    else writeQuery(label, { reason: 'imperative' });
  }

  /** Tells the author of a text that came along with the value that he gave. */
  function reportQuery(from: string) {
    const details = createDetails({ reason: 'imperative' }, 'programmatic');
    options().onQueryChange?.(store.get().query, details);
    if (details.canceled) store.set({ query: from });
  }

  deriveFromOptions(context, ['query'], (synced, state, given) => {
    if (state.multiple || state.dirty || committing || given.query !== undefined) return undefined;
    const value = synced.value === undefined ? state.value : synced.value;
    const showsKey = () => state.query !== '' && state.query === keyOf(value);
    const isSettled = synced.items === state.items || !showsKey();
    if (sameValue(value, state.value) && isSettled) return undefined;
    return { query: initialQuery(given, value, listbox.labelOf) };
  });

  let last = store.get().query;
  store.subscribe((_liveOnly, delivered, changed) => {
    const from = last;
    last = store.get().query;
    if (!changed.includes('value')) {
      if (['labels', 'items', 'mounts'].some((key) => changed.includes(key))) showArrivedLabel();
      return;
    }
    if (delivered && changed.includes('query') && options().query === undefined) reportQuery(from);
    followValue();
    shownLabel = knownLabel();
  });

  return {
    isEditable,
    writeQuery,
    commitCustom,

    take({ key, label, value }: ListEntry, details: Reasons) {
      listbox.remember(key, label, value);
      if (store.get().multiple) {
        if (changeValue(selection.toggled(key, value), details)) emptyQuery(details);
        return;
      }
      const took = commit(value, details);
      writeQuery(took ? selection.labelOf(value) : selectedLabel(), details);
    },

    type(text: string, event?: Event) {
      const details = { reason: 'input-change', event };
      const took = writeQuery(text, details, true);
      const input = element('input') as HTMLInputElement | undefined;
      if (!took && input) writeValue(input, store.get().query);
      const { multiple, value } = store.get();
      if (multiple || text !== '' || !hasValue()) return;
      if (changeValue(null, details)) cleared = value;
    },

    /** Leaves the text that stands for the value, once nobody types any more. */
    revert(reason: string) {
      const { multiple, dirty } = store.get();
      const before = cleared;
      cleared = undefined;
      if (multiple) {
        emptyQuery({ reason });
        return;
      }
      if (!dirty || (options().allowCustomValue && commitCustom(reason))) return;
      if (reason === 'escape-key' && before !== undefined && !hasValue()) {
        commit(before, { reason });
      }
      writeQuery(selectedLabel(), { reason });
    },

    clear({ reason = 'imperative', event }: Details = {}) {
      if (!isEditable()) return false;
      const hadValue = hasValue();
      if (hadValue && !ask(selection.empty(), { reason, event })) return false;
      cleared = undefined;
      const isPress = reason === 'clear-press';
      const emptied = writeQuery('', { reason: isPress ? reason : 'imperative', event });
      return hadValue || emptied;
    },

    remove(value: unknown, event?: Event) {
      const label = selection.labelOf(value);
      const rest = selection.without(keyOf(value));
      if (!changeValue(rest, { reason: 'remove-press', event })) return;
      const removed: ListChange = { type: 'removed', label };
      whenAnswered('value', rest, () => {
        if (selection.isSelected(keyOf(value), value)) return;
        announce(options().announcement?.(removed) ?? describeList(removed));
      });
    },

    learnLabels(find: LabelFinder) {
      // Once there is an input, the new labels reach it after this render.
      if (selection.learn(find) && !element('input')) showArrivedLabel();
    },

    reset() {
      const { value, defaultValue } = options();
      if (keepsValueOnReset(value, defaultValue)) return;
      const { initial } = store.get();
      const details = { reason: 'reset' };
      commit(initial, details);
      writeQuery(initialQuery(options(), initial, listbox.labelOf), details);
    },
  };
}
