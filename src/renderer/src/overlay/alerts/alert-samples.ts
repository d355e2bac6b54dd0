import { useEffect, useState } from 'react';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import { TIMER_ALERT_CATEGORY } from './alert-feed';

const SIZE_SAMPLE_MS = 4000;

const SAMPLE = {
  category: TIMER_ALERT_CATEGORY,
  context: null,
  createdAt: 0,
  destination: { kind: 'timers' },
  scopeCharacterId: null,
  leaving: false,
  preview: false,
};

/** The card that the player drags to where alerts should appear. */
export const ARRANGE_SAMPLE: OverlayAlert = {
  ...SAMPLE,
  id: 'alert-arrange-sample',
  kind: 'alert_arrange_sample',
  title: 'Move your alerts',
  body: 'Drag this card where alerts should appear. New ones stack from the nearest corner.',
};

export function sizeSample(scale: number): OverlayAlert {
  return {
    ...SAMPLE,
    id: 'alert-size-sample',
    kind: 'alert_size_sample',
    title: `Alerts at ${Math.round(scale * 100)}%`,
    body: 'A sample while you pick the alert size.',
  };
}

/** True for a while after the size of the alerts has changed. */
export function useSizeSample(scale: number): boolean {
  const [sample, setSample] = useState({ scale, showing: false });
  if (sample.scale !== scale) setSample({ scale, showing: true });
  useEffect(() => {
    if (!sample.showing) return;
    const timer = setTimeout(
      () => setSample({ scale: sample.scale, showing: false }),
      SIZE_SAMPLE_MS,
    );
    return () => clearTimeout(timer);
  }, [sample]);
  return sample.showing;
}
