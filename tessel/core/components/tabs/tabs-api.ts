import { orientationOf, scrollToShow } from '../../foundation/focus/collection';
import { createRovingFocus, type RovingFocus } from '../../foundation/focus/roving-focus';
import { idPart } from '../../foundation/kernel/attributes';
import { keyWhileBound } from '../../foundation/kernel/bound-keys';
import { createChange, withSource } from '../../foundation/kernel/change';
import { deriveFromOptions } from '../../foundation/kernel/derive';
import type { ChangeDetails, Cleanup, PrimitiveContext } from '../../foundation/kernel/types';
import type { ButtonElementKind } from '../../foundation/platform/button';
import { isRTL } from '../../foundation/platform/env';
import { layoutBox } from '../../foundation/platform/layout';
import { type Direction, directionBetween } from '../../foundation/selection/indicator';

export interface TabsOptions {
  /** The selected tab; null selects none. */
  value?: string | null;
  defaultValue?: string;
  onValueChange?(value: string | null, details: ChangeDetails): void;
  orientation?: 'horizontal' | 'vertical';
  /** With "manual", arrow keys only move the focus; else they select as well. */
  activation?: 'automatic' | 'manual';
  loop?: boolean;
  /** Lets the page's search find text in panels that don't show. */
  hiddenUntilFound?: boolean;
  controller?: object;
}

export interface TabsState {
  value: string | null;
  orientation: 'horizontal' | 'vertical';
  hiddenUntilFound: boolean;
  /** Where the last selection moved on screen. */
  direction: Direction;
  /** Panels that are on their way out. */
  exiting: string[];
  /** The tab that the Tab key reaches. */
  stop: string | null;
  panels: string[];
  /** What each tab's element is, unless it is a button. */
  elements: Record<string, ButtonElementKind>;
}

interface TabsDetails {
  reason?: string;
  event?: Event;
}

export interface TabsApi {
  getValue(): string | null;
  select(value: string | null, details?: TabsDetails): boolean;
  setValue(value: string | null, details?: TabsDetails): boolean;
  focus(): void;
  internal: {
    shows(state: TabsState, key: string): boolean;
    isChanged(): boolean;
    listElement(): HTMLElement | undefined;
    tabElement(key: string): HTMLElement | undefined;
    onTabsChange(listener: () => void): Cleanup;
    roving: RovingFocus<TabsState>;
    registerPanel(key: string): Cleanup;
    setElement(key: string, element: ButtonElementKind): void;
    finishExit(key: string): void;
    pressDetails(event: Event): TabsDetails;
    onKeyDown(event: KeyboardEvent): void;
  };
}

export function tabId(id: string, key: string) {
  return `${id}-tab-${idPart(key)}`;
}

export function tabsState({ value, defaultValue, ...options }: TabsOptions): TabsState {
  return {
    ...mirrored(options),
    value: value === undefined ? (defaultValue ?? null) : value,
    direction: 'none',
    exiting: [],
    stop: null,
    panels: [],
    elements: {},
  };
}

function mirrored({ orientation, hiddenUntilFound }: TabsOptions) {
  return {
    orientation: orientationOf(orientation, 'horizontal'),
    hiddenUntilFound: !!hiddenUntilFound,
  };
}

export function syncTabs({ value, ...options }: TabsOptions): Partial<TabsState> {
  return { ...mirrored(options), ...(value !== undefined && { value }) };
}

/** Scrolls an item of a list into view, without moving anything but the list. */
function reveal(list: HTMLElement, item: HTMLElement) {
  const { clientWidth, clientHeight } = list;
  if (list.scrollWidth <= clientWidth && list.scrollHeight <= clientHeight) return;
  const { left, top, width, height } = layoutBox(item, list);
  // Right-to-left lists count from their right edge, with offsets below zero.
  list.scrollLeft = isRTL(list)
    ? -scrollToShow(-list.scrollLeft, clientWidth, clientWidth - left - width, width)
    : scrollToShow(list.scrollLeft, clientWidth, left, width);
  list.scrollTop = scrollToShow(list.scrollTop, clientHeight, top, height);
}

