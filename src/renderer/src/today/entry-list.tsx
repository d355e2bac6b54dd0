import type { BoardEntry } from '@/lib/aion2-allowances/board';
import { entryHolder } from './standing-texts';
import { StandingRow } from './standings';

type EntryListProps = { entries: readonly BoardEntry[]; now: number; label: string };

export function EntryList({ entries, now, label }: EntryListProps) {
  return (
    <ul aria-label={label} className="divide-y divide-border">
      {entries.map((entry) => (
        <StandingRow
          key={`${entry.character?.key ?? entry.serverId}:${entry.standing.allowance.key}`}
          standing={entry.standing}
          now={now}
          holder={entryHolder(entry)}
          className="px-3.5"
        />
      ))}
    </ul>
  );
}
