import { Pause, Play } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useCallback } from 'react';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { Slider } from '../../ui/raised/slider';
import { secondText } from '../meter/frames/combat-time';
import {
  type FightReplay,
  playheadFraction,
  REPLAY_SPEEDS,
  replayKeyPosition,
} from './fight-replay';
import { useReplay, watchReplay } from './use-replay';

interface ReplayMomentProps {
  replay: FightReplay;
  children: (moment: { interval: CombatInterval; playing: boolean }) => ReactNode;
}

/** Shows figures as they stood at the replay's moment. */
export function ReplayMoment({ replay, children }: ReplayMomentProps) {
  const end = useReplay(replay, ({ second }) => second());
  const playing = useReplay(replay, (one) => one.playing());
  return children({ interval: { start: 0, end }, playing });
}

interface ReplayPlayheadProps {
  replay: FightReplay;
  /** The seconds of the chart's first and last sample. */
  first: number;
  last: number;
}

/** Darkens the part of a chart that is still to come. */
export function ReplayPlayhead({ replay, first, last }: ReplayPlayheadProps) {
  const follow = useCallback(
    (shade: HTMLDivElement) => {
      function move() {
        const fraction = playheadFraction(replay.position(), first, last);
        shade.style.transform = `translateX(calc(${fraction * 100}% - ${fraction * 2}px))`;
      }
      move();
      return watchReplay(replay, move);
    },
    [replay, first, last],
  );
  return (
    <div
      ref={follow}
      data-playhead=""
      className="size-full border-primary border-l-2 bg-black/45 will-change-transform"
    />
  );
}

export function ReplayClock({ replay }: { replay: FightReplay }) {
  const second = useReplay(replay, ({ position }) => Math.floor(position()));
  return (
    <span className="whitespace-nowrap text-muted text-xs tabular-nums">
      <span className="text-foreground">{secondText(second)}</span> / {secondText(replay.duration)}
    </span>
  );
}

/** About as many places as a thumb can be seen in. */
const THUMB_PLACES = 400;

export function ReplayScrubber({ replay }: { replay: FightReplay }) {
  const { duration, scrub, release } = replay;
  const parts = Math.max(1, Math.ceil(THUMB_PLACES / Math.max(1, duration)));
  const position = useReplay(replay, (one) => Math.floor(one.position() * parts) / parts);
  return (
    <Slider
      value={[position]}
      min={0}
      max={duration}
      step={1}
      thumbLabels={['Replay time']}
      format={secondText}
      onValueChange={(value) => {
        const [to] = [value].flat();
        if (typeof to === 'number' && Number.isFinite(to)) scrub(to);
      }}
      // A drag or a row of keys that comes back to where it began commits nothing, but ends too.
      onValueCommit={release}
      onLostPointerCapture={release}
      onKeyUp={release}
      onBlur={release}
      className="min-w-32 flex-1"
    />
  );
}

interface FightReplayBarProps {
  replay: FightReplay;
  /** What is shown with it doesn't follow the replay. */
  wholeFight?: boolean;
  onExit?: () => void;
}

/** It also appears when its fight is found again, by somebody who is still typing. */
function focusInPlace(bar: HTMLElement | null) {
  if (!document.activeElement?.matches('input')) bar?.focus({ preventScroll: true });
}

/** Steers a replay. */
export function FightReplayBar({ replay, wholeFight = false, onExit }: FightReplayBarProps) {
  const playing = useReplay(replay, (one) => one.playing());
  const speed = useReplay(replay, (one) => one.speed());
  const Mark = playing ? Pause : Play;

  function press(event: KeyboardEvent) {
    const { target, key, shiftKey, metaKey, ctrlKey, altKey, repeat } = event;
    if (!(target instanceof Element) || metaKey || ctrlKey || altKey) return;
    if (key === ' ') {
      if (target.closest('button, select')) return;
      event.preventDefault();
      if (!repeat) replay.toggle();
      return;
    }
    if (target.closest('select, [data-slot="slider"]')) return;
    const to = replayKeyPosition(replay.position(), replay.duration, key, shiftKey);
    if (to === null) return;
    event.preventDefault();
    replay.seek(to);
  }

  return (
    <section
      ref={focusInPlace}
      tabIndex={-1}
      aria-label="Fight replay"
      aria-keyshortcuts="Space ArrowLeft ArrowRight Home End"
      onKeyDown={press}
      // Within reach, however much there is above and below it.
      className="sticky inset-y-0 z-3 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg border bg-card px-2 py-1.5"
    >
      <Button variant="primary" size="sm" onClick={replay.toggle} className="w-20">
        <Mark aria-hidden="true" className="size-3 fill-current" />
        {playing ? 'Pause' : 'Play'}
      </Button>
      <ReplayClock replay={replay} />
      <ReplayScrubber replay={replay} />
      <select
        aria-label="Replay speed"
        value={speed}
        onChange={({ target }) => {
          const chosen = REPLAY_SPEEDS.find((one) => one === Number(target.value));
          if (chosen) replay.setSpeed(chosen);
        }}
        className="h-8 cursor-pointer rounded-lg border border-input bg-control px-2 text-xs transition-colors hover:bg-control-hover"
      >
        {REPLAY_SPEEDS.map((one) => (
          <option key={one} value={one}>
            {one}×
          </option>
        ))}
      </select>
      {wholeFight && (
        <Tip content="This tab has no per-second detail, so it shows the whole fight.">
          <span className="text-faint text-xs">Whole fight</span>
        </Tip>
      )}
      {onExit && (
        <Button size="sm" onClick={onExit}>
          Exit
        </Button>
      )}
    </section>
  );
}
