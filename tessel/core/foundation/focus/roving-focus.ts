import { afterBind } from '../kernel/after-bind';
import { on } from '../kernel/events';
import { createOrder } from '../kernel/order';
import { onProps } from '../kernel/parts';
import type { Cleanup, Part, PrimitiveContext, Values } from '../kernel/types';
import { isRTL } from '../platform/env';
import { activeElement } from '../platform/platform';
import { moveIndex, type Orientation, rovingStop, stepFor } from './collection';

/** The share of an item that the group's questions are about. */
type RovingPart = Pick<Part, 'key' | 'props'>;

interface RovingView extends RovingPart {
  el: HTMLElement;
}

interface RovingMove {
  from: RovingView;
  items: RovingView[];
  rtl: boolean;
}

export interface RovingOptions<State extends object> {
  /** The state key that holds the key of the item which Tab reaches, or null. */
  key: keyof State & string;
  orientation?(): Orientation | 'both';
  loop?(): boolean;
  /** Whether Tab returns to the item that had focus last. */
  remember?: boolean;
  disabled?(part: RovingPart): boolean;
  focusable?(part: RovingPart): boolean;
  /** The item that Tab reaches when none is remembered. */
  preferred?(part: RovingPart): boolean;
  /** The items that Tab may reach before any has an element. */
  claims?(state: State, part: RovingPart): boolean;
  onItemsChange?(): void;
  /** Answers the key of the item to go to, in place of arrows, Home and End. */
  move?(event: KeyboardEvent, move: RovingMove): string | null | undefined;
}

interface RovingResult {
  key: string;
  from: string;
  shift: boolean;
}

export interface RovingFocus<State extends object> {
  bind(el: HTMLElement, part: Part): Cleanup;
  tabIndex(state: State, part: RovingPart): '0' | '-1';
  keydown(event: KeyboardEvent, el: HTMLElement): RovingResult | undefined;
  items(): RovingView[];
  focus(key?: string): void;
  remember(key: string): void;
  check(): void;
  stopFor(preferred: (part: RovingPart) => boolean): string | null | undefined;
}

interface Item {
  key: string;
  el: HTMLElement;
  part: Part;
}

/** Focus on its way to an item that can't take it yet. */
interface PendingMove {
  key: string;
  from: Element | null | undefined;
  /** Whether it waits for an item that left while it had focus. */
  left: boolean;
  remembered: string | null;
}

/** Gives the first that asks while eligible what it claims, for good. */
export function createClaim() {
  let claimed: string | undefined;
  return (key: string, eligible: boolean) => {
    if (eligible) claimed ??= key;
    return claimed === key;
  };
}

function focusElement(el: HTMLElement) {
  el.focus();
  return activeElement(el.ownerDocument) === el;
}

