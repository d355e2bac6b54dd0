import {
  type CSSProperties,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import type { DisplayRect } from '@/shared/overlay/overlay';
import { scaledSize } from '@/shared/overlay/overlay-appearance';
import { viewportDisplays } from '@/shared/overlay/overlay-displays';
import {
  countingDown,
  type OwnTimers,
  TIMER_GROUPS,
  type TimerGroup,
} from '@/shared/readings/aion2-own-timers';
import { useBuffTimerPreferences } from '../aion2/buff-timers/buff-timer-preferences';
import { useOwnTimers } from '../aion2/buff-timers/own-timers-feed';
import { shownTimers, TIMER_GROUP_SWITCH } from '../aion2/buff-timers/shown-timers';
import {
  defaultTimerStackPoint,
  joinedTimerLayout,
  snappedPlacement,
  type TimerStack,
  timerStackHosts,
  unionCorner,
} from '../aion2/buff-timers/timer-layout';
import { sampleTimerLabels, sampleTurn } from '../aion2/buff-timers/timer-samples';
import {
  otherTimerStacks,
  publishTimerStackPlace,
  readTimerStackPlaces,
  splitTimerStack,
  TIMER_STACK_PLACES_KEY,
  type TimerStackPlace,
  timerDisplay,
  timerStackPlacementKey,
  timerStackPosition,
} from '../aion2/buff-timers/timer-stack-places';
import { TIMER_GROUP_MARK, TimerStackView } from '../aion2/buff-timers/timer-stack-view';
import { useCombatCatalog } from '../aion2/meter/use-combat-catalog';
import type { Point } from '../hud/hud-geometry';
import { currentViewport, useOverlayStatus, widgetRect } from '../hud/overlay-state';
import { useHudPlacement } from '../hud/use-hud-placement';
import { useOverlayScale } from '../hud/use-overlay-appearance';
import { HOVER_GROUP } from '../hud/widget-options';
import { cn } from '../ui/cn';
import { followSize } from '../ui/hooks/follow-size';
import { subscribeStorage } from '../ui/hooks/stored-value';
import { together } from '../ui/hooks/together';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { subscribeSecond } from '../ui/hooks/use-overlay-second';
import { never } from '../ui/hooks/use-store';
import { TimerStackControls } from './timer-stack-controls';

/** Grows by one with each timer that ends. */
function endedTimers(timers: OwnTimers | null, now: number) {
  if (!timers) return 0;
  const effects = timers.effects.filter(({ endsAt }) => endsAt !== null && endsAt <= now);
  return effects.length + timers.cooldowns.filter(({ readyAt }) => readyAt <= now).length;
}

/** The time now. The view is drawn anew when icons come or go; their times go on without that. */
function useIconsTime(timers: OwnTimers | null, arranging: boolean) {
  const ticking = arranging || countingDown(timers, Date.now());
  useSyncExternalStore(ticking ? subscribeSecond : never, () =>
    arranging ? sampleTurn(Date.now()) : endedTimers(timers, Date.now()),
  );
  return Date.now();
}

/** Where a stack is drawn, without the controls below it. */
export function stackPlace(stack: HTMLElement, at: Point, scale: number): TimerStackPlace {
  const { offsetWidth: width, offsetHeight: height } = stack;
  const groups: TimerStackPlace['groups'] = {};
  for (const group of TIMER_GROUPS) {
    const section = stack.querySelector<HTMLElement>(`:scope > [${TIMER_GROUP_MARK}="${group}"]`);
    if (!section) continue;
    groups[group] = {
      x: at.x + Math.round(section.offsetLeft * scale),
      y: at.y + Math.round(section.offsetTop * scale),
    };
  }
  return { x: at.x, y: at.y, ...scaledSize({ width, height }, scale), groups };
}

/** Lets the other stacks snap to this one for as long as it is drawn. */
function usePublishedPlace(host: TimerGroup, stack: HTMLElement | null, scale: number) {
  useLayoutEffect(() => {
    const forget = () => publishTimerStackPlace(host, null);
    function publish() {
      const at = widgetRect.current();
      publishTimerStackPlace(host, at && stack && stackPlace(stack, at, scale));
    }
    const stopStorage = subscribeStorage((key) => key === TIMER_STACK_PLACES_KEY && publish());
    publish();
    if (!stack) return stopStorage;
    window.addEventListener('pagehide', forget);
    return together([
      stopStorage,
      followSize(stack, publish),
      widgetRect.subscribe(publish),
      () => window.removeEventListener('pagehide', forget),
      forget,
    ]);
  }, [host, stack, scale]);
}

interface FloatingTimerStackProps {
  host: TimerGroup;
  stack: TimerStack;
}

/** A stack over the game, which the player can arrange with the others. */
export function FloatingTimerStack({ host, stack }: FloatingTimerStackProps) {
  const { preferences, change } = useBuffTimerPreferences();
  const { layout } = preferences;
  const { timersArranging: arranging } = useOverlayStatus();
  const { timers, seen } = useOwnTimers();
  const catalog = useCombatCatalog();
  const now = useIconsTime(timers, arranging);
  const shown = shownTimers(timers, now, catalog, preferences);
  const visible = stack.groups.some(
    (group) => preferences[TIMER_GROUP_SWITCH[group]] && (arranging || shown[group].length > 0),
  );
  const samples = useMemo(() => {
    const labels = (group: TimerGroup) =>
      arranging ? sampleTimerLabels(group, seen, catalog) : [];
    return { buffs: labels('buffs'), debuffs: labels('debuffs'), cooldowns: labels('cooldowns') };
  }, [arranging, seen, catalog]);

  const [element, setElement] = useState<HTMLElement | null>(null);
  const [entered, setEntered] = useState(host);
  const [position] = useState(() => timerStackPosition(host));
  const scale = useOverlayScale('meter');
  const placement = useHudPlacement({
    widget: host,
    position,
    visible,
    surface: 'meter',
    // Without the controls, which come and go below the icons.
    defaultPoint: (display, size) =>
      defaultTimerStackPoint(
        host,
        display,
        element ? stackPlace(element, { x: 0, y: 0 }, scale) : size,
      ),
    positionLocked: !arranging,
    snap: (rect) => snapped(rect).point,
    // Where the compositor drags the window, this page doesn't know where it was dropped.
    onDragEnd: window.bvOverlay.compositorPlacement ? undefined : joinTouched,
  });
  const { maxSize } = placement;
  usePublishedPlace(host, element, scale);

  function snapped(rect: DisplayRect) {
    const moving = element ? stackPlace(element, rect, scale) : rect;
    const others = otherTimerStacks(readTimerStackPlaces(), layout, host);
    const displays = viewportDisplays(currentViewport());
    return { moving, others, ...snappedPlacement(moving, others, displays) };
  }

  function joinTouched(rect: DisplayRect) {
    const { moving, others, touching } = snapped(rect);
    const touched = others.find(({ group }) => group === touching?.group);
    if (!touching || !touched) return;
    const joined = joinedTimerLayout(layout, host, touched.group, touching.side);
    if (!joined) return;
    const corner = unionCorner(moving, touched.rect);
    if (timerStackHosts(joined).includes(host)) placement.moveTo(corner);
    else timerStackPosition(touched.group).save(corner, timerDisplay());
    change({ layout: joined });
  }

  function moveToSaved() {
    const point = placement.rect && position.saved(timerDisplay());
    if (point) placement.moveTo(point);
  }

  const acting = stack.groups.includes(entered) ? entered : host;
  function split() {
    splitTimerStack(layout, acting, (parted) => {
      // No event tells this window of the place that it was given.
      moveToSaved();
      change({ layout: parted });
    });
  }

  const followPosition = useEffectEvent((key: string | null) => {
    if (key === timerStackPlacementKey(host)) moveToSaved();
  });
  useMountEffect(() => subscribeStorage((key) => followPosition(key)));

  if (!visible) return null;
  return (
    <section
      ref={placement.ref}
      {...(arranging && placement.dragHandlers)}
      {...{ [HOVER_GROUP]: '' }}
      aria-label="Buffs and cooldowns"
      data-dense-type=""
      className={cn(
        'fixed top-0 left-0 flex w-max flex-col items-start overflow-hidden text-foreground',
        arranging && 'cursor-grab active:cursor-grabbing',
      )}
      style={
        {
          zoom: scale,
          maxWidth: maxSize.width,
          maxHeight: maxSize.height,
          '--stack-room': `${maxSize.height}px`,
        } as CSSProperties
      }
    >
      <TimerStackView
        ref={setElement}
        stack={stack}
        styles={layout.styles}
        shown={shown}
        now={now}
        catalog={catalog}
        preferences={preferences}
        arranging={arranging}
        samples={samples}
        onGroupEnter={setEntered}
      />
      <TimerStackControls
        stack={stack}
        group={acting}
        preferences={preferences}
        arranging={arranging}
        change={change}
        onSplit={split}
      />
    </section>
  );
}
