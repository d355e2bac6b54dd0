import { storedText, storeText } from '../../ui/hooks/stored-value';

export const REPLAY_SPEEDS = [1, 2, 4, 8, 16] as const;

const DEFAULT_SPEED = 4;
const STEP_MS = 50;
/** Figures cost more to draw than the map, so they change less often. */
const FIGURES_MS = 100;
const SETTLE_MS = 400;
const SPEED_KEY = 'bv-fight-replay-speed';

/** A clock that is replaced whole with every change. */
interface ReplayPlayback {
  /** The fight's length in whole seconds. */
  duration: number;
  /** In seconds, at the moment `since`. */
  position: number;
  /** In milliseconds of the page's clock. */
  since: number;
  playing: boolean;
  /** Fight seconds per real second. */
  speed: number;
}

const within = (value: number, most: number) => Math.min(Math.max(value, 0), most);

export function replayPosition(clock: ReplayPlayback, now: number) {
  const { duration, position, since, playing, speed } = clock;
  return playing ? Math.min(position + ((now - since) / 1000) * speed, duration) : position;
}

export function anchored(clock: ReplayPlayback, now: number): ReplayPlayback {
  return { ...clock, position: replayPosition(clock, now), since: now };
}

export function replayPlay(clock: ReplayPlayback, now: number): ReplayPlayback {
  const { position, duration, ...rest } = anchored(clock, now);
  return { ...rest, duration, position: position < duration ? position : 0, playing: true };
}

export function replayPause(clock: ReplayPlayback, now: number): ReplayPlayback {
  return { ...anchored(clock, now), playing: false };
}

export function replaySpeed(clock: ReplayPlayback, now: number, speed: number): ReplayPlayback {
  return { ...anchored(clock, now), speed };
}

export function replaySeek(clock: ReplayPlayback, now: number, position: number): ReplayPlayback {
  return { ...clock, position: within(position, clock.duration), since: now };
}

/** Where a key leads; null for a key that means nothing to a replay. */
export function replayKeyPosition(position: number, duration: number, key: string, shift: boolean) {
  const step = shift ? 10 : 1;
  const places: Record<string, number> = {
    Home: 0,
    End: duration,
    ArrowLeft: position - step,
    ArrowRight: position + step,
  };
  const place = places[key];
  return place === undefined ? null : within(place, duration);
}

/**
 * How far along a chart from one second to another the position is. A sample is complete when its
 * second has passed.
 */
export function playheadFraction(position: number, first: number, last: number) {
  if (last <= first) return position > first ? 1 : 0;
  return (Math.min(Math.max(position - 1, first), last) - first) / (last - first);
}

export function storedReplaySpeed(): number {
  const stored = storedText(SPEED_KEY);
  return REPLAY_SPEEDS.find((speed) => String(speed) === stored) ?? DEFAULT_SPEED;
}

export function rememberReplaySpeed(speed: number) {
  storeText(SPEED_KEY, String(speed));
}

interface ReplayTimers {
  /** Both give the function that cancels the timer. */
  every(ms: number, callback: () => void): () => void;
  after(ms: number, callback: () => void): () => void;
}

export const windowTimers: ReplayTimers = {
  every(ms, callback) {
    const timer = setInterval(callback, ms);
    return () => clearInterval(timer);
  },
  after(ms, callback) {
    const timer = setTimeout(callback, ms);
    return () => clearTimeout(timer);
  },
};

interface FightReplayOptions {
  /** The fight's length in seconds. */
  duration: number;
  speed?: number;
  /** In milliseconds, and never back. */
  now?: () => number;
  timers?: ReplayTimers;
  remember?: (speed: number) => void;
}

export type FightReplay = ReturnType<typeof createFightReplay>;

/** Plays a fight back, as long as somebody watches. */
export function createFightReplay({
  duration,
  speed = DEFAULT_SPEED,
  now = () => performance.now(),
  timers = windowTimers,
  remember = rememberReplaySpeed,
}: FightReplayOptions) {
  let clock: ReplayPlayback = { duration, position: 0, since: now(), playing: false, speed };
  let position = 0;
  let second = 0;
  let figuresAt = Number.NEGATIVE_INFINITY;
  let held = false;
  let stopStepping: (() => void) | undefined;
  let stopSettling: (() => void) | undefined;
  const listeners = new Set<() => void>();

  function tell() {
    for (const listener of [...listeners]) listener();
  }

  function settle() {
    stopSettling?.();
    stopSettling = undefined;
  }

  /** The clock without the time that didn't count: while it is held, or while nobody watches. */
  function counted(at: number) {
    return held || !stopStepping ? { ...clock, since: at } : clock;
  }

  function showFigures(at: number, force: boolean) {
    const next = Math.floor(position);
    if (next === second || (!force && at - figuresAt < FIGURES_MS)) return;
    second = next;
    figuresAt = at;
  }

  function followStepping(at: number) {
    const wanted = clock.playing && listeners.size > 0;
    if (wanted && !stopStepping) {
      clock = counted(at);
      stopStepping = timers.every(STEP_MS, step);
    } else if (!wanted && stopStepping) {
      clock = anchored(counted(at), at);
      stopStepping();
      stopStepping = undefined;
    }
    if (listeners.size === 0) settle();
  }

  function step() {
    if (held) return;
    const at = now();
    position = replayPosition(clock, at);
    const ended = position >= duration;
    if (ended) clock = { ...replayPause(clock, at), position };
    showFigures(at, ended);
    if (ended) followStepping(at);
    tell();
  }

  function change(transition: (clock: ReplayPlayback, at: number) => ReplayPlayback, force = true) {
    const at = now();
    clock = transition(counted(at), at);
    held = false;
    settle();
    position = replayPosition(clock, at);
    showFigures(at, force);
    followStepping(at);
    tell();
  }

  const play = () => change(replayPlay);
  const pause = () => change(replayPause);

  return {
    duration,
    subscribe(listener: () => void) {
      listeners.add(listener);
      followStepping(now());
      return () => {
        listeners.delete(listener);
        followStepping(now());
      };
    },
    position: () => position,
    /** The whole second that figures show, which trails the position. */
    second: () => second,
    playing: () => clock.playing,
    speed: () => clock.speed,
    play,
    pause,
    toggle: () => (clock.playing ? pause() : play()),
    setSpeed(next: number) {
      remember(next);
      change((from, at) => replaySpeed(from, at, next), false);
    },
    seek: (to: number) => change((from, at) => replaySeek(from, at, to)),
    /** Holds the replay at a position while the player looks for one. */
    scrub(to: number) {
      held = true;
      clock = replaySeek(clock, now(), to);
      position = clock.position;
      settle();
      stopSettling = timers.after(SETTLE_MS, () => {
        stopSettling = undefined;
        showFigures(now(), true);
        tell();
      });
      tell();
    },
    /** Lets it go on from there. */
    release: () => change((from) => from),
    /** For good: nobody is told. */
    stop() {
      const at = now();
      clock = replayPause(counted(at), at);
      held = false;
      settle();
      stopStepping?.();
      stopStepping = undefined;
    },
  };
}
