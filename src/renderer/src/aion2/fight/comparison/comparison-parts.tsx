import type { ReactNode } from 'react';
import { cn } from '../../../ui/cn';
import { AreaTip, TipArea } from '../../../ui/tip-area';

export const COMPARISON_COLORS = { current: '#7983f5', baseline: '#b5bac1' } as const;

interface ComparisonChoiceProps {
  /** The accessible name. */
  label: string;
  value: string;
  options: readonly { value: string; text: string }[];
  onChange: (value: string) => void;
  className?: string;
}

export function ComparisonChoice({
  label,
  value,
  options,
  onChange,
  className,
}: ComparisonChoiceProps) {
  return (
    <select
      aria-label={label}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      className={cn(
        'h-8 min-w-0 cursor-pointer truncate rounded-lg border border-input bg-control px-2 text-xs transition-colors hover:bg-control-hover',
        className,
      )}
    >
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.text}
        </option>
      ))}
    </select>
  );
}

interface ComparedCell {
  text: string;
  /** Smaller, under the text. */
  note?: string | null;
  tip?: string;
}

export interface ComparedRow {
  key: string;
  head: ReactNode;
  tip?: string;
  current: ComparedCell;
  baseline: ComparedCell;
  change: string;
}

interface ComparisonTableProps {
  label: string;
  /** The four heads. */
  columns: readonly [string, string, string, string];
  rows: readonly ComparedRow[];
}

function Cell({ text, note, tip }: ComparedCell) {
  return (
    <td className="py-1.5 pl-3 text-right align-top">
      <AreaTip content={tip}>
        <span>{text}</span>
      </AreaTip>
      {note && <span className="block text-faint text-2xs">{note}</span>}
    </td>
  );
}

/** Figures of two fights side by side. */
export function ComparisonTable({ label, columns, rows }: ComparisonTableProps) {
  return (
    <TipArea className="overflow-x-auto">
      <table aria-label={label} className="w-full text-xs tabular-nums">
        <thead>
          <tr className="border-b text-muted">
            {columns.map((column, place) => (
              <th
                key={column}
                scope="col"
                className={cn('pb-1.5 font-medium', place === 0 ? 'text-left' : 'pl-3 text-right')}
              >
                {column}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={row.key} className="border-b last:border-b-0">
              <th scope="row" className="max-w-48 py-1.5 text-left align-top font-medium">
                <AreaTip content={row.tip}>
                  <span className="flex min-w-0 items-center gap-1.5">{row.head}</span>
                </AreaTip>
              </th>
              <Cell {...row.current} />
              <Cell {...row.baseline} />
              <td className="py-1.5 pl-3 text-right align-top text-muted">{row.change}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </TipArea>
  );
}
