import { useQuery } from '@tanstack/react-query';
import { Clock, MapPin as MapPinIcon, MapPinOff } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { backendNow, clockAhead, MINUTE_MS } from '@/shared/clock';
import { ask } from '../../backend/door';
import { guildMap, type MemberLocation, type OfCharacter } from '../../backend/functions/guild-map';
import { retryUnlessRefused, useAnswerOf } from '../../backend/use-answer';
import { wowForeverAddon } from '../../player/addon/game-addons';
import { useFollowedCharacter } from '../../player/followed-character';
import { cn } from '../../ui/cn';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { FillPage } from '../../ui/list-detail';
import { LoadFailure } from '../../ui/load-failure';
import { Notice } from '../../ui/notice';
import { Panel, SectionHeader } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { type ClassMap, memberClass, useGameClasses } from '../game-classes';
import { ClassName, MemberAvatar } from '../member-avatar';
import { GUILD_MAP_KEY } from './characters-on-maps';
import { GuildMap, type GuildMapHandle } from './guild-map';
import type { MapPin } from './guild-map-pins';
import { RECENT_MS, seenAgo, worldPoint, zoneName } from './map-places';
import { ShareLocation, useLocationSharing } from './share-location';

export const LOCATIONS_REFRESH_MS = 30_000;
const SEARCH_LIMIT = 100;
const SIX_ROWS = [6];

export function MapPage() {
  const character = useFollowedCharacter();
  return (
    <FillPage>
      {character ? (
        <GuildMapPage key={character.guildId} {...character} />
      ) : (
        <Notice icon={<MapPinIcon className="size-5" />} title="No guild to show">
          Follow a character in a guild to see where its members are.
        </Notice>
      )}
    </FillPage>
  );
}

function useLocations({ guildId, characterId }: OfCharacter) {
  const query = useQuery({
    queryKey: [...GUILD_MAP_KEY, guildId, characterId],
    queryFn() {
      const now = backendNow();
      return ask(guildMap.locations, { guildId, characterId, now: now - (now % MINUTE_MS) });
    },
    refetchInterval: LOCATIONS_REFRESH_MS,
    retry: retryUnlessRefused,
  });
  const { dataUpdatedAt, isFetched } = query;
  return { locations: useAnswerOf(query), answeredAt: dataUpdatedAt - clockAhead(), isFetched };
}

/** The members whose place the map shows, as old as they were when the answer came. */
function mapPins(
  locations: readonly MemberLocation[],
  { now, characterId, classes }: { now: number; characterId: string; classes: ClassMap },
): MapPin[] {
  return locations.flatMap((location): MapPin[] => {
    const { uiMapId, seenAt, name, characterClass } = location;
    const point = worldPoint(uiMapId, location.x, location.y);
    const gameClass = memberClass(classes, characterClass);
    if (!point) return [];
    return [
      {
        id: location.characterId,
        name,
        point,
        zone: zoneName(uiMapId) ?? '',
        seen: seenAgo(seenAt, now),
        recent: now - seenAt < RECENT_MS,
        color: gameClass?.color ?? null,
        icon: gameClass?.icon ?? null,
        mine: location.characterId === characterId,
        characterClass,
      },
    ];
  });
}

type GuildMapPageProps = OfCharacter & { characterName: string };

