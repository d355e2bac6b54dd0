import type { AllowanceBoard, BoardEntry } from '@/lib/aion2-allowances/board';
import { useAllowanceBoard } from '../../today/allowance-board';
import { EntryList } from '../../today/entry-list';
import { Empty, HomeSection } from './home-section';

const TODAY_LIMIT = 5;

/** What the account's characters should use before it is lost. */
export function TodayCard({ onOpenToday }: { onOpenToday: () => void }) {
  const { board, failed, now } = useAllowanceBoard();
  const wasting = board !== undefined && board.wasting.length > 0;
  const entries = (wasting ? board.wasting : board?.open) ?? [];
  return (
    <HomeSection
      title="Today"
      aside={
        entries.length > 0 &&
        `${entries.length} ${wasting ? 'going to waste' : 'left before reset'}`
      }
      onOpen={onOpenToday}
      className="only:col-span-full"
    >
      {board ? (
        <Entries board={board} entries={entries} now={now} />
      ) : (
        <Empty title={failed ? 'Board unavailable' : 'Loading your board'} />
      )}
    </HomeSection>
  );
}

type EntriesProps = { board: AllowanceBoard; entries: readonly BoardEntry[]; now: number };

function Entries({ board, entries, now }: EntriesProps) {
  if (board.characters.length === 0) {
    return <Empty title="No characters yet">Enter the world in AION 2 to start your board.</Empty>;
  }
  if (!board.characters.some(({ read }) => read)) {
    return <Empty title="Not read yet">Enter the world in AION 2 to start your board.</Empty>;
  }
  if (entries.length === 0) return <Empty title="Nothing left before the next reset" />;
  return (
    <div className="bv-card overflow-hidden rounded-2xl">
      <EntryList label="Today" entries={entries.slice(0, TODAY_LIMIT)} now={now} />
    </div>
  );
}
