import { Expand, Globe, Minus, Plus } from 'lucide-react';
import {
  type FocusEvent,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { Tip } from '../../ui/flat/tooltip';
import { type MapPin, Pin, PinGroup } from './guild-map-pins';
import { useMapView } from './map-flight';
import {
  clampView,
  type MapFrame,
  type MapPoint,
  type MapTile,
  pinGroups,
  pointAt,
  viewApart,
  viewAround,
  visibleTiles,
  worldView,
  zoneAt,
} from './map-places';

const WHEEL_ZOOM = 0.0018;
/** A pinch on a touchpad arrives as small turns of the wheel with Ctrl held. */
const PINCH_ZOOM = 6 * WHEEL_ZOOM;
const TOWN_WIDTH = 20_000;
const CLICK_SLOP = 4;
const KEY_PAN = 80;
const KEY_ZOOM = 1.5;
const BUTTON_ZOOM = 1.6;
const DOUBLE_CLICK_ZOOM = 2;

const PAN_KEYS: Readonly<Record<string, [dx: number, dy: number]>> = {
  ArrowLeft: [-KEY_PAN, 0],
  ArrowRight: [KEY_PAN, 0],
  ArrowUp: [0, -KEY_PAN],
  ArrowDown: [0, KEY_PAN],
};
const ZOOM_KEYS: Readonly<Record<string, number>> = {
  '+': KEY_ZOOM,
  '=': KEY_ZOOM,
  '-': 1 / KEY_ZOOM,
};

export interface GuildMapHandle {
  /** Flies to a member, near enough to tell the streets of a town apart. */
  focus: (id: string) => void;
}

type GuildMapProps = {
  ref?: Ref<GuildMapHandle>;
  pins: readonly MapPin[];
  /** Where all members are, also those that aren't shown. */
  everyone: readonly MapPoint[];
  selectedId: string | null;
  onSelect: (id: string | null) => void;
};

export function GuildMap({ ref, pins, everyone, selectedId, onSelect }: GuildMapProps) {
  const area = useRef<HTMLDivElement>(null);
  const drag = useRef<{ x: number; y: number; moved: boolean } | null>(null);
  /** The first member of a crowd that was opened: the focus of the crowd's button is for it. */
  const opened = useRef<string | null>(null);
  const [frame, setFrame] = useState<MapFrame | null>(null);
  const [hoverZone, setHoverZone] = useState<string | null>(null);
  const { view, pan, zoom, flyTo } = useMapView(frame, everyone);

  function placeOf({ clientX, clientY }: { clientX: number; clientY: number }) {
    const { left, top } = area.current!.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  const measure = useEffectEvent(({ width, height }: MapFrame) => {
    if (frame?.width !== width || frame.height !== height) setFrame({ width, height });
  });
  const turnWheel = useEffectEvent((event: WheelEvent) => {
    event.preventDefault();
    const speed = event.ctrlKey ? PINCH_ZOOM : WHEEL_ZOOM;
    zoom(Math.exp(-event.deltaY * speed), placeOf(event));
  });
  useEffect(() => {
    const element = area.current!;
    const onWheel = (event: WheelEvent) => turnWheel(event);
    const observer = new ResizeObserver(() => {
      measure({ width: element.clientWidth, height: element.clientHeight });
    });
    observer.observe(element);
    // React's own listeners can't keep the page from scrolling.
    element.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      observer.disconnect();
      element.removeEventListener('wheel', onWheel);
    };
  }, []);

  function focus(id: string) {
    const pin = pins.find((candidate) => candidate.id === id);
    if (!pin || !view) return;
    const width = Math.max(view.width, TOWN_WIDTH);
    flyTo((space) => clampView({ center: pin.point, width }, space));
  }
  useImperativeHandle(ref, () => ({ focus }));

  /** Who is selected stands alone, so one press after another shows each of a crowd. */
  function selectNext(crowd: readonly MapPin[]) {
    const last = pins.findIndex(({ id }) => id === selectedId);
    const next = crowd.find((pin) => pins.indexOf(pin) > last) ?? crowd[0]!;
    opened.current = next.id;
    onSelect(next.id);
    focus(next.id);
  }

  const showEveryone = () => flyTo((space) => viewAround(everyone, space));

  function press(event: PointerEvent<HTMLElement>) {
    if (event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { ...placeOf(event), moved: false };
  }

  function move(event: PointerEvent) {
    const { x, y } = placeOf(event);
    const held = drag.current;
    if (!held) {
      if (view && frame) setHoverZone(zoneAt(pointAt(x, y, view, frame)));
      return;
    }
    const [dx, dy] = [x - held.x, y - held.y];
    if (!held.moved && Math.hypot(dx, dy) < CLICK_SLOP) return;
    drag.current = { x, y, moved: true };
    pan(-dx, -dy);
  }

  function release() {
    if (drag.current?.moved === false) onSelect(null);
    drag.current = null;
  }

  function pressKey(event: KeyboardEvent) {
    const { key, ctrlKey, metaKey } = event;
    // The app's own zoom has the same keys.
    if (ctrlKey || metaKey) return;
    const by = PAN_KEYS[key];
    const factor = ZOOM_KEYS[key];
    if (by) pan(...by);
    else if (factor) zoom(factor);
    else if (key === '0') showEveryone();
    else if (key === 'Escape') onSelect(null);
    else return;
    event.preventDefault();
  }

  /** The keyboard also reaches members far outside of the frame. */
  function showFocused({ target, relatedTarget }: FocusEvent) {
    // A crowd that opens gives its focus away while the map is on its way there.
    const isOnItsWay = opened.current !== null && !relatedTarget;
    if (!frame || isOnItsWay || !target.matches(':focus-visible')) return;
    const { left, top, width, height } = target.getBoundingClientRect();
    const { x, y } = placeOf({ clientX: left + width / 2, clientY: top + height / 2 });
    const isOutside = x < 0 || y < 0 || x > frame.width || y > frame.height;
    if (isOutside) pan(x - frame.width / 2, y - frame.height / 2);
  }

  const markers =
    view && frame ? pinGroups(pins, view, frame, ({ id, mine }) => mine || id === selectedId) : [];
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears where the focus goes
    <div
      ref={area}
      className="relative isolate size-full overflow-clip rounded-2xl bg-deep"
      onFocus={showFocused}
    >
      <div
        role="application"
        aria-label="Guild map. Drag to move, scroll to zoom, arrow keys to pan, plus and minus to zoom, 0 to show everyone."
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it takes the keys
        tabIndex={0}
        // The map's pictures would hide an outline of its own.
        className="absolute inset-0 cursor-grab touch-none select-none overflow-hidden rounded-2xl outline-none after:pointer-events-none after:absolute after:inset-0 after:rounded-2xl active:cursor-grabbing focus-visible:after:outline-2 focus-visible:after:outline-ring focus-visible:after:-outline-offset-2"
        onPointerDown={press}
        onPointerMove={move}
        onPointerUp={release}
        onPointerCancel={() => {
          drag.current = null;
        }}
        onPointerLeave={() => setHoverZone(null)}
        onDoubleClick={(event) => zoom(DOUBLE_CLICK_ZOOM, placeOf(event))}
        onKeyDown={pressKey}
      >
        {view &&
          frame &&
          visibleTiles(view, frame).tiles.map((tile) => <Tile key={tile.key} tile={tile} />)}
      </div>
      {markers.map(({ x, y, pins: members }) => {
        const [first] = members;
        if (!first) return null;
        if (members.length === 1) {
          return (
            <Pin
              key={first.id}
              pin={first}
              x={x}
              y={y}
              selected={first.id === selectedId}
              opened={opened}
              onSelect={onSelect}
            />
          );
        }
        const apart = viewApart(members, frame!);
        return (
          <PinGroup
            key={first.id}
            pins={members}
            x={x}
            y={y}
            parts={apart !== null}
            onOpen={() => {
              if (!apart) return selectNext(members);
              opened.current = first.id;
              flyTo(() => apart);
            }}
          />
        );
      })}
      {hoverZone && (
        <p className="pointer-events-none absolute top-3 left-3 z-4 rounded-md bg-deep/85 px-2 py-1 font-medium text-xs">
          {hoverZone}
        </p>
      )}
      <div className="absolute right-3 bottom-3 z-4 flex flex-col gap-1">
        <MapButton label="Zoom in" onClick={() => zoom(BUTTON_ZOOM)}>
          <Plus aria-hidden className="size-4" />
        </MapButton>
        <MapButton label="Zoom out" onClick={() => zoom(1 / BUTTON_ZOOM)}>
          <Minus aria-hidden className="size-4" />
        </MapButton>
        <MapButton label="Show everyone" disabled={everyone.length === 0} onClick={showEveryone}>
          <Expand aria-hidden className="size-4" />
        </MapButton>
        <MapButton label="Whole world" onClick={() => flyTo(worldView)}>
          <Globe aria-hidden className="size-4" />
        </MapButton>
      </div>
      <p className="pointer-events-none absolute right-14 bottom-2 left-3 z-4 text-[0.625rem] text-white/70 [text-shadow:0_1px_2px_black]">
        Map from OpenMap · Art © Blizzard Entertainment
      </p>
    </div>
  );
}

/** Overlaps its neighbours by a hair, so that no seam shows. */
const OVERLAP = 0.5;

export function Tile({ tile: { src, x, y, size } }: { tile: MapTile }) {
  return (
    <img
      src={src}
      alt=""
      draggable={false}
      decoding="async"
      className="pointer-events-none absolute top-0 left-0 max-w-none"
      style={{
        width: size + OVERLAP,
        height: size + OVERLAP,
        transform: `translate(${x}px, ${y}px)`,
      }}
    />
  );
}

type MapButtonProps = {
  label: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
};

export function MapButton({ label, disabled = false, onClick, children }: MapButtonProps) {
  return (
    <Tip content={label} side="left">
      <button
        type="button"
        aria-label={label}
        disabled={disabled}
        className="grid size-8 place-items-center rounded-lg border bg-card transition-colors hover:bg-control-hover disabled:pointer-events-none disabled:text-faint"
        onClick={onClick}
      >
        {children}
      </button>
    </Tip>
  );
}
