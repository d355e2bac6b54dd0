/*
 * Holds the chosen files of a file input and carries out changes to them, whether they come from
 * the native picker, a drop, a paste, a key, a form reset or code. `addFiles` validates and
 * merges, `setValue` replaces, and both end in `commit`, which makes the change, reports
 * rejections, brings the native input into line and announces the result. The store is what
 * counts; the native input is a mirror for forms, kept up by `bindInput` while it is bound.
 */
import { radioStep } from '../../foundation/focus/collection';
import {
  acceptTokens,
  countLimit,
  type FileCheck,
  type FileRejection,
  type FileRules,
  fileKey,
  validateFiles,
} from '../../foundation/forms/files';
import { associate, dispatchChange, isDisabled } from '../../foundation/forms/form';
import { keepsValueOnReset, tell } from '../../foundation/forms/value';
import {
  createAnswerWait,
  createChange,
  createDetails,
  inputSource,
} from '../../foundation/kernel/change';
import { on } from '../../foundation/kernel/events';
import { elements } from '../../foundation/kernel/parts';
import { sameValue } from '../../foundation/kernel/store';
import type {
  ChangeDetails,
  Cleanup,
  CommitDetails,
  PrimitiveContext,
} from '../../foundation/kernel/types';
import { announce } from '../../foundation/platform/announce';
import { isRTL } from '../../foundation/platform/env';
import { activeElement } from '../../foundation/platform/platform';

interface FileChange {
  reason: string;
  added: File[];
  removed: File[];
  rejected: FileRejection[];
}

export interface FileInputOptions {
  /** Extensions and types, as in a native file input. */
  accept?: string | string[];
  maxFiles?: number;
  maxSize?: number;
  minSize?: number;
  /** Answers a code for a file that must not be taken. */
  validate?: FileCheck;
  value?: File[];
  defaultValue?: File[];
  onValueChange?(files: File[], details: ChangeDetails & FileChange): void;
  onReject?(rejections: FileRejection[], details: CommitDetails): void;
  multiple?: boolean;
  /** Lets the user choose a folder. */
  directory?: boolean;
  capture?: boolean | string;
  name?: string;
  form?: string;
  required?: boolean;
  disabled?: boolean;
  /** What screen readers say about a change. */
  announcement?(change: FileChange): string | null | undefined;
  controller?: object;
}

export type DragStatus = 'accept' | 'reject';

export interface FileInputState {
  value: File[];
  /** What a form reset returns to. */
  initial: File[];
  disabled: boolean;
  required: boolean;
  name: string | undefined;
  form: string | undefined;
  accept: string | undefined;
  multiple: boolean;
  directory: boolean;
  capture: true | string | undefined;
  /**
   * Set from the form through `bindInput`, apart from `disabled`, which comes from the options.
   */
  formDisabled: boolean;
  /** By drop zone, while files are over it. */
  drags: Record<string, DragStatus>;
  /**
   * Key of the item that had focus last; null until one gets it, and it may name a file that is
   * gone.
   */
  activeItem: string | null;
}

interface Cause {
  reason?: string;
  event?: Event;
}

export interface FileInputApi {
  getValue(): File[];
  setValue(files: readonly File[], cause?: Cause): boolean;
  addFiles(files: Iterable<File>, cause?: Cause): boolean;
  removeFile(file: File, cause?: Cause): boolean;
  clear(cause?: Cause): boolean;
  open(): boolean;
  focus(): void;
  isDragging(): boolean;
  internal: {
    keyOf(file: File): string;
    rules(): FileRules;
    setDrag(zone: string, status: DragStatus | undefined): void;
    setActiveItem(key: string): void;
    removeItem(file: File, event: Event): void;
    itemKeydown(event: KeyboardEvent, el: HTMLElement, file: File): void;
    bindInput(el: HTMLInputElement): Cleanup;
  };
}

/**
 * Serves both the first state and later syncs, so the two can't differ. `directory` alone also
 * turns on `multiple`, and an empty accept list becomes undefined.
 */
export function fileInputFromOptions(options: FileInputOptions) {
  return {
    disabled: !!options.disabled,
    required: !!options.required,
    name: options.name,
    form: options.form,
    accept: acceptTokens(options.accept).join(',') || undefined,
    multiple: !!options.multiple || !!options.directory,
    directory: !!options.directory,
    capture: options.capture || undefined,
  };
}

function counted(count: number) {
  return `${count} ${count === 1 ? 'file' : 'files'}`;
}

/**
 * Two files taken and one refused give "2 files accepted. 1 file rejected." Removal is told only
 * when nothing was added, so swapping one file for another says "1 file accepted." An empty
 * summary gives an empty string, which `speak` drops.
 */
