import {
  Fragment,
  memo,
  type PointerEvent,
  type ReactNode,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { FlagReading } from '@/lib/aion2-combat/skill-breakdown';
import { skillGroups } from '@/lib/aion2-combat/skill-breakdown';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { cn } from '../../../ui/cn';
import { counted } from '../../../ui/counted';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../../ui/flat/tooltip';
import { followSize } from '../../../ui/hooks/follow-size';
import { useMountEffect } from '../../../ui/hooks/use-mount-effect';
import { AreaTip, TipArea } from '../../../ui/tip-area';

import { skillLabel } from '../../meter/combat-labels';
import { combatTime } from '../../meter/frames/combat-time';
import { CodeIcon } from '../code-icon';
import {
  type CastLane,
  castTime,
  openingCasts,
  PX_PER_SECOND,
  rotationLanes,
  rotationScale,
} from './skill-casts';

const OPENER_CASTS = 8;

type SkillLabel = ReturnType<typeof skillLabel>;

function initials(name: string) {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return words.map(([first = '']) => first.toUpperCase()).join('');
}

/** The small picture of a skill, or its initials. */
export function SkillGlyph({ label, className }: { label: SkillLabel; className?: string }) {
  const { icon, basicAttack, known, name } = label;
  if (icon || basicAttack) return <CodeIcon label={label} className={cn('size-5', className)} />;
  return (
    <span
      aria-hidden="true"
      className={cn(
        'grid size-5 shrink-0 place-items-center rounded-[3px] bg-raised font-semibold text-2xs text-muted',
        className,
      )}
    >
      {known ? initials(name) : '?'}
    </span>
  );
}

interface SkillRotationProps {
  actor: ActorDetail;
  durationMs: number;
  reading: FlagReading;
  catalog: CombatCatalog | null;
  /** Some casts may not have been seen. */
  incomplete: boolean;
}

/** What a player cast first, and each skill's casts on one time axis. */
export function SkillRotation(props: SkillRotationProps) {
  const { actor, durationMs, reading, catalog, incomplete } = props;
  const lanes = useMemo(() => {
    const { rows } = skillGroups(actor, durationMs, reading);
    const codes = rows.map(({ skillCode }) => skillCode);
    return rotationLanes(actor, durationMs, codes);
  }, [actor, durationMs, reading]);
  if (!lanes) {
    return (
      <p className="text-muted text-sm">
        No cast timing was saved for this fight. Fights from older versions have none.
      </p>
    );
  }
  if (lanes.length === 0) return <p className="text-muted text-sm">No casts were recorded.</p>;
  const { startMs, width } = rotationScale(lanes, durationMs);
  return (
    <section aria-label="Rotation" className="grid grid-cols-1 gap-3">
      <Opener lanes={lanes} catalog={catalog} />
      <RotationViewport
        start={startMs}
        width={width}
        durationMs={durationMs}
        incomplete={incomplete}
        names={<LaneNames lanes={lanes} catalog={catalog} />}
      >
        <LaneList key={actor.key} lanes={lanes} durationMs={durationMs} catalog={catalog} />
      </RotationViewport>
    </section>
  );
}

interface LanesProps {
  lanes: CastLane[];
  catalog: CombatCatalog | null;
}

function Opener({ lanes, catalog }: LanesProps) {
  return (
    <TipArea className="flex flex-wrap items-center gap-x-3 gap-y-1 text-xs">
      <span className="text-muted">Opener</span>
      <ol aria-label="Opener" className="flex flex-wrap items-center gap-y-1">
        {openingCasts(lanes, OPENER_CASTS).map(({ skillCode, atMs }, place) => {
          const label = skillLabel(catalog, skillCode);
          return (
            <li key={place} className="flex items-center">
              {place > 0 && (
                <span aria-hidden="true" className="px-1 text-faint">
                  ›
                </span>
              )}
              <AreaTip content={`${label.name} · ${castTime(atMs)}`}>
                <span className="flex">
                  <SkillGlyph label={label} />
                  <span className="sr-only">{label.name}</span>
                </span>
              </AreaTip>
            </li>
          );
        })}
      </ol>
    </TipArea>
  );
}

const LaneNames = memo(function LaneNames({ lanes, catalog }: LanesProps) {
  return (
    <TipArea>
      {lanes.map(({ skillCode }) => {
        const { name } = skillLabel(catalog, skillCode);
        return (
          <AreaTip key={skillCode} content={name}>
            <div className="h-6 truncate leading-6">{name}</div>
          </AreaTip>
        );
      })}
    </TipArea>
  );
});

/** It may hold thousands of casts, so it is only drawn again when these change. */
const LaneList = memo(function LaneList({
  lanes,
  catalog,
  durationMs,
}: LanesProps & { durationMs: number }) {
  const { startMs, width, ticks } = rotationScale(lanes, durationMs);
  const left = (atMs: number) => `${((atMs - startMs) * PX_PER_SECOND) / 10 / width}%`;
  const labelled = Math.ceil(ticks.length / 12);
  return (
    <ol
      aria-label="Skill rotation"
      className="relative transition-opacity duration-140 starting:opacity-0"
    >
      {lanes.map(({ skillCode, casts }) => (
        <Lane
          key={skillCode}
          name={skillLabel(catalog, skillCode).name}
          casts={casts}
          left={left}
        />
      ))}
      <li aria-hidden="true" className="h-5">
        {ticks.map((atMs, place) => (
          <Fragment key={atMs}>
            <span
              style={{ left: left(atMs) }}
              className="absolute inset-y-0 -z-1 w-px bg-white/6"
            />
            <span
              // The label at the very start would be cut off.
              style={{ left: `max(4px, ${left(atMs)})` }}
              className={cn(
                'absolute bottom-0 -translate-x-1/2 text-2xs text-faint',
                place % labelled > 0 && 'in-data-picture:hidden',
              )}
            >
              {combatTime(atMs)}
            </span>
          </Fragment>
        ))}
      </li>
    </ol>
  );
});

interface LaneProps {
  /** The skill's. */
  name: string;
  casts: CastLane['casts'];
  /** Where a time lies. */
  left: (atMs: number) => string;
}

function Lane({ name, casts, left }: LaneProps) {
  const inView = useRef<HTMLSpanElement>(null);
  const summary = `${name} · ${counted(casts.length, 'cast')}`;
  const times = `First ${castTime(casts[0]!)} · last ${castTime(casts.at(-1)!)}`;
  return (
    <Tooltip>
      <TooltipTrigger
        aria-description={`${summary}\n${times}`}
        render={
          <li
            aria-label={name}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard gets to it
            tabIndex={0}
            className="relative h-6 rounded-xs -outline-offset-2 hover:bg-white/4"
          >
            <span ref={inView} className="sticky left-0 block h-6 w-40" />
            {casts.map((atMs, place) => (
              <span
                key={place}
                aria-hidden="true"
                data-cast-at={atMs}
                data-cast={`${name} · ${castTime(atMs)} · cast ${place + 1} of ${casts.length}`}
                style={{ left: left(atMs) }}
                className="absolute top-1 grid size-4 -translate-x-1/2 place-items-center before:size-2.5 before:rounded-xs in-data-picture:before:w-1 before:bg-info before:ring-2 before:ring-card hover:z-1 hover:before:ring-foreground"
              />
            ))}
          </li>
        }
      />
      {/* The lane itself may be many times as wide as the page. */}
      <TooltipContent anchor={() => inView.current} className="max-w-96 whitespace-pre-line">
        {summary}
        {'\n'}
        {times}
      </TooltipContent>
    </Tooltip>
  );
}

interface RotationViewportProps {
  /** The time at the left edge, in milliseconds. */
  start: number;
  /** Of the content, in px. */
  width: number;
  durationMs: number;
  incomplete: boolean;
  names: ReactNode;
  children: ReactNode;
}

/** Pans a strip of casts that is wider than the page, and says which part of it is in view. */
export function RotationViewport(props: RotationViewportProps) {
  const { start, width, durationMs, incomplete, names, children } = props;
  const area = useRef<HTMLDivElement>(null);
  const drag = useRef<{ x: number; left: number }>(null);
  const [view, setView] = useState({ left: 0, width: 0 });
  const [hovered, setHovered] = useState<{ atMs: number; text: string } | null>(null);

  function measure({ scrollLeft, clientWidth }: Element) {
    setView({ left: scrollLeft, width: clientWidth });
  }

  useMountEffect(() => {
    const strip = area.current!;
    // Leaving the page changes its size once more, when the reference is empty already.
    return followSize(strip, () => measure(strip));
  });

  function point({ target }: PointerEvent) {
    const cast = (target as Element).closest<HTMLElement>('[data-cast-at]');
    const { castAt, cast: text = '' } = cast?.dataset ?? {};
    setHovered(castAt === undefined ? null : { atMs: Number(castAt), text });
  }

  function press({ button, clientX, pointerId, currentTarget }: PointerEvent) {
    if (button !== 0) return;
    drag.current = { x: clientX, left: currentTarget.scrollLeft };
    currentTarget.setPointerCapture(pointerId);
  }

  function move({ clientX, pointerId, currentTarget }: PointerEvent) {
    // A press on the scroll bar never tells that it has ended.
    if (!drag.current || !currentTarget.hasPointerCapture(pointerId)) return;
    currentTarget.scrollLeft = drag.current.left - (clientX - drag.current.x);
  }

  function range() {
    const total = combatTime(durationMs);
    if (view.width === 0) return total;
    const timeAt = (px: number) => start + (px / PX_PER_SECOND) * 1000;
    const from = combatTime(Math.max(0, timeAt(view.left)));
    const to = combatTime(Math.min(durationMs, timeAt(view.left + view.width)));
    return `${from} to ${to} of ${total} · drag to pan`;
  }

  return (
    <div className="grid grid-cols-1 rounded-lg border bg-card px-3 py-2 text-xs">
      <div className="flex">
        <div aria-hidden="true" className="w-36 shrink-0 pr-2">
          {names}
        </div>
        <div
          ref={area}
          onScroll={({ currentTarget }) => measure(currentTarget)}
          onPointerOver={point}
          onPointerLeave={() => setHovered(null)}
          onPointerDown={press}
          onPointerMove={move}
          className="min-w-0 flex-1 cursor-grab select-none overflow-x-auto overflow-y-hidden overscroll-x-contain active:cursor-grabbing"
        >
          <div className="relative isolate mx-2">
            <div style={{ width }} className="in-data-picture:w-full!">
              {children}
            </div>
            {hovered && (
              <span
                style={{ left: ((hovered.atMs - start) * PX_PER_SECOND) / 1000 }}
                className="pointer-events-none absolute inset-y-0 w-px bg-white/35"
              />
            )}
          </div>
        </div>
      </div>
      <div className="sticky bottom-0 z-1 -mb-2 flex items-center gap-3 rounded-b-lg bg-card py-2 text-muted">
        <span className="flex shrink-0 items-center gap-1.5">
          <span className="size-2.5 rounded-xs bg-info" />
          Cast
        </span>
        {incomplete && <span className="text-faint">Some casts may be missing.</span>}
        <span className="ml-auto truncate in-data-picture:hidden">{hovered?.text ?? range()}</span>
      </div>
    </div>
  );
}
