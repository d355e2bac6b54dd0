import { ChevronDown, X } from 'lucide-react';
import { type PointerEvent, useRef, useState, useSyncExternalStore } from 'react';
import { OVERLAY_PANEL_SURFACE } from '@/shared/overlay/overlay-theme';
import type { ActivityParty } from '../../backend/functions/activities';
import { displayKey, type Point, storedPosition } from '../../hud/hud-geometry';
import { useOverlayClock } from '../../hud/overlay-clock';
import { OverlayPresence } from '../../hud/overlay-state';
import { closeParty, togglePartyCollapsed, usePartyCollapsed } from '../../hud/party-choices';
import { holdPointer, releasePointerHold } from '../../hud/pointer-capture';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import { useActivityDetails } from '../../player/activity-details';
import { type DashboardActivity, isLiveActivity } from '../../player/dashboard-utils';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { timeUntil } from '../../ui/time';
import { OverlayPartyMembers } from './party-members';

const WIDTH = 256;
/** Between the card and the edges of the screen. */
const MARGIN = 8;
/** What stays on the screen of a card at its bottom. */
const TITLE_ROOM = 80;
const DRAG_THRESHOLD_PX = 4;
const DEFAULT_POSITION: Point = { x: 24, y: 200 };

const cardPosition = storedPosition('bv-overlay:party-hud-position');

const stageSize = () => ({ width: window.innerWidth, height: window.innerHeight });

function followStageSize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

function onScreen({ x, y }: Point, scale: number): Point {
  const { width, height } = stageSize();
  return {
    x: Math.min(Math.max(x, MARGIN), width - WIDTH * scale - MARGIN),
    y: Math.min(Math.max(y, MARGIN), height - TITLE_ROOM * scale),
  };
}

interface Drag {
  from: Point;
  /** From the card's corner to where it was grabbed. */
  grab: Point;
  moved: boolean;
}

function useDraggedCard(scale: number) {
  const [wanted, setWanted] = useState(() => cardPosition.saved(stageSize()) ?? DEFAULT_POSITION);
  // The stage may move to a smaller display.
  useSyncExternalStore(followStageSize, () => displayKey(stageSize()));
  const position = onScreen(wanted, scale);
  const [drag, setDrag] = useState<Drag | null>(null);
  /** Where the last press has dragged the card; the page draws it there a little later. */
  const draggedTo = useRef<Point | null>(null);
  useMountEffect(() => releasePointerHold);

  const handlers = {
    onPointerDown({ button, currentTarget, pointerId, clientX: x, clientY: y }: PointerEvent) {
      if (button !== 0) return;
      currentTarget.setPointerCapture(pointerId);
      holdPointer(true);
      draggedTo.current = null;
      setDrag({ from: { x, y }, grab: { x: x - position.x, y: y - position.y }, moved: false });
    },
    onPointerMove({ clientX: x, clientY: y }: PointerEvent) {
      if (!drag) return;
      const travelled = Math.hypot(x - drag.from.x, y - drag.from.y) > DRAG_THRESHOLD_PX;
      if (!draggedTo.current && !travelled) return;
      draggedTo.current = { x: x - drag.grab.x, y: y - drag.grab.y };
      if (!drag.moved) setDrag({ ...drag, moved: true });
      setWanted(draggedTo.current);
    },
    onLostPointerCapture() {
      setDrag(null);
      holdPointer(false);
      if (draggedTo.current) cardPosition.save(onScreen(draggedTo.current, scale), stageSize());
    },
    /** The end of a drag is a click too; one by the keyboard has no detail. */
    onClick({ detail }: { detail: number }) {
      if (detail === 0 || !draggedTo.current) togglePartyCollapsed();
    },
  };
  return { position, moving: drag?.moved ?? false, handlers };
}

/** The followed character's party for an activity, as a small card over the game. */
export function PartyHud({ activity }: { activity: DashboardActivity }) {
  const now = useOverlayClock();
  const parties = useActivityDetails(activity.id).value?.parties ?? [];
  const party = parties.find(({ isActiveCharacterParty }) => isActiveCharacterParty);
  if (!party) return null;
  const place = `${parties.indexOf(party) + 1} of ${parties.length} parties`;
  return (
    <PartyHudCard
      key={party.id}
      party={party}
      place={parties.length > 1 ? place : null}
      activityName={activity.name}
      startsIn={isLiveActivity(activity, now) ? null : timeUntil(activity.scheduledAt, now)}
      onClose={() => closeParty(activity.id)}
    />
  );
}

interface PartyHudCardProps {
  party: ActivityParty;
  /** Null for an activity's only party. */
  place: string | null;
  activityName: string;
  /** Null once the activity runs. */
  startsIn: string | null;
  onClose: () => void;
}

function PartyHudCard({ party, place, activityName, startsIn, onClose }: PartyHudCardProps) {
  const collapsed = usePartyCollapsed();
  const scale = useOverlayScale('alerts');
  const { position, moving, handlers } = useDraggedCard(scale);
  return (
    <section
      aria-label={`Your party, ${party.name}`}
      data-hud-surface=""
      data-overlay-hit=""
      data-dense-type=""
      className={cn(
        'fixed overflow-hidden rounded-lg border border-white/10 text-foreground transition-shadow',
        moving ? 'shadow-[0_8px_24px_rgb(0_0_0/0.7)]' : 'shadow-[0_1px_4px_rgb(0_0_0/0.5)]',
      )}
      style={{
        zoom: scale,
        left: position.x / scale,
        top: position.y / scale,
        width: WIDTH,
        background: OVERLAY_PANEL_SURFACE,
      }}
    >
      <OverlayPresence />
      <header className="group/title relative">
        <button
          type="button"
          aria-expanded={!collapsed}
          aria-label={`${party.name}, ${collapsed ? 'show members' : 'collapse'}`}
          className={cn(
            'flex w-full touch-none flex-col py-1.5 pr-8 pl-2.5 text-left -outline-offset-2',
            moving ? 'cursor-grabbing' : 'cursor-grab',
          )}
          {...handlers}
        >
          <span className="flex max-w-full items-center gap-1.5 text-sm">
            <span className="truncate font-semibold">{party.name}</span>
            <span className="text-muted text-xs">{party.members.length}</span>
            <ChevronDown
              aria-hidden
              className={cn(
                'size-3.5 shrink-0 text-muted transition-[rotate]',
                collapsed && '-rotate-90',
              )}
            />
          </span>
          <span className="max-w-full truncate text-muted text-xs">
            {place && `${place} · `}
            {startsIn === null ? (
              <span className="font-medium text-success-text">Live now</span>
            ) : (
              `In ${startsIn}`
            )}
            {` · ${activityName}`}
          </span>
        </button>
        <Tip content="Hide for this activity">
          <button
            type="button"
            aria-label="Hide party for this activity"
            className="absolute top-1 right-1 grid size-6 place-items-center rounded-sm text-muted opacity-0 transition-opacity hover:bg-control-hover hover:text-foreground focus-visible:opacity-100 group-hover/title:opacity-100"
            onClick={onClose}
          >
            <X aria-hidden className="size-3.5" />
          </button>
        </Tip>
      </header>
      <div
        inert={collapsed}
        className={cn(
          'grid transition-[grid-template-rows] duration-200 ease-out',
          collapsed ? 'grid-rows-[0fr]' : 'grid-rows-[1fr]',
        )}
      >
        <div className="min-h-0 overflow-hidden">
          <OverlayPartyMembers party={party} />
        </div>
      </div>
    </section>
  );
}
