import { type CSSProperties, useLayoutEffect, useRef } from 'react';
import { useMotionReduced } from '../../hud/use-overlay-appearance';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { subscribeSecond, useOverlaySecond } from '../../ui/hooks/use-overlay-second';
import { CodeIcon } from '../fight/code-icon';
import type { TimerTileContent, TimerTone } from './shown-timers';
import { clock, drainedPercent, timeLeft, timerBadge, timerName, timerTip } from './timer-texts';

const FRAME_TONE: Record<TimerTone, string> = {
  buff: '#389ccb',
  debuff: '#c94f40',
  cooldown: 'rgb(0 0 0 / 0.7)',
};

/** Readable on every icon. */
const OUTLINED = 'absolute font-bold text-white leading-none';
const OUTLINE: CSSProperties = {
  textShadow: '0 0 2px #000, 0 0 2px #000, 0 1px 2px #000, 0 0 4px rgb(0 0 0 / 0.7)',
};

const DIGITS = { long: 0.27, short: 0.36, badge: 0.28, least: 9, leastBadge: 8 };

function digitSize(text: string, size: number) {
  const share = text.length > 3 ? DIGITS.long : DIGITS.short;
  return Math.round(Math.max(size * share, DIGITS.least));
}

/** An effect or cooldown of the player; its time goes on without drawing a component. */
export function TimerTile(timer: TimerTileContent) {
  const { label, until, lengthMs, tone, now, size, sample = false } = timer;
  const tile = useRef<HTMLDivElement>(null);
  const time = useRef<HTMLSpanElement>(null);
  const counting = timeLeft(timer, now) !== null;

  useLayoutEffect(() => {
    function draw(at: number) {
      tile.current?.setAttribute('aria-label', timerName(timer, at));
      const left = timeLeft(timer, at);
      if (!time.current || left === null) return;
      const text = clock(left);
      time.current.textContent = text;
      time.current.style.fontSize = `${digitSize(text, size)}px`;
    }
    draw(now);
    if (counting) return subscribeSecond(() => draw(Date.now()));
  });

  const badge = timerBadge(timer);
  return (
    <Tip content={<TimerTip timer={timer} />}>
      <div
        ref={tile}
        role="img"
        className={cn(
          'relative shrink-0 overflow-hidden rounded-[3px] bg-black/50',
          sample && 'opacity-60',
        )}
        style={{ width: size, height: size }}
      >
        <CodeIcon label={label} className="block size-full" />
        {counting && until !== null && <TimerDrain until={until} lengthMs={lengthMs} tone={tone} />}
        <span
          className="absolute inset-0 rounded-[3px] border"
          style={{ borderColor: FRAME_TONE[sample ? 'cooldown' : tone] }}
        />
        {counting && (
          <span
            ref={time}
            data-time-left=""
            className={cn(OUTLINED, 'inset-0 grid place-items-center')}
            style={OUTLINE}
          />
        )}
        {badge !== null && (
          <span
            className={cn(OUTLINED, 'right-[8%] bottom-[6%]')}
            style={{
              ...OUTLINE,
              fontSize: Math.round(Math.max(size * DIGITS.badge, DIGITS.leastBadge)),
            }}
          >
            {badge}
          </span>
        )}
      </div>
    </Tip>
  );
}

function TimerTip({ timer }: { timer: TimerTileContent }) {
  useOverlaySecond(timeLeft(timer, timer.now) !== null);
  return timerTip(timer, Date.now());
}

interface TimerDrainProps {
  until: number;
  lengthMs: number | null;
  tone: TimerTone;
}

/**
 * About a pixel each. An animation would have the window painted sixty times a second instead, over
 * a game that needs the graphics card for itself.
 */
const DRAIN_STEPS = 100;
const SHORTEST_STEP_MS = 33;

/** Steps that fall on the same moments for all timers: the window is painted once for them. */
function followSteps(lengthMs: number, draw: () => void) {
  const doublings = Math.round(Math.log2(lengthMs / DRAIN_STEPS / SHORTEST_STEP_MS));
  const stepMs = SHORTEST_STEP_MS * 2 ** Math.max(doublings, 0);
  const untilNext = () => stepMs - (Date.now() % stepMs);
  let timer = setTimeout(function step() {
    draw();
    timer = setTimeout(step, untilNext());
  }, untilNext());
  return () => clearTimeout(timer);
}

const SHAPE = { pathLength: 100, strokeDasharray: 100, fill: 'none' };

/** Darkens what is left of a cooldown, or draws a bar as long as what is left of an effect. */
export function TimerDrain({ until, lengthMs, tone }: TimerDrainProps) {
  const box = useRef<SVGSVGElement>(null);
  const still = useMotionReduced();

  useLayoutEffect(() => {
    const shape = box.current?.querySelector<SVGElement>('[pathLength]');
    if (!shape || !lengthMs) return;
    const draw = () => {
      shape.style.strokeDashoffset = String(drainedPercent(until, lengthMs, Date.now()));
    };
    draw();
    return still ? subscribeSecond(draw) : followSteps(lengthMs, draw);
  }, [until, lengthMs, still]);

  return (
    <svg
      ref={box}
      aria-hidden="true"
      viewBox="0 0 32 32"
      preserveAspectRatio="none"
      className="absolute inset-0 size-full"
    >
      {tone === 'cooldown' ? (
        <circle
          {...SHAPE}
          cx={16}
          cy={16}
          r={11.5}
          strokeWidth={23}
          stroke="rgb(0 0 0 / 0.6)"
          transform="rotate(-90 16 16)"
        />
      ) : (
        <path {...SHAPE} d="M32 30.5H0" strokeWidth={3} stroke={FRAME_TONE[tone]} />
      )}
    </svg>
  );
}
