import { useQuery } from '@tanstack/react-query';
import { MapPin } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import {
  type MapMarker,
  type MapRelease,
  type MapWorld,
  mapImageUrl,
} from '@/shared/readings/aion2-pet-map';
import { Choice } from '../../ui/dense-controls';
import { Button } from '../../ui/flat/button';
import { openMapCanvas } from './map-canvas';
import { type MapPoint, mapSize, pointsInWorld, spawnFrame, wholeMap } from './spawn-map-frame';

interface SpawnMapProps {
  /** What is on the map. */
  label: string;
  /** Picks its markers; as long as this stays the same, the release isn't searched again. */
  markers: (release: MapRelease) => MapMarker[];
}

/** Where in the game's worlds something is found. */
export function SpawnMap({ label, markers }: SpawnMapProps) {
  const map = useQuery({
    queryKey: ['aion2', 'pet-map'],
    queryFn: () => window.bvOverlay.ownPetMap(),
    staleTime: Number.POSITIVE_INFINITY,
    retry: 1,
    // Comparing tens of thousands of markers would cost more than drawing them.
    structuralSharing: false,
  });
  const release = map.data;
  const selected = useMemo(() => (release ? markers(release) : []), [release, markers]);
  if (release) return <ReleaseMap release={release} label={label} markers={selected} />;
  if (!map.isError) {
    return (
      <p role="status" className="text-muted text-xs">
        Loading map…
      </p>
    );
  }
  return (
    <p role="alert" className="flex items-center gap-2 text-xs">
      Map unavailable.{' '}
      <Button size="sm" onClick={() => void map.refetch()}>
        Retry
      </Button>
    </p>
  );
}

/** A new one with each press: that also brings back a map that was dragged away. */
type Zoom = { to: 'spawns' | 'whole' };

const ZOOMS = [
  { value: 'spawns', label: 'Spawns', title: 'Zoom to the spawns' },
  { value: 'whole', label: 'Whole map', title: 'Show the whole map' },
] as const;

interface ReleaseMapProps {
  release: MapRelease;
  label: string;
  markers: readonly MapMarker[];
}

export function ReleaseMap({ release, label, markers }: ReleaseMapProps) {
  const [chosen, setChosen] = useState<string | null>(null);
  const [zoom, setZoom] = useState<Zoom>({ to: 'spawns' });
  const [imageFailed, setImageFailed] = useState(false);
  const spawnWorlds = useMemo(() => new Set(markers.map(({ worldId }) => worldId)), [markers]);
  const [first] = spawnWorlds;
  const shown = chosen !== null && spawnWorlds.has(chosen) ? chosen : first;
  const world = release.worlds.find(({ id }) => id === shown);
  const points = useMemo(() => (world ? pointsInWorld(world, markers) : []), [world, markers]);

  if (!world) {
    return (
      <div className="flex flex-col items-center gap-2 py-6 text-muted text-xs">
        <MapPin aria-hidden className="size-5" />
        No spawn points on our maps for this.
      </div>
    );
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2 text-xs">
        {spawnWorlds.size > 1 ? (
          <Choice
            label="Map"
            value={world.id}
            options={release.worlds
              .filter(({ id }) => spawnWorlds.has(id))
              .map(({ id, name }) => ({ value: id, label: name, title: name }))}
            onChange={(id) => {
              setChosen(id);
              setImageFailed(false);
            }}
          />
        ) : (
          <span>
            {world.name} · {points.length} spawns
          </span>
        )}
        <Choice label="Zoom" value={zoom.to} options={ZOOMS} onChange={(to) => setZoom({ to })} />
      </div>
      {imageFailed ? (
        <p role="alert" className="text-xs">
          Map image unavailable.
        </p>
      ) : (
        <WorldMap
          key={world.id}
          label={`${label} spawns on ${world.name}`}
          world={world}
          points={points}
          zoom={zoom}
          onImageFailed={() => setImageFailed(true)}
        />
      )}
    </div>
  );
}

interface WorldMapProps {
  label: string;
  world: MapWorld;
  points: readonly MapPoint[];
  zoom: Zoom;
  onImageFailed: () => void;
}

function WorldMap({ label, world, points, zoom, onImageFailed }: WorldMapProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const map = useRef<ReturnType<typeof openMapCanvas>>(null);
  const image = mapImageUrl(world);
  const shown = useRef(zoom);
  const frame = () => (zoom.to === 'whole' ? wholeMap(world) : spawnFrame(world, points));

  // biome-ignore lint/correctness/useExhaustiveDependencies: everything else follows from these
  useEffect(() => {
    const opened = openMapCanvas(canvas.current!, {
      image,
      size: mapSize(world),
      points,
      frame: frame(),
      onImageFailed,
    });
    map.current = opened;
    return opened.stop;
  }, [image, points]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a choice moves the map
  useEffect(() => {
    if (shown.current !== zoom) map.current?.show(frame());
    shown.current = zoom;
  }, [zoom]);

  return (
    // The canvas takes its size from the box around it, never the other way round.
    <div className="relative aspect-square min-h-64 flex-1 overflow-hidden rounded-lg">
      <canvas
        ref={canvas}
        role="img"
        aria-label={label}
        className="absolute inset-0 size-full cursor-grab touch-none active:cursor-grabbing"
        style={{ color: 'var(--color-primary)' }}
      />
    </div>
  );
}
