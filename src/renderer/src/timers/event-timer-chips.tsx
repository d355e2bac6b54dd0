import { useLayoutEffect, useRef } from 'react';
import type { Aion2ScheduleCategoryId } from '@/lib/aion2-schedules/categories';
import { pulse } from '../hud/pulse';
import { cn } from '../ui/cn';
import { Tip } from '../ui/flat/tooltip';
import { followSize } from '../ui/hooks/follow-size';
import { useBackendSecond } from '../ui/hooks/use-overlay-second';
import { type EventTimerChip, eventTimerChips } from './event-timer-chip';
import { useTimerCategories, useTimerRegion } from './event-timer-choices';
import { CATEGORY_LABELS, REGION_LABELS } from './event-timer-texts';
import rift from './rift.svg';
import shugo from './shugo.svg';

const CATEGORY_GLYPHS: Partial<Record<Aion2ScheduleCategoryId, string>> = { rift, shugo };

/** The picture of a category in the colour of the text around it; nothing where there is none. */
export function CategoryGlyph({ category }: { category: Aion2ScheduleCategoryId }) {
  const picture = CATEGORY_GLYPHS[category];
  if (!picture) return null;
  return (
    <span
      aria-hidden
      className="size-3 shrink-0 bg-current"
      style={{ mask: `url("${picture}") center / contain no-repeat` }}
    />
  );
}

/** Lets an element be as wide as its first child, so that the change of width can glide. */
export function followContentWidth(element: HTMLElement | null): () => void {
  const content = element?.firstElementChild;
  if (!element || !content) return () => {};
  const follow: ResizeObserverCallback = ([entry]) => {
    const width = entry?.borderBoxSize[0]?.inlineSize;
    if (width) element.style.width = `${width}px`;
  };
  return followSize(content, follow, 'border-box');
}

const STATE_CLASS: Record<EventTimerChip['state'], string> = {
  upcoming: 'bg-(--bv-app-control) text-muted',
  soon: 'bg-primary/25 text-primary',
  opened: 'bg-success/15 text-success-text',
  live: 'bg-warning/15 text-warning',
};

const DOT_CLASS: Record<EventTimerChip['state'], string | null> = {
  upcoming: null,
  soon: 'bg-primary',
  opened: 'bg-success',
  live: 'bg-warning',
};

interface EventTimerChipsProps {
  /** The category whose whole schedule is on show. */
  expanded: Aion2ScheduleCategoryId | null;
  onToggle: (category: Aion2ScheduleCategoryId) => void;
}

/** The next events on the overlay's toolbar. */
export function EventTimerChips({ expanded, onToggle }: EventTimerChipsProps) {
  const now = useBackendSecond();
  const region = useTimerRegion();
  const categories = useTimerCategories();
  return (
    <ul
      aria-label={`Event timers · ${REGION_LABELS[region]}`}
      className="flex min-w-0 items-center gap-1 overflow-hidden"
    >
      {eventTimerChips(categories, region, now).map((chip) => (
        <li
          key={chip.category}
          data-timer-chip={chip.category}
          data-timer-state={chip.state}
          className="shrink-0"
        >
          <ChipButton
            chip={chip}
            region={REGION_LABELS[region]}
            expanded={expanded === chip.category}
            onToggle={onToggle}
          />
        </li>
      ))}
    </ul>
  );
}

type ChipButtonProps = {
  chip: EventTimerChip;
  region: string;
  expanded: boolean;
  onToggle: EventTimerChipsProps['onToggle'];
};

function ChipButton({ chip, region, expanded, onToggle }: ChipButtonProps) {
  const { category, state, clock, text, title } = chip;
  const button = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => followContentWidth(button.current), []);
  const dot = DOT_CLASS[state];
  return (
    <Tip content={`${title} · ${region}`}>
      <button
        ref={button}
        type="button"
        aria-label={`${title}. ${CATEGORY_LABELS[category]} schedule`}
        aria-expanded={expanded}
        className={cn(
          'flex h-6 overflow-hidden rounded-md font-medium text-xs transition-[width,filter] duration-200 ease-out hover:brightness-125 focus-visible:outline-2 focus-visible:outline-ring focus-visible:-outline-offset-2 motion-reduce:transition-none',
          STATE_CLASS[state],
          expanded && 'inset-ring inset-ring-white/30',
        )}
        onClick={() => onToggle(category)}
      >
        <span className="flex h-full w-max shrink-0 items-center gap-1.5 whitespace-nowrap px-2 tabular-nums">
          <CategoryGlyph category={category} />
          {dot && (
            <span
              ref={state === 'soon' ? pulse : undefined}
              className={cn('size-1.5 shrink-0 rounded-full', dot)}
            />
          )}
          {CATEGORY_GLYPHS[category] ? clock : text}
        </span>
      </button>
    </Tip>
  );
}
