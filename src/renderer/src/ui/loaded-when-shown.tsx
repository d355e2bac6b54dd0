import {
  type ComponentType,
  createContext,
  createElement,
  type ReactNode,
  use,
  useState,
} from 'react';
import { useMountEffect } from './hooks/use-mount-effect';

/** Holds the place of a component that is still on its way. */
export const PlaceholderContext = createContext<ReactNode>(null);

/**
 * A component that is loaded when it is first shown, and appears as soon as it is there. React's own
 * `lazy` would leave the placeholder on screen for 300 ms.
 */
export function loadedWhenShown<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined;
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each, by modules
  return function LoadedWhenShown(props) {
    const [arrival, setArrival] = useState<{ component?: typeof loaded; failure?: unknown }>({
      component: loaded,
    });
    const placeholder = use(PlaceholderContext);
    useMountEffect(() => {
      if (arrival.component) return;
      load().then(
        (component) => {
          loaded = component;
          setArrival({ component });
        },
        (failure) => setArrival({ failure }),
      );
    });
    if (arrival.failure) throw arrival.failure;
    return arrival.component ? createElement(arrival.component, props) : placeholder;
  };
}
