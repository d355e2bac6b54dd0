import { afterBind } from './after-bind';
import type { Cleanup, Store, Values } from './types';

type Edit = (patch: Values) => void;

const batches = new WeakMap<Store, Edit[]>();

/** Edits a patch that is written once all parts that are being bound have their elements. */
export function later(store: Store, edit: Edit) {
  const open = batches.get(store);
  if (open) {
    open.push(edit);
    return;
  }
  const edits = [edit];
  batches.set(store, edits);
  afterBind(() => {
    batches.delete(store);
    const patch: Values = {};
    for (const each of edits) each(patch);
    store.set(patch);
  });
}

/** Keeps a state key true while a part is bound. */
export function flagWhileBound(store: Store, key: string, now = false): Cleanup {
  const write = (value: boolean) => {
    if (now) store.set({ [key]: value });
    else {
      later(store, (patch) => {
        patch[key] = value;
      });
    }
  };
  write(true);
  return () => write(false);
}

/** Makes a flag that is not known yet false, unless a part that is being bound sets it. */
export function settleFlag(store: Store, key: string) {
  later(store, (patch) => {
    if (!Object.hasOwn(patch, key) && store.get()[key] === null) patch[key] = false;
  });
}

/** Keeps a key in a listing state key while a part is bound. */
export function keyWhileBound(store: Store, field: string, key: string): Cleanup {
  let bound = true;
  let appended = false;

  function edit(change: (list: string[]) => string[]) {
    later(store, (patch) => {
      const list = (Object.hasOwn(patch, field) ? patch[field] : store.get()[field]) ?? [];
      const next = change(list);
      if (next !== list) patch[field] = next;
    });
  }

  edit((list) => {
    if (!bound) return list;
    appended = true;
    return [...list, key];
  });
  return () => {
    bound = false;
    edit((list) => {
      const at = appended ? list.indexOf(key) : -1;
      return at < 0 ? list : list.toSpliced(at, 1);
    });
  };
}
