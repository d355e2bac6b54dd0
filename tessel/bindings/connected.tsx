import type { ReactNode } from 'react';
import { useControllerTarget } from './controller-target';
import { type AnyPrimitive, HandleScope, useNearest } from './primitive';

interface ConnectedProps {
  primitive: AnyPrimitive;
  controller: object | null | undefined;
  /** What the part renders while its component isn't there. */
  fallback: () => ReactNode;
  children: ReactNode;
}

/** Joins a part to the component with its controller, wherever in the page that is. */
export function Connected({ primitive, controller, fallback, children }: ConnectedProps) {
  const handle = useControllerTarget(controller, useNearest(primitive));
  if (!handle) return fallback();
  return controller ? <HandleScope handle={handle}>{children}</HandleScope> : children;
}
