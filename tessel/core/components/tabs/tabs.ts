import { bindTabStop } from '../../foundation/focus/tabbable';
import { flag, idPart, truth } from '../../foundation/kernel/attributes';
import { live } from '../../foundation/kernel/live';
import { onProps, subscribe } from '../../foundation/kernel/parts';
import { definePrimitive } from '../../foundation/kernel/primitive';
import { selects } from '../../foundation/kernel/selects';
import type { Attributes, Cleanup, Part, PartContext } from '../../foundation/kernel/types';
import { type IconSlotProps, itemIconPart } from '../../foundation/lists/item-icon';
import { bindFindable } from '../../foundation/motion/findable';
import { animateIn, animateOut } from '../../foundation/motion/presence';
import { buttonElement, opensElsewhere } from '../../foundation/platform/button';
import type { LayoutBox } from '../../foundation/platform/layout';
import { activeElement } from '../../foundation/platform/platform';
import { bindIndicator } from '../../foundation/selection/indicator';
import {
  syncTabs,
  type TabsApi,
  type TabsOptions,
  type TabsState,
  tabId,
  tabsApiBody,
  tabsState,
} from './tabs-api';

interface TabSlotProps {
  /** What the tab shares with its panel. */
  value: string;
  disabled?: boolean;
}

export interface PanelSlotProps {
  value: string;
  keepMounted?: boolean;
  hiddenUntilFound?: boolean;
}

interface TabsSlots {
  root: object;
  list: object;
  tab: TabSlotProps;
  'tab-icon': IconSlotProps;
  indicator: object;
  panel: PanelSlotProps;
}

function panelId(id: string, key: string) {
  return `${id}-panel-${idPart(key)}`;
}

function commonAttrs({ orientation, direction }: TabsState): Attributes {
  return { 'data-orientation': orientation, 'data-activation-direction': direction };
}

function pressTab({ el, key, props, api }: PartContext<TabsState, TabsApi>, event: MouseEvent) {
  if (props.disabled) {
    event.preventDefault();
    return;
  }
  if (opensElsewhere(event, el)) return;
  if (activeElement(el.ownerDocument) !== el) el.focus({ preventScroll: true });
  api.select(key, api.internal.pressDetails(event));
}

const BOX_SIDES = ['left', 'right', 'top', 'bottom', 'width', 'height'] as const;

function writeBox(el: HTMLElement, box: LayoutBox | undefined) {
  for (const side of BOX_SIDES) {
    const name = `--active-tab-${side}`;
    if (box) el.style.setProperty(name, `${box[side]}px`);
    else el.style.removeProperty(name);
  }
}

