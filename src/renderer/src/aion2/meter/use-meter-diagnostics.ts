import { useEffect, useRef } from 'react';
import type { HudMeterReading } from '@/shared/capture/aion2-diagnostics';

const FIGURES_EVERY_MS = 5000;

/** Tells the main process of another range or visibility at once, of other figures now and then. */
export function useMeterDiagnostics(hosted: boolean, reading: HudMeterReading) {
  const last = useRef<(Pick<HudMeterReading, 'meterScope' | 'shown'> & { at: number }) | null>(
    null,
  );
  const { meterScope, shown, ownDamage, ownDps, ownElapsedMs } = reading;
  const { partyDamage, partyDps, partyElapsedMs } = reading;

  useEffect(() => {
    if (!hosted) return;
    // Not the time of day: a clock that is set back must not silence the meter.
    const at = performance.now();
    const before = last.current;
    const same = before?.meterScope === meterScope && before.shown === shown;
    if (same && at - before.at < FIGURES_EVERY_MS) return;
    last.current = { at, meterScope, shown };
    window.bvOverlay.reportMeterReading({
      meterScope,
      shown,
      ownDamage,
      ownDps,
      ownElapsedMs,
      partyDamage,
      partyDps,
      partyElapsedMs,
    });
  }, [
    hosted,
    meterScope,
    shown,
    ownDamage,
    ownDps,
    ownElapsedMs,
    partyDamage,
    partyDps,
    partyElapsedMs,
  ]);
}
