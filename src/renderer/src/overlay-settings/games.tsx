import { useQuery } from '@tanstack/react-query';
import { Plus, RefreshCw, Search, X } from 'lucide-react';
import { useRef, useState } from 'react';
import type { CustomGame, RunningApp } from '@/shared/overlay/overlay';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { Tip } from '../ui/flat/tooltip';
import { Popover, PopoverContent, PopoverTrigger } from '../ui/raised/popover';

type GamesProps = { games: readonly CustomGame[]; onChange: (games: CustomGame[]) => void };

export function Games({ games, onChange }: GamesProps) {
  const [adding, setAdding] = useState(false);
  const search = useRef<HTMLInputElement>(null);
  return (
    <div className="flex flex-col gap-2 px-3.5 py-2.5">
      <div className="flex items-center justify-between gap-3">
        <h3 className="text-sm">Games</h3>
        <Popover open={adding} onOpenChange={setAdding}>
          <PopoverTrigger render={<Button size="sm" />}>
            <Plus aria-hidden className="size-3.5" />
            Add a game
          </PopoverTrigger>
          <PopoverContent
            aria-label="Add a game"
            align="end"
            className="w-80 gap-0 p-0"
            initialFocus={() => search.current}
          >
            <AppPicker
              searchRef={search}
              added={games}
              onAdd={(game) => {
                onChange([...games, game]);
                setAdding(false);
              }}
            />
          </PopoverContent>
        </Popover>
      </div>
      {games.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {games.map(({ processName, label }) => (
            <li
              key={processName}
              className="flex h-7 min-w-0 max-w-60 items-center gap-1 rounded-lg bg-raised pr-1 pl-2.5 text-xs"
            >
              <Tip content={processName}>
                <span className="truncate">{label}</span>
              </Tip>
              <button
                type="button"
                aria-label={`Remove ${label}`}
                className="grid size-5 shrink-0 place-items-center rounded-md text-faint transition-colors hover:bg-active hover:text-foreground"
                onClick={() => onChange(games.filter((game) => game.processName !== processName))}
              >
                <X aria-hidden className="size-3" />
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

type AppPickerProps = {
  added: readonly CustomGame[];
  onAdd: (game: CustomGame) => void;
  searchRef?: React.Ref<HTMLInputElement>;
};

function sameText(one: string, other: string) {
  return one.toLowerCase() === other.toLowerCase();
}

export function AppPicker({ added, onAdd, searchRef }: AppPickerProps) {
  const [search, setSearch] = useState('');
  // Asked anew each time the picker opens: what runs has changed by then.
  const apps = useQuery({
    queryKey: ['vantor', 'running-apps'],
    queryFn: () => window.bvVantor.runningApps(),
    staleTime: 0,
    gcTime: 0,
    retry: false,
  });

  const wanted = search.trim().toLowerCase();
  const choices = (apps.data ?? []).filter(
    ({ processName, label }) =>
      !added.some((game) => sameText(game.processName, processName)) &&
      [label, processName].some((name) => name.toLowerCase().includes(wanted)),
  );

  function list() {
    if (apps.isPending) return <Line>Looking for running apps…</Line>;
    if (apps.isError) {
      return (
        <p role="alert" className="px-2 py-1.5 text-destructive text-xs">
          Couldn't list running apps.
        </p>
      );
    }
    if (choices.length === 0) {
      return (
        <Line>
          {wanted ? 'No match.' : 'Nothing new is running.'} Start the game, then refresh.
        </Line>
      );
    }
    return (
      <>
        <AppGroup
          title="Looks like a game"
          apps={choices.filter((app) => app.likelyGame)}
          onAdd={onAdd}
        />
        <AppGroup
          title="Other open apps"
          apps={choices.filter((app) => !app.likelyGame)}
          onAdd={onAdd}
        />
      </>
    );
  }

  return (
    <>
      <div className="flex items-center gap-2 border-b px-3">
        <Search aria-hidden className="size-3.5 shrink-0 text-faint" />
        <input
          ref={searchRef}
          aria-label="Find your game"
          placeholder="Find your game"
          className="h-10 min-w-0 flex-1 bg-transparent text-sm outline-none"
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        <Tip content="Refresh">
          <button
            type="button"
            aria-label="Refresh running apps"
            className="grid size-7 shrink-0 place-items-center rounded-md text-muted transition-colors hover:bg-control-hover hover:text-foreground"
            onClick={() => void apps.refetch()}
          >
            <RefreshCw
              aria-hidden
              className={cn('size-3.5', apps.isFetching && 'motion-safe:animate-spin')}
            />
          </button>
        </Tip>
      </div>
      <div className="max-h-64 overflow-y-auto p-1.5">{list()}</div>
    </>
  );
}

function Line({ children }: { children: React.ReactNode }) {
  return <p className="px-2 py-1.5 text-muted text-xs">{children}</p>;
}

type AppGroupProps = {
  title: string;
  apps: readonly RunningApp[];
  onAdd: (game: CustomGame) => void;
};

function AppGroup({ title, apps, onAdd }: AppGroupProps) {
  if (apps.length === 0) return null;
  return (
    <section aria-label={title} className="not-first:mt-2">
      <h4 className="px-2 py-1 font-medium text-faint text-xs">{title}</h4>
      {apps.map(({ processName, label }) => (
        <button
          key={processName}
          type="button"
          className="-outline-offset-2 flex w-full items-baseline gap-2 rounded-md px-2 py-1.5 text-left text-sm transition-colors hover:bg-control-hover"
          onClick={() => onAdd({ processName, label })}
        >
          <span className="truncate">{label}</span>
          {!sameText(label, processName) && (
            <span className="ml-auto max-w-2/5 shrink-0 truncate text-faint text-xs">
              {processName}
            </span>
          )}
        </button>
      ))}
    </section>
  );
}
