import type { Cleanup, Store } from '../../foundation/kernel/types';
import type { Layer } from '../../foundation/platform/layers';

interface Member {
  store: Store;
  /** The open dialogs that were opened from this one. */
  children: Set<Member>;
  parent: Member | undefined;
  close(): void;
}

/** The dialogs of the layers that are shown. */
const members = new WeakMap<Layer, Member>();

function parentOf(layer: Layer) {
  for (let at = layer; at.parent && !at.loose; at = at.parent) {
    const member = members.get(at.parent);
    if (member) return member;
  }
  return undefined;
}

/** Counts anew how many dialogs lie above, from here down to the first one. */
function restack(member: Member | undefined) {
  if (!member) return;
  const above = [...member.children].map((child) => child.store.get().stack + 1);
  const stack = Math.max(0, ...above);
  if (stack === member.store.get().stack) return;
  member.store.set({ stack });
  restack(member.parent);
}

/** Knows from which dialog another one was opened. */
export function createNesting(store: Store, close: () => void) {
  const self: Member = { store, children: new Set(), parent: undefined, close };

  function leave() {
    const { parent } = self;
    self.parent = undefined;
    parent?.children.delete(self);
    restack(parent);
  }

  return {
    shown(layer: Layer): Cleanup {
      members.set(layer, self);
      self.parent = parentOf(layer);
      self.parent?.children.add(self);
      restack(self.parent);
      store.set({ nested: self.parent !== undefined });
      return () => {
        members.delete(layer);
        leave();
      };
    },
    closed() {
      for (const child of [...self.children]) child.close();
      leave();
    },
  };
}
