import { useRef } from 'react';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { pointerAtCards } from './alert-feed';

/** How often a card whose time is up looks whether the pointer has left the others. */
const AT_CARDS_MS = 500;

interface AutoDismissProps {
  /** How long the card stays while nobody attends to it. */
  ms: number;
  paused: boolean;
  onExpire: () => void;
}

/** Counts a card's time down. Another length starts anew, a pause goes on with what was left. */
export function AutoDismiss(props: AutoDismissProps) {
  return <PausableCountdown key={props.ms} {...props} />;
}

function PausableCountdown({ ms, paused, onExpire }: AutoDismissProps) {
  const remaining = useRef(ms);
  return paused ? null : <Countdown remaining={remaining} onExpire={onExpire} />;
}

interface CountdownProps {
  remaining: { current: number };
  onExpire: () => void;
}

function Countdown({ remaining, onExpire }: CountdownProps) {
  useMountEffect(() => {
    const startedAt = performance.now();
    let timer = setTimeout(expire, remaining.current);
    function expire() {
      if (pointerAtCards()) timer = setTimeout(expire, AT_CARDS_MS);
      else onExpire();
    }
    return () => {
      clearTimeout(timer);
      remaining.current = Math.max(remaining.current - (performance.now() - startedAt), 0);
    };
  });
  return null;
}
