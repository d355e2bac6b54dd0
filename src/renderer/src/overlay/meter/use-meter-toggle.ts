import { useCallback, useState } from 'react';
import { answeredWithin } from '@/shared/answer-deadline';

/** Shows a hidden meter and hides a shown one; what failed is known until the next press. */
export function useMeterToggle(shown: boolean) {
  const [pending, setPending] = useState(false);
  const [failed, setFailed] = useState<'show' | 'hide' | null>(null);
  const toggle = useCallback(async () => {
    const { showAion2Meter, hideAion2Meter } = window.bvOverlay;
    setPending(true);
    setFailed(null);
    try {
      const meter = await answeredWithin(shown ? hideAion2Meter() : showAion2Meter());
      if (!shown && !meter.enabled) setFailed('show');
    } catch {
      setFailed(shown ? 'hide' : 'show');
    }
    setPending(false);
  }, [shown]);
  return { pending, failed, toggle };
}
