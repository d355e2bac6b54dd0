import { useCallback, useState } from 'react';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import type { LiveTargetHealth } from '../frames/combat-time';
import { meterNumber } from '../meter-numbers';
import { createHealthWriter, type LiveHealthSource } from '../ranking/bar-writers';
import { fillTransform } from '../ranking/meter-bars';

function healthColor(percent: number) {
  if (percent <= 25) return 'bg-[#b58a07]';
  return percent <= 50 ? 'bg-[#c2570c]' : 'bg-[#c22f3c]';
}

/** With `follow`, somebody else moves the fill; it must not be drawn back. */
export function HealthFill({
  percent,
  follow,
}: {
  percent: number;
  follow?: (element: HTMLElement) => () => void;
}) {
  const [firstTransform] = useState(() => fillTransform(percent));
  return (
    <span
      ref={follow}
      data-target-health-fill=""
      data-live={follow && ''}
      className={`bv-bar-fill will-change-transform ${healthColor(percent)}`}
      style={{ transform: follow ? firstTransform : fillTransform(percent) }}
    />
  );
}

const BAR = 'relative isolate h-3.5 overflow-clip rounded-sm bg-black/45';

export function TargetHealthBar({
  health,
  live,
}: {
  health: LiveTargetHealth | null;
  live?: LiveHealthSource;
}) {
  const [writer] = useState(createHealthWriter);
  const follow = useCallback(
    (element: HTMLElement) => (live ? writer.attach(element, live) : () => {}),
    [writer, live],
  );
  if (!health) return <div data-target-health="empty" className={BAR} />;
  const { last, max, percent } = health;
  return (
    <Tip content={`${localeNumber(last)} of ${localeNumber(max)} HP left`}>
      <div
        data-target-health="known"
        role="progressbar"
        aria-label="Target HP"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        className={BAR}
      >
        <HealthFill percent={percent} follow={live && follow} />
        <span className="absolute inset-0 flex items-center justify-center font-semibold text-2xs text-shadow-[0_1px_2px_rgb(0_0_0/0.7)] text-white tabular-nums leading-none">
          {meterNumber(last)} / {meterNumber(max)} · {percent}%
        </span>
      </div>
    </Tip>
  );
}
