import { elements } from '../kernel/parts';
import type { PrimitiveContext, SlotDefinition, SlotMaker, Store, Values } from '../kernel/types';
import { formatShortcut, isApple } from '../platform/platform';

type Shortcut = string | null | undefined;

// biome-ignore lint/suspicious/noExplicitAny: the api's type is the component's
type InheritedShortcut = (state: Values, api: any, el?: HTMLElement) => Shortcut;

/** A shortcut as people on that platform read it. */
export function shortcutText(shortcut: Shortcut, apple: boolean) {
  return shortcut ? formatShortcut(shortcut, apple) : '';
}

/** Switches a store from the platform that pages are first rendered for to the real one. */
export function adoptPlatform(store: Store) {
  queueMicrotask(() => {
    const apple = isApple();
    if (store.get().apple !== apple) store.set({ apple });
  });
}

/** The shortcut of the trigger around an element; with `beside`, also of one next to it. */
export function shortcutOf(
  context: Pick<PrimitiveContext, 'parts'>,
  slot: string,
  el: Element | null | undefined,
  { beside = false }: { beside?: boolean } = {},
): Shortcut {
  if (!el) return undefined;
  const { parentElement } = el;
  const around = elements(context, slot).find(
    (trigger) => trigger.el.contains(el) || (beside && parentElement?.contains(trigger.el)),
  );
  return around?.props.shortcut;
}

/** An element that shows a shortcut; screen readers hear it from the trigger. */
export function shortcutSlot(
  // biome-ignore lint/suspicious/noExplicitAny: any component may show one
  slot: SlotMaker<any, any>,
  inherited: InheritedShortcut,
  // biome-ignore lint/suspicious/noExplicitAny: any component may show one
): SlotDefinition<any, any, any> {
  return slot({
    props: { shortcut: 'string' },
    state: (state, { props, api }) => ({
      text: shortcutText(props.shortcut ?? inherited(state, api), state.apple),
    }),
    attrs: () => ({ 'aria-hidden': 'true', translate: 'no' }),
    bind(el, part) {
      const { store } = part;
      adoptPlatform(store);
      if (el.hasChildNodes()) return undefined;
      const { shortcut } = part.props;
      const write = () => {
        const state = store.get();
        const text = shortcutText(shortcut ?? inherited(state, part.api, el), state.apple);
        if (el.textContent !== text) el.textContent = text;
      };
      write();
      const unsubscribe = store.subscribe(write);
      return () => {
        unsubscribe();
        el.textContent = '';
      };
    },
  });
}
