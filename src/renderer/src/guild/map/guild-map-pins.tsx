import { memo, type ReactNode, type RefObject } from 'react';
import { cn } from '../../ui/cn';
import { Tip, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/flat/tooltip';
import { Picture } from '../../ui/picture';
import type { MapPoint } from './map-places';

/** A member on the map. */
export interface MapPin {
  /** Of the character. */
  id: string;
  name: string;
  point: MapPoint;
  zone: string;
  /** How long ago it was seen there. */
  seen: string;
  recent: boolean;
  /** Of its class. */
  color: string | null;
  icon: string | null;
  mine: boolean;
  characterClass: string | null;
}

const NAMED_PINS = 6;

const MARKER =
  'absolute grid -translate-x-1/2 -translate-y-1/2 place-items-center rounded-full outline-white outline-offset-2';

/** Moves with the map; what stands there needs no new drawing for that. */
function Place({ x, y, raised, children }: PlaceProps) {
  return (
    <div
      className={cn('absolute top-0 left-0', raised ? 'z-3' : 'z-1 hover:z-2')}
      style={{ transform: `translate(${x}px, ${y}px)` }}
    >
      {children}
    </div>
  );
}

type PlaceProps = { x: number; y: number; raised?: boolean; children: ReactNode };

type PinProps = {
  pin: MapPin;
  x: number;
  y: number;
  selected: boolean;
  /** Whose pin takes the focus that went with the crowd around it. */
  opened: RefObject<string | null>;
  onSelect: (id: string) => void;
};

export function Pin({ x, y, ...marker }: PinProps) {
  return (
    <Place x={x} y={y} raised={marker.selected}>
      <PinMarker {...marker} />
    </Place>
  );
}

const PinMarker = memo(function PinMarker({
  pin,
  selected,
  opened,
  onSelect,
}: Omit<PinProps, 'x' | 'y'>) {
  const { id, name, zone, seen, recent, color, icon, mine } = pin;
  const ring = recent ? 'border-black/70' : 'border-dashed border-white/60';
  return (
    <>
      <Tooltip disabled={selected}>
        <TooltipTrigger
          ref={(button: HTMLElement | null) => {
            if (!button || opened.current !== id) return;
            if (document.activeElement === document.body) button.focus({ preventScroll: true });
            opened.current = null;
          }}
          aria-pressed={selected}
          aria-label={`${name}, ${zone}, seen ${seen.toLowerCase()}`}
          className={cn(
            MARKER,
            'overflow-hidden border-2 transition-[width,height]',
            selected ? 'size-7' : 'size-5 hover:size-6',
            mine ? 'border-white' : ring,
            !recent && !selected && 'opacity-70',
          )}
          style={{ backgroundColor: color ?? 'var(--color-faint)' }}
          onClick={() => onSelect(id)}
        >
          <Picture src={icon} className="size-full" />
        </TooltipTrigger>
        <TooltipContent side="top">
          <span className="font-semibold" style={{ color: color ?? undefined }}>
            {name}
            {mine && ' (you)'}
          </span>
          <span className="text-muted">
            {zone} · {seen}
          </span>
        </TooltipContent>
      </Tooltip>
      {selected && (
        <span className={cn(LABEL, 'top-4.5 -translate-x-1/2')}>
          {name} <span className="text-muted">{seen}</span>
        </span>
      )}
      {mine && !selected && <span className={cn(LABEL, 'left-4 -translate-y-1/2')}>You</span>}
    </>
  );
});

const LABEL =
  'pointer-events-none absolute whitespace-nowrap rounded-md bg-deep/85 px-1.5 py-0.5 font-medium text-xs';

interface PinGroupProps {
  pins: readonly MapPin[];
  x: number;
  y: number;
  /** Whether they stand apart from nearby. */
  parts: boolean;
  onOpen: () => void;
}

/** Several members at one place. */
export function PinGroup({ pins, x, y, parts, onOpen }: PinGroupProps) {
  const others = pins.length - NAMED_PINS;
  return (
    <Place x={x} y={y}>
      <Tip
        content={
          <>
            {pins.slice(0, NAMED_PINS).map(({ id, name, color }) => (
              <span key={id} className="font-semibold" style={{ color: color ?? undefined }}>
                {name}
              </span>
            ))}
            {others > 0 && <span>and {others} more</span>}
            {parts && <span className="text-muted">Click to zoom in</span>}
          </>
        }
      >
        <button
          type="button"
          aria-label={`${pins.length} guildmates here.${parts ? ' Zoom in to tell them apart.' : ''}`}
          className={cn(
            MARKER,
            'size-7 border-2 border-black/70 bg-foreground font-semibold text-background text-xs tabular-nums hover:bg-white',
          )}
          onClick={onOpen}
        >
          {pins.length}
        </button>
      </Tip>
    </Place>
  );
}