function bindTabsIndicator(el: HTMLElement, { store, api }: Part<TabsState, TabsApi>): Cleanup {
  const { internal } = api;
  let seen = store.get().value;
  return bindIndicator({
    list: () => internal.listElement() ?? el.parentElement,
    active() {
      const { value } = store.get();
      return value === null ? undefined : internal.tabElement(value);
    },
    itemSelector: '[role="tab"]',
    subscribe(remeasure) {
      const stops = [
        internal.onTabsChange(remeasure),
        store.subscribe(() => {
          const { value, direction } = store.get();
          if (value === seen) return;
          seen = value;
          // Styles choose the transition of the new box by the direction.
          el.setAttribute('data-activation-direction', direction);
          remeasure();
        }),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
    write: (box) => writeBox(el, box),
  });
}

function isFindable(state: TabsState, { hiddenUntilFound }: PanelSlotProps) {
  return hiddenUntilFound ?? state.hiddenUntilFound;
}

function bindPanel(el: HTMLElement, part: Part<TabsState, TabsApi, PanelSlotProps>): Cleanup {
  const { key, store, api } = part;
  const { internal } = api;
  const isShown = () => internal.shows(store.get(), key);
  const isExiting = () => store.get().exiting.includes(key);
  const findable = bindFindable(el, {
    shown: () => isShown() || isExiting(),
    findable: () => isFindable(store.get(), part.props),
    reveal: (event) => void api.select(key, { reason: 'find-in-page', event }),
  });
  // A panel that only the page's search can see is focusable all the same.
  const tabStop = bindTabStop(el, isShown);
  let shown = isShown();
  let stopAnimation = shown && internal.isChanged() ? animateIn(el) : undefined;

  function update() {
    findable.check();
    if (isShown() === shown) return;
    shown = !shown;
    stopAnimation?.();
    stopAnimation = undefined;
    el.toggleAttribute('data-selected', shown);
    tabStop.check();
    if (shown) stopAnimation = animateIn(el);
    else if (isExiting()) stopAnimation = animateOut(el, () => internal.finishExit(key));
  }

  const stops = [
    internal.registerPanel(key),
    findable,
    tabStop.stop,
    subscribe(part, update),
    onProps(part, findable.check),
  ];
  return () => {
    for (const stop of stops) stop();
    stopAnimation?.();
    internal.finishExit(key);
  };
}

export const tabs = definePrimitive<TabsState, TabsApi, TabsOptions, TabsSlots>({
  name: 'tabs',
  options: {
    value: 'string',
    defaultValue: 'string',
    onValueChange: 'callback',
    orientation: 'string',
    activation: 'string',
    loop: 'boolean',
    hiddenUntilFound: 'boolean',
    controller: 'value',
  },
  state: tabsState,
  sync: syncTabs,
  live: ['panels'],
  slots: (slot) => ({
    root: slot({
      state: ({ value, orientation, direction }) => ({ value, orientation, direction }),
      attrs: commonAttrs,
    }),
    list: slot({
      role: 'tablist',
      state: ({ orientation }) => ({ orientation }),
      attrs: (state) => ({
        'aria-orientation': state.orientation === 'vertical' ? 'vertical' : undefined,
        ...commonAttrs(state),
      }),
      on: { keydown: (event, { api }) => api.internal.onKeyDown(event) },
    }),
    tab: slot<TabSlotProps>({
      role: 'tab',
      props: { value: 'string', disabled: 'boolean' },
      state: (state, { key, props, api }) => ({
        selected: api.internal.shows(state, key),
        disabled: !!props.disabled,
      }),
      attrs: (state, { id, key, props, api }) => {
        const selected = api.internal.shows(state, key);
        return {
          id: tabId(id, key),
          type: (state.elements[key] ?? 'button') === 'button' ? 'button' : undefined,
          tabindex: api.internal.roving.tabIndex(state, { key, props }),
          'aria-selected': String(selected),
          'aria-disabled': truth(props.disabled),
          'data-selected': flag(selected),
          'data-disabled': flag(props.disabled),
          ...commonAttrs(state),
        };
      },
      live: live<TabsState>(({ panels }, { id, key }) => ({
        'aria-controls': panels.includes(key) ? panelId(id, key) : undefined,
      })),
      selects: selects({
        value: ({ key }) => [key, null],
        stop: ({ key }) => [key, null],
        panels: ({ key }) => [key],
        elements: ({ key }) => [key],
        exiting: [],
      }),
      press: pressTab,
      bind(el, part) {
        const { internal } = part.api;
        internal.setElement(part.key, buttonElement(el));
        return internal.roving.bind(el, part);
      },
    }),
    'tab-icon': itemIconPart({ item: '[role="tab"]', list: '[role="tablist"]' }),
    indicator: slot({
      role: 'presentation',
      state: ({ orientation, direction }) => ({ orientation, direction }),
      attrs: commonAttrs,
      bind: bindTabsIndicator,
    }),
    panel: slot<PanelSlotProps>({
      role: 'tabpanel',
      props: { value: 'string', keepMounted: 'boolean', hiddenUntilFound: 'boolean' },
      state: (state, { key, api }) => ({ selected: api.internal.shows(state, key) }),
      present: (state, { key, props, api }) =>
        props.keepMounted ||
        isFindable(state, props) ||
        api.internal.shows(state, key) ||
        state.exiting.includes(key),
      attrs: (state, { id, key, props, api }) => {
        const selected = api.internal.shows(state, key);
        const hidden = isFindable(state, props) ? 'until-found' : '';
        return {
          id: panelId(id, key),
          'aria-labelledby': tabId(id, key),
          hidden: selected || state.exiting.includes(key) ? undefined : hidden,
          'data-selected': flag(selected),
          ...commonAttrs(state),
        };
      },
      selects: selects({
        value: ({ key }) => [key, null],
        exiting: ({ key }) => [key],
        stop: [],
        panels: [],
        elements: [],
      }),
      bind: bindPanel,
    }),
  }),
  api: tabsApiBody,
});