export function GuildMapPage({ guildId, characterId, characterName }: GuildMapPageProps) {
  const [search, setSearch] = useState('');
  const [selectedId, select] = useState<string | null>(null);
  const map = useRef<GuildMapHandle>(null);
  const classes = useGameClasses(wowForeverAddon.id);
  const isSharing = useLocationSharing().data === true;
  const { locations, answeredAt, isFetched } = useLocations({ guildId, characterId });

  const pins = useMemo(
    () => mapPins(locations.value ?? [], { now: answeredAt, characterId, classes }),
    [locations.value, answeredAt, characterId, classes],
  );
  const everyone = useMemo(() => pins.map(({ point }) => point), [pins]);
  const wanted = search.trim().toLowerCase();
  const listed = pins.filter(({ name, zone }) =>
    [name, zone].some((text) => text.toLowerCase().includes(wanted)),
  );

  function choose(id: string) {
    select(id);
    map.current?.focus(id);
  }

  function guildmates() {
    if (!locations.known) {
      return <LoadFailure title="Couldn't load the map" onRetry={locations.retry} />;
    }
    if (pins.length === 0) return <NobodyOnMap isSharing={isSharing} />;
    if (listed.length === 0)
      return <NoMatches search={search.trim()} onClear={() => setSearch('')} />;
    const list = { selectedId, classes, onChoose: choose };
    return (
      <>
        <PinList
          title="In the last 15 minutes"
          pins={listed.filter(({ recent }) => recent)}
          {...list}
        />
        <PinList title="Earlier" pins={listed.filter(({ recent }) => !recent)} {...list} />
      </>
    );
  }

  if (!isFetched) return <PageSkeleton label="Loading the guild map" sections={SIX_ROWS} />;
  return (
    <>
      <div className="flex items-center justify-between gap-6">
        <DataTableSearchField
          value={search}
          placeholder="Find a guildmate or zone"
          maxLength={SEARCH_LIMIT}
          containerClassName="max-w-72 flex-1"
          onValueChange={setSearch}
        />
        <div className="w-80 max-w-1/2 shrink-0">
          <ShareLocation
            guildId={guildId}
            characterId={characterId}
            characterName={characterName}
          />
        </div>
      </div>
      <div className="flex min-h-0 flex-1 gap-6">
        <div className="min-w-0 flex-1">
          <GuildMap
            ref={map}
            pins={listed}
            everyone={everyone}
            selectedId={selectedId}
            onSelect={select}
          />
        </div>
        <aside
          aria-label="Guildmates on the map"
          className="-mb-8 flex w-80 max-w-1/2 shrink-0 flex-col gap-4 overflow-y-auto overscroll-contain pb-8 [scrollbar-width:none]"
        >
          <p className="flex gap-2 text-muted text-xs leading-5">
            <Clock aria-hidden className="mt-0.5 size-4 shrink-0" />
            Where guildmates were last seen. Locations update when a guildmate with the app reloads
            or logs out.
          </p>
          {guildmates()}
        </aside>
      </div>
    </>
  );
}

function NobodyOnMap({ isSharing }: { isSharing: boolean }) {
  return (
    <Notice icon={<MapPinOff className="size-5" />} title="No one is on the map yet">
      Guildmates appear once they turn on Share my location in the addon or here.
      {isSharing && " You'll appear after your next /reload."}
    </Notice>
  );
}

function NoMatches({ search, onClear }: { search: string; onClear: () => void }) {
  return (
    <Notice
      icon={<MapPinOff className="size-5" />}
      title="No matches"
      action={
        <Button size="sm" onClick={onClear}>
          Clear search
        </Button>
      }
    >
      No guildmate or zone on the map matches “{search}”.
    </Notice>
  );
}

type PinListProps = {
  title: string;
  pins: readonly MapPin[];
  selectedId: string | null;
  classes: ClassMap;
  onChoose: (id: string) => void;
};

export function PinList({ title, pins, selectedId, classes, onChoose }: PinListProps) {
  if (pins.length === 0) return null;
  return (
    <section aria-label={title} className="flex flex-col gap-2">
      <SectionHeader title={title} badge={<StatusBadge>{pins.length}</StatusBadge>} />
      <Panel>
        <ul className="divide-y divide-border">
          {pins.map((pin) => {
            const gameClass = memberClass(classes, pin.characterClass);
            return (
              <li key={pin.id}>
                <button
                  type="button"
                  aria-pressed={pin.id === selectedId}
                  className={cn(
                    '-outline-offset-2 flex w-full items-center gap-2.5 px-3 py-2 text-left text-xs transition-colors hover:bg-control-hover/60',
                    pin.id === selectedId && 'bg-active/60',
                    !pin.recent && 'opacity-75',
                  )}
                  onClick={() => onChoose(pin.id)}
                >
                  <MemberAvatar name={pin.name} imageUrl={null} gameClass={gameClass} size="sm" />
                  <span className="min-w-0 flex-1">
                    <span className="flex items-center gap-1.5 font-semibold text-sm">
                      <ClassName name={pin.name} gameClass={gameClass} />
                      {pin.mine && <span className="font-medium text-faint text-xs">You</span>}
                    </span>
                    <span className="block truncate text-muted">{pin.zone}</span>
                  </span>
                  <span className="shrink-0 text-muted">{pin.seen}</span>
                </button>
              </li>
            );
          })}
        </ul>
      </Panel>
    </section>
  );
}
