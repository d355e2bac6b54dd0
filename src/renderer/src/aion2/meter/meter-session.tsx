import type { ReactNode } from 'react';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import {
  clockParse,
  combatTime,
  type IdleMeterClock,
  type LiveTargetHealth,
  type MeterClock,
  type RunningMeterClock,
  timeToKillLabel,
  timeToKillLeft,
} from './frames/combat-time';
import { useCombatTime } from './frames/use-live-combat-figures';
import { TargetHealthBar } from './header/target-health-bar';
import type { LiveHealthSource } from './ranking/bar-writers';

const MISSING_DAMAGE = 'Some damage may be missing';

function useFightTime(clock: RunningMeterClock) {
  return useCombatTime(clock.phase === 'session' ? null : clock.live, clock.elapsedMs);
}

/** The time of the fight, or what is left of its timed parse. */
export function CombatTime({ clock }: { clock: RunningMeterClock }) {
  const fightMs = useFightTime(clock);
  const parse = clockParse(clock);
  return combatTime(typeof parse === 'number' ? parse - fightMs : fightMs);
}

export function TimeToKill({
  clock,
  health,
}: {
  clock: RunningMeterClock;
  health: LiveTargetHealth | null;
}) {
  const left = timeToKillLeft(health, useFightTime(clock));
  return (
    <Tip
      content={
        left === null
          ? 'No estimate yet: its health has to fall steadily first'
          : 'Remaining health divided by how fast it fell over the last 15 seconds'
      }
    >
      <p
        data-time-to-kill=""
        className="bv-plate h-3.5 w-fit px-1.5 text-2xs text-muted tabular-nums leading-3.5"
      >
        Time to kill{' '}
        <b className="text-foreground">{left === null ? '—' : timeToKillLabel(left)}</b>
      </p>
    </Tip>
  );
}

export function IdleLine({ clock: { hint, detail, heading, action } }: { clock: IdleMeterClock }) {
  return (
    <>
      <Tip content={detail}>
        <span
          role="status"
          className={cn('truncate', heading && 'font-bold text-foreground', !action && 'flex-1')}
        >
          {hint}
        </span>
      </Tip>
      {action && (
        <>
          <Tip content={action.title}>
            <button
              type="button"
              data-combat-action=""
              onClick={action.press}
              className="h-4.5 shrink-0 rounded-full bg-primary px-2 font-bold text-white transition-colors hover:bg-primary-hover"
            >
              {action.label}
            </button>
          </Tip>
          <span className="flex-1" />
        </>
      )}
      {heading && (
        <span data-lobby-sort="" className="shrink-0">
          {heading.aside}
        </span>
      )}
    </>
  );
}

const DOTS = {
  active: 'bg-[#ff5d63] shadow-[0_0_6px_1px_rgb(255_93_99/0.75)]',
  session: 'bg-[#ff5d63]',
  ended: 'bg-faint/60',
};

function timeTitle(clock: RunningMeterClock, total: boolean) {
  if (clock.phase === 'session') return clock.title;
  if (total) return 'Combined combat time; breaks between combats are excluded';
  if (clock.phase === 'ended') {
    return `${(clock.recordedMs / 1000).toFixed(3)} seconds between first and latest hit`;
  }
  return clock.timedParse === undefined
    ? 'Time since the first hit of this combat'
    : 'Time left in this timed parse';
}

function RunningLine({
  clock,
  target,
  total,
}: {
  clock: RunningMeterClock;
  target: ReactNode;
  total: boolean;
}) {
  const active = clock.phase === 'active';
  const parse = clockParse(clock);
  const glow = active && 'text-shadow-[var(--bv-halo,0_0_#000),0_0_8px_rgb(255_120_125/0.65)]';
  let label = parse === 'finished' ? 'Parse done' : null;
  if (active) label = parse === undefined ? 'Combat' : 'Parse';
  return (
    <>
      <span data-combat-target="" className="min-w-0 flex-1 truncate font-bold text-foreground">
        {target}
      </span>
      <span aria-hidden className={cn('size-1.5 shrink-0 rounded-full', DOTS[clock.phase])} />
      {label && (
        <span className={cn('shrink-0', active ? 'text-[#ffb3b6]' : 'font-bold', glow)}>
          {label}
        </span>
      )}
      <Tip content={timeTitle(clock, total)}>
        <span
          data-combat-time=""
          className={cn('shrink-0 font-bold text-foreground tabular-nums', glow)}
        >
          <CombatTime clock={clock} />
        </span>
      </Tip>
    </>
  );
}

interface MeterSessionProps {
  clock: MeterClock;
  /** Whom the fight is against. */
  target?: ReactNode;
  health?: LiveTargetHealth | null;
  liveHealth?: LiveHealthSource;
  showHealth?: boolean;
  /** The meter shows all fights since its totals started over. */
  total?: boolean;
  /** What may be missing; true for damage. */
  incomplete?: boolean | string;
}

/** Says at the top of a live meter what is being measured. */
export function MeterSession({
  clock,
  target,
  health = null,
  liveHealth,
  showHealth = true,
  total = false,
  incomplete = false,
}: MeterSessionProps) {
  const active = clock.phase === 'active';
  const note = incomplete === true ? MISSING_DAMAGE : incomplete;
  return (
    <>
      <div
        data-combat={active ? 'active' : undefined}
        className="bv-plate flex h-5 items-center gap-1.5 px-1.5 text-muted text-xs"
      >
        {clock.phase === 'idle' ? (
          <IdleLine clock={clock} />
        ) : (
          <RunningLine clock={clock} target={target} total={total} />
        )}
        {note && (
          <Tip content={note}>
            <span
              role="img"
              aria-label={note}
              data-incomplete=""
              className="size-2 shrink-0 rounded-full bg-warning"
            />
          </Tip>
        )}
      </div>
      {clock.phase !== 'idle' && showHealth && (
        <>
          <TargetHealthBar health={health} live={liveHealth} />
          {active && !total && health?.bossOrNamed && <TimeToKill clock={clock} health={health} />}
        </>
      )}
    </>
  );
}
