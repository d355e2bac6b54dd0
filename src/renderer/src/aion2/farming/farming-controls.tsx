import { Pause, Play, Square } from 'lucide-react';
import type { ComponentProps } from 'react';
import { type FarmingSession, farmingActiveMs } from '@/shared/readings/farming';
import { ChromeButton } from '../../hud/chrome-button';
import { pulse } from '../../hud/pulse';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { TickingText } from '../../ui/ticking-text';
import { clock, useFarmingCommand } from './farming-session';

interface SessionProps {
  session: FarmingSession | null;
}

export function SessionClock({ session }: SessionProps) {
  if (!session) return null;
  const paused = session.clock.state === 'paused';
  return (
    <span
      role="timer"
      aria-label={paused ? 'Paused' : 'Farming time'}
      className={cn(
        'flex items-center gap-1.5 text-xs tabular-nums',
        paused ? 'text-warning' : 'text-muted',
      )}
    >
      <span
        ref={paused ? undefined : pulse}
        aria-hidden
        className={cn('size-1.5 rounded-full', paused ? 'bg-warning' : 'bg-success')}
      />
      <TickingText
        running={session.clock.state === 'running'}
        read={(now) => clock(farmingActiveMs(session, now))}
      />
    </span>
  );
}

export function HeaderButton(props: Omit<ComponentProps<typeof ChromeButton>, 'side'>) {
  return <ChromeButton {...props} side="bottom" />;
}

/** Each press puts another button in the place of the pressed one, which ends a double press. */
export function SessionControls({ session }: SessionProps) {
  const { mutate, isPending } = useFarmingCommand();
  if (!session) {
    return (
      <Tip content="Start a session. Only loot from kills counts." side="bottom">
        <button
          type="button"
          disabled={isPending}
          className="inline-flex h-5 shrink-0 items-center gap-1 rounded-sm bg-white/15 px-1.5 font-semibold text-xs transition-colors hover:bg-white/25 disabled:opacity-50"
          onClick={() => mutate('start')}
        >
          <Play aria-hidden className="size-2.5 fill-current" />
          Start
        </button>
      </Tip>
    );
  }
  return (
    <>
      {session.clock.state === 'paused' ? (
        <HeaderButton
          key="resume"
          label="Resume"
          disabled={isPending}
          onClick={() => mutate('resume')}
        >
          <Play aria-hidden className="fill-current" />
        </HeaderButton>
      ) : (
        <HeaderButton
          key="pause"
          label="Pause. Loot doesn't count while paused."
          disabled={isPending}
          onClick={() => mutate('pause')}
        >
          <Pause aria-hidden className="fill-current" />
        </HeaderButton>
      )}
      <HeaderButton
        label="End and save to past sessions"
        disabled={isPending}
        onClick={() => mutate('end')}
      >
        <Square aria-hidden className="scale-80 fill-current" />
      </HeaderButton>
    </>
  );
}
