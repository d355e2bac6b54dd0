import { type CSSProperties, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import type { Point } from '../../hud/hud-geometry';
import { OverlayPresence, useOverlayStatus } from '../../hud/overlay-state';
import { holdPointer, releasePointerHold } from '../../hud/pointer-capture';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import { usePointerRest } from '../../hud/use-pointer-rest';
import type { DashboardActivity } from '../../player/dashboard-utils';
import { useFollowedCharacter } from '../../player/followed-character';
import { cn } from '../../ui/cn';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { AlertArrangeActions } from './alert-actions';
import { AlertCard, HiddenCubeAlertCard, TimerAlertCard } from './alert-card';
import { AlertCardFrame } from './alert-card-frame';
import {
  clearAll,
  dropCards,
  HIDDEN_CUBE_ALERT_CATEGORY,
  release,
  TIMER_ALERT_CATEGORY,
  useAlertFeed,
} from './alert-feed';
import { ARRANGE_SAMPLE, sizeSample, useSizeSample } from './alert-samples';
import {
  type AlertPlacement,
  DEFAULT_OFFSET,
  droppedAlertPlacement,
  type StackBox,
  samePlacement,
} from './alert-stack-placement';
import { tellUnseen } from './announce-alerts';

const STACK_WIDTH = 316;
/** Between the stack and the far edges of the screen. */
const SIDE_ROOM = 48;
const END_ROOM = 24;
const DRAG_THRESHOLD_PX = 4;
const LEAVE_FALLBACK_MS = 700;

interface Drag {
  handle: Element;
  pointerId: number;
  from: Point;
  box: StackBox;
  travel: Point;
  moved: boolean;
}

/** The stack where the player has dropped it, or drags it to at this moment. */
function useDraggedPlacement(saved: AlertPlacement) {
  const stack = useRef<HTMLElement>(null);
  const [dropped, setDropped] = useState<AlertPlacement | null>(null);
  const [drag, setDrag] = useState<Drag | null>(null);
  /** Events can come before the page is drawn without the drag that they have ended. */
  const ended = useRef<Drag | null>(null);
  const swallowing = useRef(false);
  if (dropped && samePlacement(dropped, saved)) setDropped(null);

  function drop({ box, travel }: Drag) {
    const { innerWidth: width, innerHeight: height } = window;
    const placement = droppedAlertPlacement(
      { ...box, left: box.left + travel.x, top: box.top + travel.y },
      { width, height },
    );
    setDropped(placement);
    window.bvOverlay.updateSettings(placement).catch(() => setDropped(null));
  }

  function end() {
    if (!drag || drag === ended.current) return;
    ended.current = drag;
    setDrag(null);
    if (drag.moved) drop(drag);
  }
  usePointerRest(() => {
    if (drag?.moved) drag.handle.releasePointerCapture(drag.pointerId);
    end();
  });

  const forgetPress = () => setDrag((current) => (current?.moved ? current : null));
  const handlers = {
    onPointerDown({ currentTarget, button, pointerId, clientX: x, clientY: y }: PointerEvent) {
      if (button !== 0 || !stack.current) return;
      const { left, top, width, height } = stack.current.getBoundingClientRect();
      const box = { left, top, width, height };
      const from = { x, y };
      const travel = { x: 0, y: 0 };
      setDrag({ handle: currentTarget, pointerId, from, box, travel, moved: false });
    },
    onPointerMove({ pointerId, buttons, clientX, clientY }: PointerEvent) {
      if (drag?.pointerId !== pointerId || drag === ended.current) return;
      const travel = { x: clientX - drag.from.x, y: clientY - drag.from.y };
      if (!drag.moved) {
        const travelled = Math.hypot(travel.x, travel.y) > DRAG_THRESHOLD_PX;
        if ((buttons & 1) === 0 || !travelled) return;
        drag.handle.setPointerCapture(pointerId);
      }
      setDrag({ ...drag, travel, moved: true });
    },
    onPointerUp: forgetPress,
    onPointerCancel: forgetPress,
    onPointerLeave: forgetPress,
    onLostPointerCapture() {
      if (!drag?.moved) return;
      end();
      // The release is no press of what lies under the pointer.
      swallowing.current = true;
      setTimeout(() => {
        swallowing.current = false;
      });
    },
    onClickCapture(event: { stopPropagation(): void; preventDefault(): void }) {
      if (!swallowing.current) return;
      event.stopPropagation();
      event.preventDefault();
    },
  };

  return {
    stack,
    handlers,
    placement: dropped ?? saved,
    moving: drag?.moved ? drag : null,
    forget: () => drag && setDrag(null),
  };
}

interface AlertStackProps {
  activities: readonly DashboardActivity[];
}

/** The newest alerts, in one corner of the screen. */
export function AlertStack({ activities }: AlertStackProps) {
  const followedCharacterId = useFollowedCharacter()?.characterId;
  const { settings, alertsArranging } = useOverlayStatus();
  const { shown, waiting } = useAlertFeed();
  const scale = useOverlayScale('alerts');
  const sampling = useSizeSample(scale) && shown.length === 0 && !alertsArranging;
  const { stack, handlers, placement, moving, forget } = useDraggedPlacement(settings);
  const { alertPosition, alertOffset } = placement;
  useMountEffect(() => dropCards);

  if (shown.length === 0 && !sampling && !alertsArranging) {
    forget();
    return null;
  }

  const atTop = alertPosition.startsWith('top');
  const side = alertPosition.endsWith('left') ? 'left' : 'right';
  const offset = alertOffset ?? DEFAULT_OFFSET[alertPosition];
  // More than half a display away is a place from a larger one, and may lie outside of this one.
  const [x, y] = [`min(${offset.x}px, 50vw)`, `min(${offset.y}px, 50vh)`];
  const where: CSSProperties = moving
    ? { left: moving.box.left + moving.travel.x, top: moving.box.top + moving.travel.y }
    : { [side]: x, [atTop ? 'top' : 'bottom']: y };
  const flow = cn('flex', atTop ? 'flex-col' : 'flex-col-reverse');
  const pending = shown.filter(({ leaving }) => !leaving).length + waiting.length;

  function activityOf({ destination, scopeCharacterId }: OverlayAlert) {
    const own = scopeCharacterId === null || scopeCharacterId === followedCharacterId;
    if (!own || !destination.activityId) return null;
    return activities.find(({ id }) => id === destination.activityId) ?? null;
  }

  function card(alert: OverlayAlert) {
    if (alert.preview) return null;
    if (alert.category === TIMER_ALERT_CATEGORY) return <TimerAlertCard alert={alert} />;
    if (alert.category === HIDDEN_CUBE_ALERT_CATEGORY) return <HiddenCubeAlertCard alert={alert} />;
    return <AlertCard alert={alert} activity={activityOf(alert)} />;
  }

  return (
    <section
      ref={stack}
      aria-label="Brevane alerts"
      aria-live="polite"
      data-side={side}
      className={cn('pointer-events-none fixed', flow)}
      style={
        {
          ...where,
          width: `min(${STACK_WIDTH * scale}px, 100vw - ${SIDE_ROOM * scale}px)`,
          maxHeight: `calc(100vh - ${y} - ${END_ROOM}px)`,
          '--slide': side === 'left' ? '-12px' : '12px',
        } as CSSProperties
      }
    >
      <OverlayPresence />
      {moving && <HoldPointerWhileDragging />}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this */}
      <div
        role="group"
        aria-label="Alert cards"
        data-alert-cards=""
        {...(!sampling && { ...handlers, tabIndex: 0, 'data-overlay-hit': '' })}
        className={cn(
          'min-h-0 overflow-y-auto overscroll-contain [scrollbar-width:none]',
          flow,
          !sampling && 'pointer-events-auto',
          moving && 'cursor-grabbing select-none',
        )}
        style={{ zoom: scale }}
      >
        {alertsArranging && (
          <Slot side={side}>
            <AlertCardFrame alert={ARRANGE_SAMPLE} actionable>
              <AlertArrangeActions moved={alertOffset !== null} />
            </AlertCardFrame>
          </Slot>
        )}
        {sampling && (
          <Slot side={side}>
            <AlertCardFrame alert={sizeSample(scale)} actionable={false} />
          </Slot>
        )}
        {shown.map((alert) => (
          <Slot key={alert.id} side={side} leaving={alert.leaving ? alert.id : undefined}>
            <TellIfUnseen alert={alert} />
            {card(alert)}
          </Slot>
        ))}
      </div>
      {pending > 1 && (
        <div
          className={cn(
            'flex shrink-0 items-center gap-1 px-2 py-1 text-foreground text-xs',
            side === 'right' && 'justify-end',
          )}
          style={{ zoom: scale }}
        >
          <button
            type="button"
            data-overlay-hit=""
            className="pointer-events-auto rounded-md bg-black/55 px-2 py-0.5 font-medium hover:bg-black/75"
            onClick={clearAll}
          >
            Clear all
          </button>
          {waiting.length > 0 && (
            <span className="rounded-md bg-black/55 px-2 py-0.5">+{waiting.length} more</span>
          )}
        </div>
      )}
    </section>
  );
}

