import { ArrowDown, ArrowUp, ArrowUpDown } from 'lucide-react';
import { cn } from '../../../ui/cn';
import { Tip } from '../../../ui/flat/tooltip';

export interface SortState {
  /** A column's id, or "name". */
  column: string;
  descending: boolean;
}

interface SortHeaderProps {
  column: string;
  label: string;
  title?: string;
  sort: SortState;
  onSort: (sort: SortState) => void;
}

/** The head of a column that a press sorts the table by; every column but "name" holds numbers. */
export function SortHeader({ column, label, title, sort, onSort }: SortHeaderProps) {
  const numeric = column !== 'name';
  const active = sort.column === column;
  const direction = sort.descending ? 'descending' : 'ascending';
  const Arrow = active ? (sort.descending ? ArrowDown : ArrowUp) : ArrowUpDown;
  return (
    <th
      scope="col"
      aria-sort={active ? direction : 'none'}
      className={cn('px-1.5 py-1 font-medium', numeric ? 'text-right' : 'text-left')}
    >
      <Tip content={title}>
        <button
          type="button"
          aria-label={`Sort by ${label}`}
          onClick={() => onSort({ column, descending: active ? !sort.descending : numeric })}
          className={cn(
            'group inline-flex items-center gap-1 whitespace-nowrap rounded-sm align-middle transition-colors hover:text-foreground',
            numeric && 'flex-row-reverse',
            active ? 'text-foreground' : 'text-muted',
          )}
        >
          {label}
          <Arrow
            aria-hidden="true"
            className={cn('size-3', !active && 'opacity-40 group-hover:opacity-100')}
          />
        </button>
      </Tip>
    </th>
  );
}

interface SortedHeadProps extends Pick<SortHeaderProps, 'sort' | 'onSort'> {
  /** What the rows are named after. */
  name: Pick<SortHeaderProps, 'label' | 'title'>;
  columns: readonly { id: string; label: string; title?: string }[];
}

/** The head of a table of named rows that every column can sort. */
export function SortedHead({ name, columns, sort, onSort }: SortedHeadProps) {
  return (
    <thead>
      <tr>
        {[{ id: 'name', ...name }, ...columns].map(({ id, label, title }) => (
          <SortHeader
            key={id}
            column={id}
            label={label}
            title={title}
            sort={sort}
            onSort={onSort}
          />
        ))}
      </tr>
    </thead>
  );
}
