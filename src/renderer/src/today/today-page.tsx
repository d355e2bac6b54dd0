import { Gamepad2, TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { AllowanceBoard, BoardEntry } from '@/lib/aion2-allowances/board';
import { Button } from '../ui/flat/button';
import { SectionSkeleton, TilesSkeleton } from '../ui/flat/skeleton';
import { Notice } from '../ui/notice';
import { Section, SectionHeader } from '../ui/section';
import { SegmentedControl } from '../ui/segmented-control';
import { serverName, useAllowanceBoard } from './allowance-board';
import { AllowanceOverview } from './allowance-overview';
import { AllowanceVisibility } from './allowance-visibility';
import { CharacterCard } from './character-card';
import { EntryList } from './entry-list';
import { ResetCountdowns } from './reset-countdowns';
import { standingsBySoonestReset } from './standing-texts';
import { StandingRow } from './standings';
import { CHARACTER_VIEWS, useCharacterView } from './use-character-view';

/** How many entries left before the reset are shown until all are asked for. */
const OPEN_LIMIT = 8;

interface TodayPageProps {
  /** The window has room for the wide layout. */
  expanded: boolean;
  onOpenSetup: () => void;
}

/** What all the account's characters still have to use of what the game limits. */
export function TodayPage({ expanded, onOpenSetup }: TodayPageProps) {
  const { board, failed, hidden, region, now } = useAllowanceBoard();
  return (
    <div data-today-board="" className="flex flex-col gap-5">
      {board && (
        // In one line with the heading below, which then stays where it is while the board loads.
        <div className="relative z-1 -mb-13 flex h-8 self-end">
          <AllowanceVisibility hidden={hidden} />
        </div>
      )}
      <ResetCountdowns region={region} />
      {board ? (
        <Board board={board} now={now} expanded={expanded} onOpenSetup={onOpenSetup} />
      ) : (
        <NoBoard failed={failed} />
      )}
    </div>
  );
}

function NoBoard({ failed }: { failed: boolean }) {
  if (!failed) {
    return (
      <div role="status" aria-label="Loading your board" className="flex flex-col gap-6">
        <SectionSkeleton rows={2} />
        <TilesSkeleton tiles={2} />
      </div>
    );
  }
  return (
    <Notice tone="warning" icon={<TriangleAlert className="size-5" />} title="Board unavailable">
      Try again in a moment.
    </Notice>
  );
}

type BoardProps = TodayPageProps & { board: AllowanceBoard; now: number };

function Board({ board, now, expanded, onOpenSetup }: BoardProps) {
  if (board.characters.length === 0) {
    return (
      <Notice
        icon={<Gamepad2 className="size-5" />}
        title="No characters yet"
        action={
          <Button size="sm" onClick={onOpenSetup}>
            Capture setup
          </Button>
        }
      >
        Start capture and enter the world in AION 2.
      </Notice>
    );
  }
  const read = board.characters.some((card) => card.read);
  return (
    <>
      {/* The second list is the longest: the third stands under the first, not under a hole. */}
      <div className="grid grid-cols-[repeat(auto-fit,minmax(min(300px,100%),1fr))] grid-rows-[auto_1fr] items-start gap-5 *:nth-2:row-span-2">
        <Section title="Going to waste">
          {board.wasting.length > 0 ? (
            <EntryList label="Going to waste" entries={board.wasting} now={now} />
          ) : (
            <Nothing>{read ? 'Nothing is going to waste.' : 'Not read yet.'}</Nothing>
          )}
        </Section>
        <OpenEntries entries={board.open} read={read} now={now} />
        {board.servers
          .filter(({ standings }) => standings.length > 0)
          .map(({ serverId, standings }) => (
            <Section key={serverId} title={`${serverName(serverId)} · shared`}>
              <ul className="divide-y divide-border">
                {standingsBySoonestReset(standings).map((standing) => (
                  <StandingRow
                    key={standing.allowance.key}
                    standing={standing}
                    now={now}
                    className="px-3.5"
                  />
                ))}
              </ul>
            </Section>
          ))}
      </div>
      <Characters board={board} now={now} expanded={expanded} />
    </>
  );
}

function Nothing({ children }: { children: ReactNode }) {
  return <p className="px-3.5 py-3 text-muted text-sm">{children}</p>;
}

function OpenEntries({
  entries,
  read,
  now,
}: Pick<BoardProps, 'now'> & { entries: readonly BoardEntry[]; read: boolean }) {
  const [allOpen, setAllOpen] = useState(false);
  return (
    <Section
      title="Left before reset"
      action={
        entries.length > OPEN_LIMIT && (
          <Button
            variant="ghost"
            className="-mr-2"
            size="sm"
            aria-expanded={allOpen}
            onClick={() => setAllOpen(!allOpen)}
          >
            {allOpen ? 'Show less' : 'See all'}
          </Button>
        )
      }
    >
      {entries.length > 0 ? (
        <EntryList
          label="Left before reset"
          entries={allOpen ? entries : entries.slice(0, OPEN_LIMIT)}
          now={now}
        />
      ) : (
        <Nothing>{read ? 'Nothing left before the next reset.' : 'Not read yet.'}</Nothing>
      )}
    </Section>
  );
}

function Characters({ board, now, expanded }: Omit<BoardProps, 'onOpenSetup'>) {
  const { view, changeView } = useCharacterView(expanded);
  return (
    <section aria-label="Characters" className="flex flex-col gap-2.5">
      <SectionHeader
        title="Characters"
        action={
          <SegmentedControl
            label="Characters view"
            value={view}
            options={CHARACTER_VIEWS}
            onChange={changeView}
          />
        }
      />
      {view === 'overview' ? (
        <AllowanceOverview board={board} now={now} />
      ) : (
        <div className="grid grid-cols-[repeat(auto-fill,minmax(min(260px,100%),1fr))] items-start gap-4">
          {board.characters.map((card) => (
            <CharacterCard key={card.character.key} card={card} now={now} />
          ))}
        </div>
      )}
    </section>
  );
}
