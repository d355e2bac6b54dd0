import {
  type AllowanceBoard,
  type AllowanceStanding,
  aion2AllowanceOverview,
  type BoardCard,
  type OverviewRow,
} from '@/lib/aion2-allowances/board';
import type { Aion2Allowance } from '@/shared/aion2-allowances/catalog';
import { cn } from '../ui/cn';
import { Tip } from '../ui/flat/tooltip';
import { CharacterMark } from './character-card';
import { allowanceName, characterLevels, standingNote } from './standing-texts';
import { AllowanceIcon, StandingAmount } from './standings';

const KIND_LABELS: Record<Aion2Allowance['kind'], string> = {
  ticket: 'Entries',
  time: 'Access time',
  earned: 'Earned',
};

function overviewGroups(rows: readonly OverviewRow[]) {
  return (['ticket', 'time', 'earned'] as const)
    .map((kind) => ({
      label: KIND_LABELS[kind],
      rows: rows.filter(({ allowance }) => allowance.kind === kind),
    }))
    .filter((group) => group.rows.length > 0);
}

/** Stays at the left edge while the characters scroll past. */
const FIRST_COLUMN = 'sticky left-0 z-1 bg-card pl-4 text-left';
const CELL = 'px-3 py-1.5 text-right last:pr-4';

type OverviewProps = { board: AllowanceBoard; now: number };

/** All characters side by side. */
export function AllowanceOverview({ board, now }: OverviewProps) {
  const { columns, rows } = aion2AllowanceOverview(board);
  const unread = board.characters
    .filter(({ read }) => !read)
    .map(({ character }) => character.profile.name);
  return (
    <div className="flex flex-col gap-3">
      {columns.length > 0 && (
        <div className="bv-card relative overflow-x-auto rounded-2xl">
          <table aria-label="All characters" className="w-full border-separate border-spacing-0">
            <thead>
              <tr>
                <th scope="col" className={FIRST_COLUMN}>
                  <span className="sr-only">Allowance</span>
                </th>
                {columns.map((card) => (
                  <CharacterColumnHeading
                    key={card.character.key}
                    card={card}
                    width={`${70 / columns.length}%`}
                  />
                ))}
              </tr>
            </thead>
            {overviewGroups(rows).map((group) => (
              <OverviewGroup key={group.label} {...group} columns={columns} now={now} />
            ))}
          </table>
        </div>
      )}
      {unread.length > 0 && (
        <p className="px-1 text-muted text-xs">
          Not read yet: {unread.join(', ')}. Log in on them once with the app open.
        </p>
      )}
    </div>
  );
}

interface CharacterColumnHeadingProps {
  card: BoardCard;
  /** The same for all, so that long names don't push the figures apart. */
  width: string;
}

function CharacterColumnHeading({ card, width }: CharacterColumnHeadingProps) {
  const { key, profile } = card.character;
  const levels = characterLevels(card);
  return (
    <th
      scope="col"
      data-allowance-character={key}
      style={{ width }}
      className="px-3 pt-3 pb-2 text-right align-bottom font-normal last:pr-4"
    >
      <span className="flex items-center justify-end gap-2">
        <CharacterMark card={card} className="size-5" />
        <span className="max-w-40 truncate font-bold text-sm">{profile.name}</span>
      </span>
      {levels && <span className="block whitespace-nowrap text-faint text-xs">{levels}</span>}
    </th>
  );
}

interface OverviewGroupProps {
  label: string;
  rows: readonly OverviewRow[];
  columns: readonly BoardCard[];
  now: number;
}

function OverviewGroup({ label, rows, columns, now }: OverviewGroupProps) {
  return (
    <tbody>
      <tr>
        <th
          scope="rowgroup"
          className={cn(FIRST_COLUMN, 'border-t pt-3 pb-1 font-semibold text-faint text-xs')}
        >
          {label}
        </th>
        <td colSpan={columns.length} className="border-t" />
      </tr>
      {rows.map(({ allowance, cells }, index) => {
        const line = index > 0 && 'border-t';
        return (
          <tr key={allowance.key} data-allowance={allowance.key}>
            <th scope="row" className={cn(FIRST_COLUMN, 'py-1.5 font-normal', line)}>
              <span className="flex max-w-45 items-center gap-2.5 min-[720px]:max-w-75">
                <AllowanceIcon allowance={allowance} />
                <span className="truncate text-sm">{allowanceName(allowance)}</span>
              </span>
            </th>
            {cells.map((standing, column) => (
              <StandingCell
                key={columns[column]?.character.key}
                standing={standing}
                now={now}
                className={cn(CELL, line)}
              />
            ))}
          </tr>
        );
      })}
    </tbody>
  );
}

interface StandingCellProps {
  standing: AllowanceStanding | null;
  now: number;
  className?: string;
}

export function StandingCell({ standing, now, className }: StandingCellProps) {
  if (!standing) {
    return (
      <td className={cn(className, 'text-faint')}>
        <span aria-hidden>—</span>
        <span className="sr-only">Not read</span>
      </td>
    );
  }
  const wasting = standing.status === 'wasting';
  return (
    <Tip content={standingNote(standing, now)}>
      <td
        data-allowance-status={standing.status}
        className={cn(className, wasting && 'bg-warning/10')}
      >
        <StandingAmount standing={standing} />
        {wasting && <span className="sr-only">, going to waste</span>}
      </td>
    </Tip>
  );
}
