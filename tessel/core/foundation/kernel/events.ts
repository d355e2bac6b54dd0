import type { Cleanup } from './types';

type ListenerFor<Kind extends string> = (
  event: Kind extends keyof HTMLElementEventMap
    ? HTMLElementEventMap[Kind]
    : Kind extends keyof WindowEventMap
      ? WindowEventMap[Kind]
      : Event,
) => void;

/** Listens to a native event and answers the stop. */
export function on<Kind extends string>(
  target: EventTarget,
  type: Kind,
  listener: ListenerFor<Kind>,
  options?: AddEventListenerOptions | boolean,
): Cleanup {
  target.addEventListener(type, listener as EventListener, options);
  return () => target.removeEventListener(type, listener as EventListener, options);
}

/** Whether the user, not a script, caused the event. */
export function trusted(event: Event) {
  return event.isTrusted;
}

/** Whether a key event, native or wrapped by a framework, belongs to text composition. */
export function isComposing(event: Event | { nativeEvent: Event }) {
  const native = ('nativeEvent' in event ? event.nativeEvent : event) as KeyboardEvent;
  // Some browsers report the key that ends a composition only by this code.
  return native.isComposing === true || native.keyCode === 229;
}

/** Key events without a key (autofill sends them) and those of text composition. */
export function ignoredKey(event: Event) {
  if (event.type !== 'keydown' && event.type !== 'keyup') return false;
  return typeof (event as KeyboardEvent).key !== 'string' || isComposing(event);
}