function describe({ added, removed, rejected }: FileChange) {
  const sentences: string[] = [];
  if (added.length > 0) sentences.push(`${counted(added.length)} accepted.`);
  if (rejected.length > 0) sentences.push(`${counted(rejected.length)} rejected.`);
  if (removed.length > 0 && added.length === 0) {
    const [only] = removed;
    sentences.push(`${removed.length === 1 ? only?.name : counted(removed.length)} removed.`);
  }
  return sentences.join(' ');
}

/** Puts files into a native input, which has no other way to take them. */
function writeFiles(el: HTMLInputElement, files: readonly File[]) {
  // Stopping when the files already match keeps repeated calls of `writeInput` from assigning them
  // and telling 'write' again.
  if (typeof DataTransfer === 'undefined' || sameValue([...(el.files ?? [])], files)) return;
  const transfer = new DataTransfer();
  for (const file of files) transfer.items.add(file);
  el.files = transfer.files;
  tell(el, 'write');
}

export function fileInputApiBody(
  context: PrimitiveContext<FileInputState, FileInputOptions>,
): FileInputApi {
  const { store, options } = context;
  const sourceOf = inputSource();
  const change = createChange(context);
  const whenAnswered = createAnswerWait(context);
  const input = () => context.element('input') as HTMLInputElement | undefined;
  const trigger = () => context.element('trigger');
  // Up while `echo` sends its change event, so that `bindInput` doesn't take it for a choice in
  // the picker.
  let isEchoing = false;
  /** Reading a dropped folder may take longer than the component is there. */
  let isGone = false;
  context.onDestroy(() => {
    isGone = true;
  });

  // The native input needs the files when it has a name, to submit them, or is required, to pass
  // the browser's check.
  function writeInput() {
    const el = input();
    if (!el) return;
    const { value, name, required } = store.get();
    if (name || required) writeFiles(el, value);
    // Emptied, it also reports the same file when that is chosen again.
    else if (el.value) el.value = '';
  }

  /** Tells form code of files that didn't come through the native input. */
  function echo() {
    // Microtasks run in the order they are queued, so the flag is up for what is queued between
    // these two and down again for a later choice by the user.
    queueMicrotask(() => {
      isEchoing = true;
    });
    dispatchChange(input());
    queueMicrotask(() => {
      isEchoing = false;
    });
  }

  // A custom `announcement` replaces the default text entirely: null or an empty string means
  // silence, not a return to `describe`.
  function speak(summary: FileChange) {
    const { announcement } = options();
    const text = announcement ? announcement(summary) : describe(summary);
    if (text) announce(text);
  }

  // Answers true only when `next` differs from the held files and `change` lets it through.
  // Rejections are reported even when the value stays as it was.
  function commit(next: File[], summary: FileChange, event: Event | undefined): boolean {
    const { reason, rejected } = summary;
    const differs = !sameValue(next, store.get().value);
    const changed = differs && change('value', next, { ...summary, event });
    if (rejected.length > 0) {
      const details = createDetails({ reason, event }, sourceOf(reason, event), false);
      options().onReject?.(rejected, details);
    }
    // Runs even when nothing changed: after a refused choice the native input still holds the
    // user's pick and must go back in line with the store.
    writeInput();
    if (differs && !changed) return false;
    if (reason === 'reset') return changed;
    // The picker has already fired its own change event, so only other sources need one.
    if (changed && reason !== 'picker') echo();
    // If the store holds something other than `next` by then, only the rejections are told, with
    // `added` and `removed` emptied.
    whenAnswered('value', next, () => {
      if (sameValue(next, store.get().value)) speak(summary);
      else if (rejected.length > 0) speak({ ...summary, added: [], removed: [] });
    });
    return changed;
  }

  // Made anew at each call, as `limit` depends on how many files are held at that moment. Drop
  // zones use it too, to judge a drag before the drop.
  function rules(): FileRules {
    const { maxFiles, maxSize, minSize, validate, accept } = options();
    const { multiple, value } = store.get();
    const limit = countLimit({ multiple, maxFiles }, value.length);
    return { accept: acceptTokens(accept), limit, maxSize, minSize, validate };
  }

  // If all files pass the rules: with `multiple`, holding [a] and getting [a, b] adds only b and
  // gives [a, b]; without it, getting [b] gives [b] and lists a as removed. When none passes, the
  // held files stay in both modes. Files are compared as objects, not by name.
  function addFiles(files: Iterable<File>, { reason = 'imperative', event }: Cause = {}) {
    const state = store.get();
    if (isGone || isDisabled(state)) return false;
    const { value, multiple } = state;
    const { accepted, rejected } = validateFiles(files, rules());
    // Empty in single mode, so that the held file given again still lands in `added`; otherwise
    // `next` would come out empty and drop it.
    const held = multiple ? value : [];
    const added = [...new Set(accepted)].filter((file) => !held.includes(file));
    const keeps = multiple || accepted.length === 0;
    const next = keeps ? [...value, ...added] : added;
    const removed = value.filter((file) => !next.includes(file));
    return commit(next, { reason, added, removed, rejected }, event);
  }

  // Checks neither the rules nor the disabled state; `removeFile` does the latter before it calls
  // this.
  function setValue(files: readonly File[], { reason = 'imperative', event }: Cause = {}) {
    const { value } = store.get();
    const added = files.filter((file) => !value.includes(file));
    const removed = value.filter((file) => !files.includes(file));
    return commit([...files], { reason, added, removed, rejected: [] }, event);
  }

  function removeFile(file: File, cause?: Cause) {
    const state = store.get();
    if (isDisabled(state) || !state.value.includes(file)) return false;
    return setValue(
      state.value.filter((each) => each !== file),
      cause,
    );
  }

  const items = () => elements(context as unknown as PrimitiveContext, 'item');

  // The neighbour and the focus are read before the removal, as the item's element may be gone
  // after it. Of three items, removing the second focuses the third, and removing the third
  // focuses the second. With no neighbour left, focus goes to the trigger.
  function removeItem(file: File, event: Event) {
    const all = items();
    const at = all.findIndex(({ props }) => props.file === file);
    const el = all[at]?.el;
    const neighbour = all[at + 1] ?? all[at - 1];
    const hadFocus = el?.contains(activeElement(el.ownerDocument));
    if (!removeFile(file, { reason: 'remove-press', event }) || !hadFocus) return;
    const moveFocus = () => {
      // The owner may have kept the file; focus then stays where it is.
      if (store.get().value.includes(file)) return;
      (neighbour?.el.isConnected ? neighbour.el : trigger())?.focus();
    };
    // An owner may need a moment to pass on the shorter list.
    if (options().value === undefined) moveFocus();
    else queueMicrotask(moveFocus);
  }

  function itemKeydown(event: KeyboardEvent, el: HTMLElement, file: File) {
    const { key, altKey, ctrlKey, metaKey } = event;
    // Keys pressed in something inside the item, such as its remove button, are left alone.
    if (event.target !== el || altKey || ctrlKey || metaKey) return;
    if (key === 'Backspace' || key === 'Delete') {
      event.preventDefault();
      removeItem(file, event);
      return;
    }
    const all = items();
    const step = radioStep(key, isRTL(el));
    const ends: Record<string, number> = { Home: 0, End: all.length - 1 };
    // From the last of three items a step of 1 gives index 3, where there is no item, so focus
    // stops at the ends instead of wrapping. Other keys give -1 and keep their default action.
    const target = all[step ? all.findIndex((item) => item.el === el) + step : (ends[key] ?? -1)];
    if (!target) return;
    event.preventDefault();
    target.el.focus();
  }

  // The 'reset' reason makes `commit` leave out both the change event and the announcement.
  function reset() {
    const { value, defaultValue } = options();
    if (!keepsValueOnReset(value, defaultValue)) {
      setValue(store.get().initial, { reason: 'reset' });
    }
  }

  // Fills the input first, as files may be held before it is bound. `name` and `required` are
  // watched along with `value`, since they decide whether the input holds files at all.
  function bindInput(el: HTMLInputElement) {
    writeInput();
    const stops = [
      store.subscribe((_liveOnly, _delivered, changed) => {
        if (changed.some((key) => ['value', 'name', 'required'].includes(key))) writeInput();
      }),
      on(el, 'change', (event) => {
        // The files are copied out first, because `commit` may empty or refill the native input.
        if (!isEchoing) addFiles([...(el.files ?? [])], { reason: 'picker', event });
      }),
      associate(el, {
        reset,
        write: writeInput,
        focus: () => trigger()?.focus(),
        disabled: (formDisabled) => store.set({ formDisabled }),
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }

  return {
    getValue: () => store.get().value,
    setValue,
    addFiles,
    removeFile,
    clear: (cause) => setValue([], cause),
    // True means that the click was sent, not that the user chose anything; files come later
    // through the 'change' listener.
    open() {
      const el = input();
      if (!el || isDisabled(store.get())) return false;
      el.click();
      return true;
    },
    focus: () => trigger()?.focus(),
    isDragging: () => Object.keys(store.get().drags).length > 0,
    internal: {
      keyOf: fileKey,
      rules,
      setDrag(zone, status) {
        // An undefined status takes the zone's key out, since `isDragging` counts keys: clearing a
        // when a and b are set leaves b. An unchanged status sets nothing.
        const { [zone]: current, ...others } = store.get().drags;
        if (current === status) return;
        store.set({ drags: status ? { ...others, [zone]: status } : others });
      },
      setActiveItem: (key) => store.set({ activeItem: key }),
      removeItem,
      itemKeydown,
      bindInput,
    },
  };
}
