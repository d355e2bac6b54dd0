import {
  wowcharactersheet_fetching3,
  wowcharactersheet_noregion4,
  wowcharactersheet_notfound4,
  wowcharactersheet_notfoundothers5,
  wowcharactersheet_refresh3,
  wowcharactersheet_refreshfailed4,
  wowcharactersheet_refreshing3,
  wowcharactersheet_retryat4,
  wowcharactersheet_title3,
  wowcharactersheet_unavailable3,
  wowcharactersheet_updated3,
} from 'generated/messages';
import { RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '@/lib/utils';
import { backendNow } from '@/shared/clock';
import type { SheetLookup } from '../../backend/functions/wow-sheet';
import { Button } from '../../ui/raised/button';
import { CharacterStats } from './character-stats';
import { PaperDoll } from './paper-doll';
import { SheetFacts } from './sheet-facts';
import { SheetSkeleton } from './sheet-skeleton';
import { useFormatter } from './use-formatter';
import type { SheetRefresh } from './use-wow-sheet-refresh';

interface WowCharacterSheetPanelProps {
  /** Missing while it loads. */
  state: SheetLookup | undefined;
  refresh: SheetRefresh;
  characterName: string;
}

/** A character's gear and figures as Battle.net last told them, and how to get newer ones. */
export function WowCharacterSheetPanel(props: WowCharacterSheetPanelProps) {
  return (
    <section aria-label={wowcharactersheet_title3()} className="@container">
      <Body {...props} />
    </section>
  );
}

function isRefreshing(state: SheetLookup, { pending, failed }: SheetRefresh) {
  const { refreshingSince, region, sheet, lastFailure } = state;
  const firstFetch = !!region && !sheet && !lastFailure && !failed;
  return pending || refreshingSince !== null || firstFetch;
}

function Body({ state, refresh, characterName }: WowCharacterSheetPanelProps) {
  const { relativeTime } = useFormatter();
  if (!state) return <SheetSkeleton />;
  const { region, sheet, fetchedAt, lastFailure } = state;
  if (!region) return <SheetMessage>{wowcharactersheet_noregion4()}</SheetMessage>;

  const refreshing = isRefreshing(state, refresh);
  const button = <RefreshButton refresh={refresh} refreshing={refreshing} />;
  if (sheet) {
    // By a clock that is slow, a new sheet would come from the future.
    const time = fetchedAt ? relativeTime(Math.min(fetchedAt, backendNow())) : null;
    const updated = time && wowcharactersheet_updated3({ time });
    return (
      <div className="flex flex-col gap-5">
        <SheetFacts
          sheet={sheet}
          status={<Status>{refreshing ? wowcharactersheet_refreshing3() : updated}</Status>}
          action={button}
        />
        {lastFailure?.outcome === 'failed' && !refreshing && (
          <p className="text-warning text-xs">{wowcharactersheet_refreshfailed4()}</p>
        )}
        <PaperDoll sheet={sheet} />
        <CharacterStats statistics={sheet.statistics} />
      </div>
    );
  }
  if (refreshing) {
    return <SheetSkeleton status={<Status>{wowcharactersheet_fetching3()}</Status>} />;
  }
  const unknown = lastFailure?.outcome === 'not_found';
  // The button opens at the start of a minute, so its exact moment may have passed already.
  const waits = !refresh.available && refresh.availableAt > backendNow();
  return (
    <div className="flex items-start justify-between gap-6">
      <div className="min-w-0 text-sm">
        <SheetMessage>
          {unknown
            ? `${wowcharactersheet_notfound4({ name: characterName })} ${wowcharactersheet_notfoundothers5()}`
            : wowcharactersheet_unavailable3()}
        </SheetMessage>
        {waits && (
          <p className="text-muted-foreground text-xs">
            {wowcharactersheet_retryat4({ time: relativeTime(refresh.availableAt) })}
          </p>
        )}
      </div>
      {button}
    </div>
  );
}

export function SheetMessage({ children }: { children: ReactNode }) {
  return <p className="text-pretty py-2 text-muted-foreground text-sm">{children}</p>;
}

function Status({ children }: { children: ReactNode }) {
  return (
    <p role="status" className="text-muted-foreground text-xs">
      {children}
    </p>
  );
}

type RefreshButtonProps = { refresh: SheetRefresh; refreshing: boolean };

function RefreshButton({ refresh, refreshing }: RefreshButtonProps) {
  return (
    <Button
      variant="ghost"
      size="sm"
      className="h-11 sm:h-8"
      aria-busy={refreshing}
      disabled={refreshing || !refresh.available}
      onClick={refresh.run}
    >
      <RefreshCw aria-hidden className={cn(refreshing && 'motion-safe:animate-spin')} />
      {wowcharactersheet_refresh3()}
    </Button>
  );
}
