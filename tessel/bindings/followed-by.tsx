import type { ReactNode } from 'react';
import type { Values } from 'tessel/core/foundation/kernel/types';
import type { PartProps } from './create-parts';

/** A part's children with a further element behind them. */
export function followedBy(children: PartProps<'div'>['children'], after: ReactNode) {
  const joined = (before: ReactNode) => (
    <>
      {before}
      {after}
    </>
  );
  return typeof children === 'function'
    ? (state: Values) => joined(children(state))
    : joined(children);
}
