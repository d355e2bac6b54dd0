import { useEffectEvent, useLayoutEffect, useRef, useSyncExternalStore } from 'react';
import { overlaySecond, subscribeSecond } from './hooks/use-overlay-second';
import { never } from './hooks/use-store';

/** What the caller reads off the time, looked at every second and drawn when it has changed. */
export function useSecondStep<Reading extends string | number | boolean | null>(
  read: (now: number) => Reading,
  running: boolean,
): Reading {
  return useSyncExternalStore(running ? subscribeSecond : never, () => read(overlaySecond()));
}

interface TickingTextProps {
  read: (now: number) => string;
  running: boolean;
  className?: string;
}

/** A text that follows the time on its own, without its view being drawn again. */
export function TickingText({ read, running, className }: TickingTextProps) {
  const element = useRef<HTMLSpanElement>(null);
  const write = useEffectEvent(() => {
    const text = read(overlaySecond());
    if (element.current && element.current.textContent !== text) element.current.textContent = text;
  });
  useLayoutEffect(() => write());
  useLayoutEffect(() => (running ? subscribeSecond(() => write()) : undefined), [running]);
  return <span ref={element} className={className} />;
}
