import { useMountEffect } from '../../ui/hooks/use-mount-effect';

/** Has the first Escape end the arranging of the stacks; the window that hears it stays open. */
export function EndArrangingOnEscape() {
  useMountEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      window.bvOverlay.arrangeTimers(false);
    }
    window.addEventListener('keydown', onKeyDown, { capture: true });
    return () => window.removeEventListener('keydown', onKeyDown, { capture: true });
  });
  return null;
}
