import { useEffectEvent } from 'react';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { releasePointerHold } from './pointer-capture';

const rests = new Set<() => void>();
let following = false;

function restAll() {
  for (const rest of rests) rest();
  releasePointerHold();
}

function followPointerLoss() {
  if (following) return;
  following = true;
  window.addEventListener('blur', restAll);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) restAll();
  });
  window.bvOverlay.onShown(restAll);
  window.bvOverlay.onInputReset(restAll);
}

/** Ends what the pointer drags when the window loses the mouse: no release would ever be heard. */
export function usePointerRest(rest: () => void) {
  const latest = useEffectEvent(rest);
  useMountEffect(() => {
    const run = () => latest();
    rests.add(run);
    followPointerLoss();
    return () => void rests.delete(run);
  });
}