interface SlotProps {
  side: 'left' | 'right';
  /** The alert that is on its way out. */
  leaving?: string;
  children: ReactNode;
}

/** Makes room for a card, and takes it back when the card has left. */
function Slot({ side, leaving, children }: SlotProps) {
  return (
    <div
      data-leaving={leaving === undefined ? undefined : ''}
      className={cn(
        'flex shrink-0 overflow-y-clip [interpolate-size:allow-keywords] transition-[height] duration-280 ease-out starting:h-0',
        'data-leaving:h-0 data-leaving:delay-110 data-leaving:duration-220',
        side === 'right' && 'justify-end',
      )}
      onTransitionEnd={({ target, currentTarget, propertyName }) => {
        if (leaving !== undefined && target === currentTarget && propertyName === 'height')
          release(leaving);
      }}
    >
      {leaving !== undefined && <ReleaseIfStuck id={leaving} />}
      <div
        className={cn(
          'pointer-events-auto min-w-0 px-2 py-1 transition-[opacity,translate] delay-40 duration-320 ease-out',
          'starting:translate-x-[calc(var(--slide)*var(--bv-motion))] starting:opacity-0',
          'in-data-leaving:translate-x-[calc(var(--slide)*var(--bv-motion)/2)] in-data-leaving:opacity-0 in-data-leaving:delay-0 in-data-leaving:duration-160',
        )}
      >
        {children}
      </div>
    </div>
  );
}

function TellIfUnseen({ alert }: { alert: OverlayAlert }) {
  useMountEffect(() => void tellUnseen(alert));
  return null;
}

/** A hidden page never ends its transitions. */
function ReleaseIfStuck({ id }: { id: string }) {
  useMountEffect(() => {
    const timer = setTimeout(release, LEAVE_FALLBACK_MS, id);
    return () => clearTimeout(timer);
  });
  return null;
}

function HoldPointerWhileDragging() {
  useMountEffect(() => {
    holdPointer(true);
    return releasePointerHold;
  });
  return null;
}
