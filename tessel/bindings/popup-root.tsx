import { createContext, type ReactNode, useContext } from 'react';
import type { AnyApi, AnyState, Primitive } from 'tessel/core/foundation/kernel/types';
import { useControllerEntry } from './controller-target';
import { type Container, usePopupContainer } from './popup';
import { HandleScope, usePrimitive } from './primitive';

interface RootOptions {
  container?: Container;
  controller?: object | undefined;
}

/** The root of a popup component, and how its parts find the container that they render into. */
export function createPopupRoot<Options extends RootOptions>(
  // biome-ignore lint/suspicious/noExplicitAny: the slots don't matter here
  primitive: Primitive<AnyState, AnyApi, Options, any>,
) {
  const RootContainer = createContext<Container>(undefined);

  // biome-ignore lint/correctness/noComponentHookFactories: made once, when a module loads
  function Root({ children, ...options }: Options & { children?: ReactNode }) {
    const handle = usePrimitive(primitive, options as unknown as Options);
    useControllerEntry(options.controller, handle);
    return (
      <HandleScope handle={handle}>
        <RootContainer value={options.container}>{children}</RootContainer>
      </HandleScope>
    );
  }

  /** A part's own container, else that of its root, else that of the popup around. */
  // biome-ignore lint/correctness/noComponentHookFactories: made once, when a module loads
  function useContainer(own?: Container) {
    const ofRoot = useContext(RootContainer);
    return usePopupContainer(own ?? ofRoot);
  }

  return { Root, useContainer };
}