export function tabsApiBody(context: PrimitiveContext<TabsState, TabsOptions>): TabsApi {
  const { id, store, options } = context;
  const change = createChange(context);
  const listeners = new Set<() => void>();
  const isControlled = () => options().value !== undefined;
  const tabElement = (key: string) => context.element('tab', key);
  let settled = false;
  let changed = false;
  let seen = store.get().value;
  /** A default value whose tab may still come, and the tab that stands in for it. */
  let awaited = options().defaultValue;
  let interim: string | undefined;
  /** Set while an arrow key presses a tab that is a link. */
  let navigation: TabsDetails | undefined;

  const roving = createRovingFocus<TabsState>(context, {
    key: 'stop',
    orientation: () => store.get().orientation,
    loop: () => options().loop ?? true,
    // Tab always enters at the selected tab.
    remember: false,
    disabled: ({ props }) => !!props.disabled,
    preferred: ({ key }) => key === store.get().value,
    claims: ({ value }, { key, props }) => (value === null ? !props.disabled : key === value),
    onItemsChange: settle,
  });

  /** What a new value brings along, worked out before the tabs show it. */
  function moved(state: TabsState, from: string | null, to: string | null) {
    const box = (key: string | null) =>
      key === null ? undefined : tabElement(key)?.getBoundingClientRect();
    const exiting = state.exiting.filter((key) => key !== to);
    const leaves = from !== null && state.panels.includes(from) && !exiting.includes(from);
    return {
      direction: directionBetween(box(from), box(to), state.orientation),
      exiting: leaves ? [...exiting, from] : exiting,
    };
  }

  deriveFromOptions(context, ['direction', 'exiting', 'stop'], ({ value }, held) => {
    const state = held as TabsState;
    if (value === undefined || value === state.value) return undefined;
    const stop = roving.stopFor(({ key }) => key === value);
    return { ...moved(state, state.value, value), ...(stop !== undefined && { stop }) };
  });

  context.onDestroy(
    store.subscribe(() => {
      const state = store.get();
      const { value } = state;
      if (value === seen) return;
      const before = seen;
      seen = value;
      changed = true;
      if (value !== interim) awaited = undefined;
      store.set(moved(state, before, value));
      roving.check();
      const list = context.element('list');
      const tab = value === null ? undefined : tabElement(value);
      if (list && tab) reveal(list, tab);
    }),
  );

  /** Makes sure that one of the tabs which are there is selected. */
  function settleValue() {
    const items = roving.items();
    if (items.length === 0) return;
    const isFirst = !settled;
    settled = true;
    if (isControlled()) {
      awaited = undefined;
      return;
    }
    const has = (key: string | null | undefined) => items.some((item) => item.key === key);
    if (has(awaited)) {
      const value = awaited;
      awaited = undefined;
      interim = undefined;
      store.set({ value });
    }
    const { value } = store.get();
    if (has(value)) return;
    // The awaited tab may be in the page already without its component.
    if (awaited !== undefined && awaited === value && document.getElementById(tabId(id, awaited))) {
      return;
    }
    const first = items.find(({ props }) => !props.disabled);
    if (!first) return;
    if (isFirst) {
      if (awaited !== undefined) interim = first.key;
      store.set({ value: first.key });
    } else {
      change('value', first.key, { reason: 'item-removed' });
    }
  }

  function settle() {
    settleValue();
    for (const listener of [...listeners]) listener();
  }

  function select(value: string | null, { reason = 'imperative', event }: TabsDetails = {}) {
    if (value !== null && context.props('tab', value)?.disabled) return false;
    return change('value', value, { reason, event });
  }

  const kindOf = (key: string) => store.get().elements[key] ?? 'button';

  function activate(event: KeyboardEvent, key: string, el: HTMLElement) {
    const kind = kindOf(key);
    // What the browser presses by itself arrives as a click.
    if (kind === 'button' || (kind === 'link' && event.key === 'Enter')) return;
    event.preventDefault();
    if (kind === 'link') withSource('keyboard', () => el.click());
    else select(key, { reason: 'item-press', event });
  }

  function onKeyDown(event: KeyboardEvent) {
    const { altKey, ctrlKey, metaKey, shiftKey } = event;
    if (event.defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
    const items = roving.items();
    const item = items.find(({ el }) => el === event.target);
    if (!item) return;
    if (event.key === 'Enter' || event.key === ' ') {
      activate(event, item.key, item.el);
      return;
    }
    const move = roving.keydown(event, item.el);
    if (!move || move.key === move.from || options().activation === 'manual') return;
    const target = items.find(({ key }) => key === move.key);
    if (!target || target.props.disabled) return;
    const details = { reason: 'list-navigation', event };
    if (kindOf(target.key) !== 'link') {
      select(target.key, details);
      return;
    }
    navigation = details;
    try {
      target.el.click();
    } finally {
      navigation = undefined;
    }
  }

  return {
    getValue: () => store.get().value,
    select,
    setValue: select,
    focus: () => roving.focus(),
    internal: {
      shows(state, key) {
        if (state.value !== null || settled || isControlled()) return state.value === key;
        // The first paint already shows what will be selected once the tabs are there.
        const props = context.props('tab', key);
        return !!props && roving.tabIndex(state, { key, props }) === '0';
      },
      isChanged: () => changed,
      listElement: () => context.element('list'),
      tabElement,
      onTabsChange(listener) {
        listeners.add(listener);
        return () => {
          listeners.delete(listener);
        };
      },
      roving,
      registerPanel: (key) => keyWhileBound(store, 'panels', key),
      setElement(key, element) {
        if (kindOf(key) !== element) {
          store.set({ elements: { ...store.get().elements, [key]: element } });
        }
      },
      finishExit(key) {
        store.set({ exiting: store.get().exiting.filter((each) => each !== key) });
      },
      pressDetails: (event) => navigation ?? { reason: 'item-press', event },
      onKeyDown,
    },
  };
}
