import { Lock, LockOpen } from 'lucide-react';
import type { GamePing, OwnResources as Resources } from '@/shared/fights/aion2-meter-status';
import { PING_FRESH_MS } from '@/shared/readings/aion2-own-readings';
import { OwnResources } from '../../aion2/meter/header/own-resources';
import { type PingReading, pingReading } from '../../aion2/meter/header/ping-reading';
import { useReached } from '../../hud/use-auto-hide';
import type { HudAppearance } from '../../hud/use-hud-appearance';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { CHROME_BUTTON } from '../../hud/use-overlay-appearance';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';

interface MeterFooterProps {
  resources: Resources | null;
  /** The resources are on their way. */
  awaited?: boolean;
  ping: GamePing | null;
  dock: HudAppearance['meterDock'];
}

export function footerShows({ resources, ping, dock }: MeterFooterProps) {
  return dock === 'floating' || resources !== null || ping !== null;
}

export function MeterFooter({ resources, awaited, ping, dock }: MeterFooterProps) {
  return (
    <footer className="bv-plate -mx-1 flex h-5 items-center rounded-none! border-white/10 border-t px-2.5 text-2xs text-muted">
      <OwnResources resources={resources} awaited={awaited} />
      <div className="ml-auto flex shrink-0 items-center gap-1.5 pl-2">
        {ping && <PingSlot ping={ping} />}
        {dock === 'floating' && <LockPositionButton />}
      </div>
    </footer>
  );
}

const TONES: Record<PingReading['quality'], string> = {
  good: 'text-success-text',
  fair: 'text-warning',
  poor: 'text-destructive',
};

const SIGNAL_BARS = [3, 6, 9, 12];

function SignalIcon({ bars }: { bars: number }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="4 4 16 16"
      className="size-3"
      stroke="currentColor"
      strokeWidth="2.5"
      strokeLinecap="round"
    >
      {SIGNAL_BARS.map((height, place) => (
        <path
          key={height}
          d={`M${6 + place * 4} 18v-${height}`}
          opacity={place < bars ? undefined : 0.3}
        />
      ))}
    </svg>
  );
}

/** Gone as soon as the measurement is too old to say anything. */
export function PingSlot({ ping }: { ping: GamePing | null }) {
  const old = useReached(ping && ping.measuredAt + PING_FRESH_MS + 1);
  const reading = old ? null : pingReading(ping, Date.now());
  if (!reading) return null;
  const { ms, quality, bars } = reading;
  return (
    <>
      <Tip content="Ping to the game server">
        <span
          data-ping={quality}
          className={cn('flex items-center gap-1 tabular-nums', TONES[quality])}
        >
          <SignalIcon bars={bars} />
          <span className="sr-only">Ping </span>
          {ms} ms
        </span>
      </Tip>
      <span aria-hidden className="h-3 w-px bg-white/15 last:hidden" />
    </>
  );
}

export function LockPositionButton() {
  const { preferences, change } = useMeterPreferences();
  const locked = preferences.positionLocked;
  const Icon = locked ? Lock : LockOpen;
  return (
    <Tip content={locked ? 'Unlock position' : 'Lock position'}>
      <button
        type="button"
        aria-label="Lock position"
        aria-pressed={locked}
        onClick={() => change({ positionLocked: !locked })}
        className={cn(CHROME_BUTTON, 'h-4!', locked ? 'text-foreground' : 'text-muted')}
      >
        <Icon aria-hidden className="size-3" />
      </button>
    </Tip>
  );
}
