import { isComposing, on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';
import { isBrowser } from '../platform/env';
import {
  ariaKeyshortcuts,
  formatShortcut,
  hasCommandModifier,
  isApple,
  matchesShortcut,
} from '../platform/platform';
import {
  blockingOrder,
  escapesLayerAbove,
  isShortcutAllowed,
  isTypingIn,
  type LayerElement,
  shortcutOrder,
} from './order';

/** Key names joined by "+"; "mod" is Command or Control, whichever the platform uses. */
type ShortcutKeys = string | (() => string | null | undefined);

export interface ShortcutOptions {
  /** Runs only while this scope is on. */
  scope?: string;
  when?: () => boolean;
  /** Ties the shortcut to the popup that holds the element. */
  layer?: LayerElement;
  /** A held key runs it again and again. */
  repeat?: boolean;
  /** A key without Meta, Control or Alt runs it in a text field, too. */
  allowInInput?: boolean;
  description?: string;
}

export interface ShortcutEntry {
  keys: ShortcutKeys;
  handler(event: KeyboardEvent): void;
  options: ShortcutOptions;
  id: number;
}

/** A shortcut as a help screen shows it. */
export interface ShortcutListing {
  keys: string;
  hint: string;
  ariaKeyshortcuts: string;
  description: string | undefined;
  scope: string | undefined;
}

/** The keys of an entry; none when it has none now. */
export function keysOf({ keys }: Pick<ShortcutEntry, 'keys'>) {
  return (typeof keys === 'function' ? keys() : keys) || undefined;
}

export function createShortcuts() {
  let entries: ShortcutEntry[] = [];
  let nextId = 0;
  let stopListening: Cleanup | undefined;
  const scopes = new Set<string>();

  /** The rank of an entry that may run now. */
  function orderOf({ options }: ShortcutEntry, blocking: number | undefined) {
    if (options.scope !== undefined && !scopes.has(options.scope)) return null;
    if (options.when && !options.when()) return null;
    const order = shortcutOrder(options.layer);
    return isShortcutAllowed(order, blocking) ? order : null;
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.defaultPrevented || isComposing(event)) return;
    const apple = isApple();
    let situation: { typing: boolean; blocking: number | undefined } | undefined;
    let best: { entry: ShortcutEntry; order: number } | undefined;
    for (const entry of entries) {
      const keys = keysOf(entry);
      if (!keys || (event.repeat && !entry.options.repeat)) continue;
      if (!matchesShortcut(event, keys, apple)) continue;
      situation ??= { typing: isTypingIn(event.composedPath()[0]), blocking: blockingOrder() };
      if (situation.typing && !entry.options.allowInInput && !hasCommandModifier(keys)) continue;
      const order = orderOf(entry, situation.blocking);
      if (order !== null && order >= (best?.order ?? 0)) best = { entry, order };
    }
    if (!best || (event.key === 'Escape' && escapesLayerAbove(best.order))) return;
    event.preventDefault();
    best.entry.handler(event);
  }

  function follow() {
    if (entries.length === 0) {
      stopListening?.();
      stopListening = undefined;
    } else if (isBrowser) {
      stopListening ??= on(document, 'keydown', onKeyDown);
    }
  }

  return {
    register(
      keys: ShortcutKeys,
      handler: ShortcutEntry['handler'],
      options: ShortcutOptions = {},
    ): Cleanup {
      const entry: ShortcutEntry = { keys, handler, options, id: nextId };
      nextId += 1;
      entries = [...entries, entry];
      follow();
      return () => {
        entries = entries.filter((other) => other !== entry);
        follow();
      };
    },

    /** The shortcuts that would run now, oldest first. */
    list(): ShortcutListing[] {
      const blocking = blockingOrder();
      return entries.flatMap((entry) => {
        const keys = keysOf(entry);
        if (!keys || orderOf(entry, blocking) === null) return [];
        const { description, scope } = entry.options;
        const names = ariaKeyshortcuts(keys);
        return [{ keys, hint: formatShortcut(keys), ariaKeyshortcuts: names, description, scope }];
      });
    },

    setScope(name: string, active: boolean) {
      if (active) scopes.add(name);
      else scopes.delete(name);
    },
    isScopeActive: (name: string) => scopes.has(name),

    destroy() {
      entries = [];
      scopes.clear();
      follow();
    },
  };
}

export type Shortcuts = ReturnType<typeof createShortcuts>;

const SHORTCUTS = Symbol.for('tessel.shortcuts@1');

function pageShortcuts() {
  const page = globalThis as { [SHORTCUTS]?: Shortcuts };
  page[SHORTCUTS] ??= createShortcuts();
  return page[SHORTCUTS];
}

/** The page's shortcuts, one registry for every load of this code. */
export const shortcuts = pageShortcuts();

/** Registers a part's shortcut, and follows the part's props. */
export function bindPartShortcut(
  keys: () => string | null | undefined,
  handler: ShortcutEntry['handler'],
  options: ShortcutOptions,
  subscribe: (listener: () => void) => Cleanup,
): Cleanup {
  let current: string | undefined;
  let unregister: Cleanup | undefined;

  function update() {
    const next = keys() || undefined;
    if (next === current) return;
    current = next;
    unregister?.();
    unregister = next ? shortcuts.register(next, handler, options) : undefined;
  }

  update();
  const unsubscribe = subscribe(update);
  return () => {
    unsubscribe();
    unregister?.();
  };
}
