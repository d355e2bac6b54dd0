import { createContext, type ReactNode } from 'react';
import type { AnyApi, AnyState, Primitive } from 'tessel/core/foundation/kernel/types';
import { useControllerEntry } from './controller-target';
import type { Container } from './popup';
import { HandleScope, usePrimitive } from './primitive';

interface RootOptions {
  container?: Container;
  controller?: object | undefined;
}

/** The root of a popup component, and the context of the container that it names. */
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

  return { Root, RootContainer };
}
