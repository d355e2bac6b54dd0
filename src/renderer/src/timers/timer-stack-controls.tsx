/*
 * Draws the small toolbar of a timer stack, which acts on one group of that stack at a time. Size
 * and direction are changed by building a new layout and handing it to `change`; splitting is left
 * to the parent. Arranging is started and ended through `window.bvOverlay`, and the strip shows
 * the new state once `arranging` comes back changed.
 */
import {
  LayoutDashboard,
  Minus,
  MoveHorizontal,
  MoveVertical,
  Plus,
  Settings,
  Split,
} from 'lucide-react';
import type { ComponentProps } from 'react';
import { OVERLAY_SOLID_SURFACE } from '@/shared/overlay/overlay-theme';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import type { BuffTimerPreferences } from '../aion2/buff-timers/buff-timer-preferences';
import { TIMER_GROUP_LABELS } from '../aion2/buff-timers/shown-timers';
import {
  steppedIconSize,
  TIMER_ICON_SIZE,
  type TimerStack,
  type TimerStyle,
  withTimerStyle,
} from '../aion2/buff-timers/timer-layout';
import { ChromeButton } from '../hud/chrome-button';
import { showOverlayDialog } from '../hud/overlay-state';
import { cn } from '../ui/cn';

/**
 * `side` stands after the spread, so it wins over a side that a caller passes.
 */
function StripButton(props: ComponentProps<typeof ChromeButton>) {
  return <ChromeButton {...props} side="bottom" />;
}

interface TimerStackControlsProps {
  /**
   * Read for its number of groups: splitting is offered when there is more than one.
   */
  stack: TimerStack;
  /** The group of the stack that they act on. */
  group: TimerGroup;
  preferences: BuffTimerPreferences;
  /**
   * While true the strip stays in view and offers "Done" in place of "Arrange"; otherwise it waits
   * for the pointer or the focus.
   */
  arranging: boolean;
  /**
   * Gets the fields that change, which here is the `layout` as a whole.
   */
  change: (fields: Partial<BuffTimerPreferences>) => void;
  onSplit: () => void;
}

/** Takes room only while the player points at the stack or arranges it. */
export function TimerStackControls({
  stack,
  group,
  preferences: { layout },
  arranging,
  change,
  onSplit,
}: TimerStackControlsProps) {
  const label = TIMER_GROUP_LABELS[group];
  // Lower case for use inside a sentence: "Buffs" gives "Smaller buffs icons".
  const icons = label.toLowerCase();
  // The size also disables the buttons: "Smaller" at the minimum or below, "Bigger" at the maximum
  // or above.
  const { flow, iconSize } = layout.styles[group];
  // Starts from the layout of this render and passes on just the fields to change, so a press on
  // "Bigger" names `iconSize` and leaves `flow` out.
  const setStyle = (style: Partial<TimerStyle>) =>
    change({ layout: withTimerStyle(layout, group, style) });

  return (
    <div
      role="toolbar"
      aria-label={`${label} controls`}
      className={cn(
        'flex shrink-0 items-center rounded-sm',
        // Out of sight it can still take the focus, and the keyboard brings it out.
        arranging
          ? 'mt-1 px-1'
          : 'sr-only group-hovered:not-sr-only group-hovered:mt-1 group-hovered:px-1',
      )}
      style={{ background: OVERLAY_SOLID_SURFACE }}
    >
      <span className="px-1 font-semibold text-2xs">{label}</span>
      <StripButton
        label={`Smaller ${icons} icons`}
        disabled={iconSize <= TIMER_ICON_SIZE.min}
        onClick={() => setStyle({ iconSize: steppedIconSize(iconSize, -1) })}
      >
        <Minus />
      </StripButton>
      <StripButton
        label={`Bigger ${icons} icons`}
        disabled={iconSize >= TIMER_ICON_SIZE.max}
        onClick={() => setStyle({ iconSize: steppedIconSize(iconSize, 1) })}
      >
        <Plus />
      </StripButton>
      {flow === 'row' ? (
        <StripButton label="Run icons top to bottom" onClick={() => setStyle({ flow: 'column' })}>
          <MoveVertical />
        </StripButton>
      ) : (
        <StripButton label="Run icons left to right" onClick={() => setStyle({ flow: 'row' })}>
          <MoveHorizontal />
        </StripButton>
      )}
      {stack.groups.length > 1 && (
        <StripButton label={`Split ${icons} into their own stack`} onClick={onSplit}>
          <Split />
        </StripButton>
      )}
      {!arranging && (
        <StripButton
          label="Arrange: move, size and join stacks"
          onClick={() => window.bvOverlay.arrangeTimers(true)}
        >
          <LayoutDashboard />
        </StripButton>
      )}
      <StripButton
        label="Buffs and cooldowns settings"
        onClick={() => showOverlayDialog({ tab: 'settings', category: 'buffs' })}
      >
        <Settings />
      </StripButton>
      {arranging && (
        <button
          type="button"
          className="mx-1 rounded-sm bg-primary px-1.5 font-semibold text-2xs text-primary-foreground leading-4 hover:bg-primary-hover"
          onClick={() => window.bvOverlay.arrangeTimers(false)}
        >
          Done
        </button>
      )}
    </div>
  );
}
