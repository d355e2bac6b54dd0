import { type ReactNode, useRef, useState } from 'react';
import { useMountEffect } from './hooks/use-mount-effect';

const AHEAD = '600px 0px';

type NearWatch = ReturnType<typeof createNearWatch>;

/** Tells the items of one scrolling list when they come near to what is in view. */
export function createNearWatch() {
  const waiting = new Map<Element, () => void>();
  let observer: IntersectionObserver | undefined;

  function look(changes: readonly IntersectionObserverEntry[]) {
    for (const { isIntersecting, target } of changes) if (isIntersecting) waiting.get(target)?.();
  }

  return (item: Element, onNear: () => void) => {
    observer ??= new IntersectionObserver(look, { root: item.parentElement, rootMargin: AHEAD });
    waiting.set(item, onNear);
    observer.observe(item);
    return () => {
      waiting.delete(item);
      observer?.unobserve(item);
    };
  };
}

interface LazyItemProps {
  watch: NearWatch;
  /** Drawn at once, for the items that a list begins with. */
  eager: boolean;
  /** Holds the place until then. */
  placeholderClassName: string;
  children: ReactNode;
}

/** An item of a long list. It is empty until it first comes near, and stays drawn from then on. */
export function LazyItem({ watch, eager, placeholderClassName, children }: LazyItemProps) {
  const item = useRef<HTMLLIElement>(null);
  const [near, setNear] = useState(eager);
  const drawn = near || eager;
  useMountEffect(() => {
    if (drawn || !item.current) return;
    const stop = watch(item.current, () => {
      stop();
      setNear(true);
    });
    return stop;
  });
  return (
    <li ref={item} className={drawn ? undefined : placeholderClassName}>
      {drawn && children}
    </li>
  );
}