/** Makes a set of items one stop of the Tab key, within which other keys move. */
export function createRovingFocus<State extends object>(
  context: Pick<PrimitiveContext<State>, 'store' | 'onDestroy'>,
  options: RovingOptions<State>,
): RovingFocus<State> {
  const { store } = context;
  const order = createOrder<Item>();
  const claim = createClaim();
  const remembers = options.remember ?? true;
  let remembered: string | null = null;
  let pending: PendingMove | undefined;
  let holder: HTMLElement | undefined;
  let stop = read();
  let writing = false;
  let itemsChanged = false;

  const isDisabled = (part: RovingPart) => options.disabled?.(part) ?? false;
  const isFocusable = (part: RovingPart) => options.focusable?.(part) ?? true;
  const isPreferred = (part: RovingPart) => options.preferred?.(part) ?? false;
  const focusables = () => order.list().filter(({ part }) => isFocusable(part));
  const viewOf = ({ key, el, part }: Item): RovingView => ({ key, props: part.props, el });

  function read() {
    return ((store.get() as Values)[options.key] ?? null) as string | null;
  }

  function write(next: string | null) {
    writing = true;
    try {
      store.set({ [options.key]: next } as Partial<State>);
    } finally {
      writing = false;
    }
  }

  /** Where the rules put the stop; nothing while that can't be told. */
  function decide(preferred: (part: RovingPart) => boolean) {
    const items = order.list();
    if (items.length === 0) return undefined;
    const awaited = pending?.key;
    if (awaited !== undefined && !focusables().some(({ key }) => key === awaited)) return undefined;
    return rovingStop(
      items.map(({ key, part }) => ({
        key,
        disabled: isDisabled(part),
        focusable: isFocusable(part),
        preferred: preferred(part),
      })),
      remembered,
    );
  }

  function check() {
    const next = decide(isPreferred);
    if (next !== undefined) write(next);
  }

  function tryPending() {
    const item = pending && focusables().find(({ key }) => key === pending?.key);
    if (!pending || !item) return;
    const active = activeElement(item.el.ownerDocument);
    const isElsewhere = active && active !== pending.from && active !== item.el.ownerDocument.body;
    if (isElsewhere || focusElement(item.el)) pending = undefined;
  }

  /** Several reasons to look again while parts are being bound make for one look. */
  function run() {
    check();
    tryPending();
    if (!itemsChanged) return;
    itemsChanged = false;
    options.onItemsChange?.();
  }

  const ask = () => afterBind(run);

  function startMove(key: string, from: Element | null | undefined, left = false) {
    const move: PendingMove = { key, from, left, remembered };
    pending = move;
    if (remembers) remembered = key;
    write(key);
    setTimeout(() => {
      if (pending !== move) return;
      tryPending();
      if (pending !== move) return;
      pending = undefined;
      if (remembered === move.key) remembered = move.remembered;
      ask();
    });
  }

  function remember(key: string) {
    if (!remembers) return;
    remembered = key;
    write(key);
  }

  /** An item's element can stay, with its focus, while its key changes. */
  function rejoin(el: HTMLElement, key: string) {
    if (!pending?.left || pending.from !== el) return;
    if (remembered === pending.key) remembered = key;
    pending.key = key;
    write(key);
    if (activeElement(el.ownerDocument) === el) holder = el;
  }

  function changeItems() {
    itemsChanged = true;
    ask();
  }

  function bind(el: HTMLElement, part: Part) {
    const { key } = part;
    const leave = order.add({ key, el, part });
    rejoin(el, key);
    let seen = [isDisabled(part), isPreferred(part)];
    const stops = [
      on(el, 'focus', () => {
        holder = el;
        remember(key);
      }),
      on(el, 'blur', () => {
        if (holder === el) holder = undefined;
      }),
      onProps(part, () => {
        const now = [isDisabled(part), isPreferred(part)];
        if (now.some((value, at) => value !== seen[at])) ask();
        seen = now;
      }),
    ];
    changeItems();
    return () => {
      for (const end of stops) end();
      const active = activeElement(el.ownerDocument);
      const hadFocus = active === el || (holder === el && active === el.ownerDocument.body);
      if (holder === el) holder = undefined;
      leave();
      if (hadFocus && !pending && read() === key) startMove(key, el, true);
      changeItems();
    };
  }

  function keydown(event: KeyboardEvent, el: HTMLElement): RovingResult | undefined {
    if (event.defaultPrevented || event.altKey) return undefined;
    const items = focusables();
    const at = items.findIndex((item) => item.el === el);
    const from = items[at];
    if (!from) return undefined;
    const rtl = isRTL(el);
    let key: string | null | undefined;
    if (options.move) {
      key = options.move(event, { from: viewOf(from), items: items.map(viewOf), rtl });
    } else if (!event.ctrlKey && !event.metaKey) {
      const step = stepFor(event.key, options.orientation?.() ?? 'vertical', rtl);
      if (step) key = items[moveIndex(at, step, items.length, options.loop?.() ?? false)]?.key;
    }
    if (key === null || key === undefined) return undefined;
    event.preventDefault();
    const target = items.find((item) => item.key === key);
    if (!target || (target !== from && !focusElement(target.el))) startMove(key, el);
    return { key, from: from.key, shift: event.shiftKey };
  }

  function focus(key?: string) {
    if (key === undefined) {
      (order.get(read()) ?? order.list()[0])?.el.focus();
      return;
    }
    const target = focusables().find((item) => item.key === key);
    if (!target || !focusElement(target.el)) startMove(key, activeElement());
  }

  context.onDestroy(
    store.subscribe(() => {
      const next = read();
      if (next === stop) {
        if (order.size() > 0) ask();
        return;
      }
      stop = next;
      if (next === null && !writing) remembered = null;
    }),
  );

  return {
    bind,
    tabIndex(state, part) {
      const current = (state as Values)[options.key] ?? null;
      if (current !== null) return current === part.key ? '0' : '-1';
      const eligible = options.claims?.(state, part) ?? (!isDisabled(part) && isFocusable(part));
      return claim(part.key, eligible) ? '0' : '-1';
    },
    keydown,
    items: () => focusables().map(viewOf),
    focus,
    remember,
    check,
    stopFor: (preferred) =>
      order.list().some(({ part }) => preferred(part)) ? decide(preferred) : undefined,
  };
}
