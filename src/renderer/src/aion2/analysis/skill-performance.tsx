/*
 * Draws a table that sets one player's skills beside the whole party. The fight's details go
 * through partySkillBreakdown when an input changes, and the rows it returns are sorted at each
 * render by the column picked in the headings. One list of columns drives the headings, the
 * party's row and the cells of skills and their parts, so that they line up. Sorting and the
 * displayed rates read their values through the same function, which keeps an unknown rate from
 * passing for zero.
 */
import {
  common_unknown1,
  rezoziradudu_detail_columnskill4,
  rezoziradudu_history_damage3,
  rezoziradudu_skillperformance_back4,
  rezoziradudu_skillperformance_breakdownhelp5,
  rezoziradudu_skillperformance_comparison4,
  rezoziradudu_skillperformance_crit4,
  rezoziradudu_skillperformance_deltahelp5,
  rezoziradudu_skillperformance_double4,
  rezoziradudu_skillperformance_events4,
  rezoziradudu_skillperformance_extra4,
  rezoziradudu_skillperformance_hide4,
  rezoziradudu_skillperformance_hits4,
  rezoziradudu_skillperformance_multi4,
  rezoziradudu_skillperformance_nocomparison5,
  rezoziradudu_skillperformance_nodamage5,
  rezoziradudu_skillperformance_partyshare5,
  rezoziradudu_skillperformance_partytotal5,
  rezoziradudu_skillperformance_perfect4,
  rezoziradudu_skillperformance_share4,
  rezoziradudu_skillperformance_show4,
  rezoziradudu_skillperformance_sortby5,
  rezoziradudu_skillperformance_toggleparts5,
} from 'generated/messages';
import { ChevronDown, ChevronRight, ChevronsUpDown, ChevronUp } from 'lucide-react';
import { Fragment, type ReactNode, useMemo, useState } from 'react';
import {
  type PartySkillFigures,
  type PartySkillRow,
  partySkillBreakdown,
  type SkillModifier,
  skillModifiers,
} from '@/lib/aion2-combat/party-skills';
import type { FlagReading, SkillFigures } from '@/lib/aion2-combat/skill-breakdown';
import { orderedSkills } from '@/lib/aion2-combat/skill-order';
import { cn } from '@/lib/utils';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { useToggledSet } from '../../ui/hooks/use-toggled-set';
import { percentText } from '../meter/meter-numbers';
import { partLabel, type SkillIdentity, SkillName, tip } from './skill-performance-parts';

/** Called at every use, so that they follow the page's language. */
export const modifierLabels: Readonly<Record<SkillModifier, () => string>> = {
  critRate: rezoziradudu_skillperformance_crit4,
  perfectRate: rezoziradudu_skillperformance_perfect4,
  doubleRate: rezoziradudu_skillperformance_double4,
  backRate: rezoziradudu_skillperformance_back4,
  multiHitRate: rezoziradudu_skillperformance_multi4,
  extraHitRate: rezoziradudu_skillperformance_extra4,
};

/**
 * Figures that are known even for a skill without events. A name added here also needs an entry in
 * columnLabels and in PartyRow's amounts, or the types no longer check.
 */
const AMOUNTS = ['damage', 'share', 'partyShare', 'hits', 'events'] as const;
/**
 * The order here is the order on screen, for the headings as well as for the cells below them.
 */
const valueColumns = [...AMOUNTS, ...skillModifiers] as const;

type ValueColumn = (typeof valueColumns)[number];

const columnLabels: Readonly<Record<ValueColumn, () => string>> = {
  damage: rezoziradudu_history_damage3,
  share: rezoziradudu_skillperformance_share4,
  partyShare: rezoziradudu_skillperformance_partyshare5,
  hits: rezoziradudu_skillperformance_hits4,
  events: rezoziradudu_skillperformance_events4,
  ...modifierLabels,
};

/**
 * The name is kept apart from the value columns because rows carry a skill code, not a name;
 * sorting has to look it up.
 */
interface SkillSort {
  column: 'name' | ValueColumn;
  descending: boolean;
}

/**
 * Built once, since a formatter costs more to make than to use. It rounds to whole numbers and
 * groups digits by the runtime's default locale: 1234.6 reads 1,235 in US English.
 */
const wholeNumber = new Intl.NumberFormat(undefined, { maximumFractionDigits: 0 });

/**
 * Null and 0 must stay distinct: 0 is a measured rate, null one that nothing was measured for.
 */
function knownPercent(value: number | null) {
  return value === null ? common_unknown1() : percentText(value);
}

/**
 * The minus sign comes with the number, so only a plus has to be added: 2.5 gives "+2.5 pp", -1.5
 * gives "-1.5 pp" and 0 gives "0.0 pp". The unit is percentage points, a difference between two
 * rates.
 */
function deltaText(delta: number) {
  return `${delta > 0 ? '+' : ''}${delta.toFixed(1)} pp`;
}

/**
 * Relies on modifierLabels having exactly the modifiers as its keys. Where this is false, the type
 * narrows to the amounts, which is what lets callers index amounts and call amountText without a
 * cast.
 */
function isModifier(column: ValueColumn): column is SkillModifier {
  return column in modifierLabels;
}

/** Null when it isn't known: without events, a skill has no rates. */
function figure(row: SkillFigures & { partyShare?: number }, column: ValueColumn) {
  // A rate of a skill with 0 events may be stored as 0, yet it says nothing, so it is held back.
  // Amounts pass regardless: 0 events is itself a figure to show.
  const known = !isModifier(column) || row.events > 0;
  // The party's totals carry no partyShare, and a rate can be null by itself; both come out as
  // null.
  return known ? (row[column] ?? null) : null;
}

/**
 * Hands orderedSkills the reader that turns unknown rates into null, so that a skill without
 * events isn't ranked as if it had a rate of 0. Generic in the row, so that callers get back their
 * own rows with parts and deltas intact.
 */
export function sortedSkills<Row extends SkillFigures & { partyShare: number }>(
  rows: readonly Row[],
  sort: SkillSort,
  name: (skillCode: number) => string,
): Row[] {
  return orderedSkills(rows, sort, figure, name);
}

/** Stays beside the figures while these are scrolled sideways. */
const NAME_CELL = 'sticky left-0 z-1 bg-card pr-3 pl-3 text-left';
/**
 * The name cell has a background of its own, which would cover the row's hover colour. The named
 * group lets that cell change colour along with its row.
 */
const ROW = 'group/row border-t hover:bg-control';

interface SkillPartyBreakdownProps {
  actor: Pick<ActorDetail, 'skills'>;
  /** Everyone who fought, the player included. */
  party: readonly Pick<ActorDetail, 'skills'>[];
  /**
   * Length of the fight in milliseconds; a change makes the breakdown be computed again.
   */
  durationMs: number;
  flagReading: FlagReading;
  /**
   * Called both while sorting by name and while drawing. It isn't an input of the memo, so a new
   * function on each render doesn't recompute the figures.
   */
  identity: (skillCode: number) => SkillIdentity;
}

/** A player's skills, and how often each hits critically and the like beside the whole party. */
export function SkillPartyBreakdown({
  actor,
  party,
  durationMs,
  flagReading,
  identity,
}: SkillPartyBreakdownProps) {
  // Starts with the most damaging skills on top, the same direction that a first click on a
  // figure's heading gives.
  const [sort, setSort] = useState<SkillSort>({ column: 'damage', descending: true });
  // Holds the keys of the opened rows, in the form built for each row below.
  const [expanded, toggle] = useToggledSet();
  // Compares its inputs by identity, so a caller that builds a new party array at each render
  // loses the benefit. It has to stay above the early return, as hooks must run in the same order
  // at each render.
  const { rows, party: everyone } = useMemo(
    () => partySkillBreakdown(actor, party, durationMs, flagReading),
    [actor, party, durationMs, flagReading],
  );
  // Replaces the whole table, the party's row included, when the player has no skill to list.
  if (rows.length === 0) {
    return <p className="text-muted-foreground">{rezoziradudu_skillperformance_nodamage5()}</p>;
  }

  return (
    <div className="grid grid-cols-1 gap-3 text-xs">
      <p className="max-w-[75ch] text-muted-foreground">
        {rezoziradudu_skillperformance_breakdownhelp5()}
      </p>
      <div className="@container overflow-x-auto rounded-lg border bg-card">
        <table
          aria-label={rezoziradudu_skillperformance_comparison4()}
          className="w-full whitespace-nowrap tabular-nums"
        >
          <thead>
            <tr>
              <SkillHeader
                column="name"
                label={rezoziradudu_detail_columnskill4()}
                sort={sort}
                onSort={setSort}
              />
              {valueColumns.map((column) => (
                <SkillHeader
                  key={column}
                  column={column}
                  label={columnLabels[column]()}
                  sort={sort}
                  onSort={setSort}
                />
              ))}
            </tr>
          </thead>
          <tbody>
            <PartyRow party={everyone} />
            {sortedSkills(rows, sort, (code) => identity(code).name).map((row) => {
              // The code alone could clash when a skill has a direct row and a DoT row: 12:false
              // and 12:true stay apart. The same key serves React and the set of opened rows, so a
              // row stays open when sorting moves it.
              const key = `${row.skillCode}:${row.dot}`;
              const open = expanded.has(key);
              return (
                <Fragment key={key}>
                  <tr className={ROW}>
                    <SkillHead
                      row={row}
                      identity={identity(row.skillCode)}
                      open={open}
                      onToggle={() => toggle(key)}
                    />
                    <SkillCells row={row} />
                  </tr>
                  {open &&
                    row.parts.map((part) => (
                      <tr
                        key={`${part.skillCode}:${part.dot}`}
                        className={cn(ROW, 'text-muted-foreground')}
                      >
                        <th
                          scope="row"
                          className={cn(NAME_CELL, 'pl-9 font-normal group-hover/row:bg-control')}
                        >
                          <span {...tip(`${identity(part.skillCode).name} · #${part.skillCode}`)}>
                            {partLabel(part, row.parts)}
                          </span>
                        </th>
                        <SkillCells row={part} />
                      </tr>
                    ))}
                </Fragment>
              );
            })}
          </tbody>
        </table>
      </div>
    </div>
  );
}

interface SkillHeaderProps {
  column: SkillSort['column'];
  /**
   * Already translated; also goes into the button's spoken label.
   */
  label: string;
  sort: SkillSort;
  onSort: (sort: SkillSort) => void;
}

/**
 * A click on the active column flips its direction, while another column starts afresh: figures
 * descending, the name ascending. From damage descending, clicking damage gives ascending, and
 * clicking the name gives the name ascending, whatever the direction was before.
 */
function SkillHeader({ column, label, sort, onSort }: SkillHeaderProps) {
  const named = column === 'name';
  const active = sort.column === column;
  // Capitalised because JSX would take a lower-case name for an HTML element. The double arrow
  // marks a column that can be sorted but isn't now.
  const Mark = active ? (sort.descending ? ChevronDown : ChevronUp) : ChevronsUpDown;
  const direction = sort.descending ? 'descending' : 'ascending';
  return (
    <th
      scope="col"
      aria-sort={active ? direction : 'none'}
      className={cn('py-1.5 font-medium', named ? NAME_CELL : 'px-1.5 text-right last:pr-3')}
    >
      <button
        type="button"
        aria-label={rezoziradudu_skillperformance_sortby5({ label })}
        onClick={() => onSort({ column, descending: active ? !sort.descending : !named })}
        className={cn(
          'group inline-flex items-center gap-1 rounded-sm align-middle transition-colors hover:text-foreground',
          !named && 'flex-row-reverse',
          active ? 'text-foreground' : 'text-muted-foreground',
        )}
      >
        {label}
        <Mark
          aria-hidden="true"
          className={cn('size-3 shrink-0', !active && 'opacity-40 group-hover:opacity-100')}
        />
      </button>
    </th>
  );
}

/** What the party did together, which the players' rates are measured against. */
function PartyRow({ party }: { party: SkillFigures }) {
  // The shares are fixed texts because the party is the whole they are measured against. Rates
  // aren't in this record; they go through figure, so a party without events shows them as
  // unknown. The row is drawn ahead of the sorted ones and keeps its place whatever the sort.
  const amounts: Record<(typeof AMOUNTS)[number], string> = {
    damage: wholeNumber.format(party.damage),
    share: '100%',
    partyShare: '100%',
    hits: wholeNumber.format(party.hits),
    events: wholeNumber.format(party.events),
  };
  return (
    <tr className="border-t bg-control font-medium">
      <th scope="row" className={cn(NAME_CELL, 'h-7 bg-control font-medium')}>
        {rezoziradudu_skillperformance_partytotal5()}
      </th>
      {valueColumns.map((column) => (
        <td key={column} className="px-1.5 text-right last:pr-3">
          {isModifier(column) ? knownPercent(figure(party, column)) : amounts[column]}
        </td>
      ))}
    </tr>
  );
}

interface SkillHeadProps {
  row: PartySkillRow;
  identity: SkillIdentity;
  open: boolean;
  onToggle: () => void;
}

/**
 * Skills with parts get a button to open them; the others get a blank of the same width, so that
 * the names stay aligned. The badge tells three cases apart: a DoT row reads "DoT", a direct row
 * with parts reads "+ DoT", and a direct row without parts has none.
 */
function SkillHead({ row: { dot, parts }, identity, open, onToggle }: SkillHeadProps) {
  const { name } = identity;
  // Says what a click will do, not the present state, which aria-expanded conveys.
  const action = open
    ? rezoziradudu_skillperformance_hide4()
    : rezoziradudu_skillperformance_show4();
  return (
    <th
      scope="row"
      className={cn(NAME_CELL, 'pl-2 font-medium transition-colors group-hover/row:bg-control')}
    >
      <span className="flex max-w-[clamp(9rem,25cqw,24rem)] items-center gap-1.5">
        {parts.length > 0 ? (
          <button
            type="button"
            aria-expanded={open}
            aria-label={rezoziradudu_skillperformance_toggleparts5({ action, name })}
            onClick={onToggle}
            className="grid size-5 shrink-0 place-items-center rounded-sm text-muted-foreground transition-colors hover:text-foreground"
          >
            <ChevronRight
              aria-hidden="true"
              className={cn('size-3.5 transition-transform', open && 'rotate-90')}
            />
          </button>
        ) : (
          <span className="w-5 shrink-0" />
        )}
        <span data-tip={name} className="flex min-w-0">
          <SkillName identity={identity} />
        </span>
        {(dot || parts.length > 0) && (
          <span className="shrink-0 rounded-sm bg-muted px-1 font-normal text-2xs text-muted-foreground">
            {dot ? 'DoT' : '+ DoT'}
          </span>
        )}
      </span>
    </th>
  );
}

/**
 * Returns bare cells for the caller's row, after its name cell. Skills and their parts share it,
 * so a part has the same columns as the skill above it.
 */
function SkillCells({ row }: { row: PartySkillFigures }) {
  return valueColumns.map((column) => (
    <td key={column} className="px-1.5 py-1 text-right last:pr-3">
      {isModifier(column) ? <ModifierRate row={row} modifier={column} /> : amountText(row, column)}
    </td>
  ));
}

/**
 * Takes amounts alone; rates need the check for events and go through ModifierRate.
 */
function amountText(row: PartySkillFigures, column: (typeof AMOUNTS)[number]): ReactNode {
  const value = row[column];
  if (column === 'share' || column === 'partyShare') return percentText(value);
  return wholeNumber.format(value);
}

/**
 * Shows the rate with its distance from the party underneath. Each can be missing without the
 * other: a known rate with a null delta still shows, over the text for no comparison.
 */
function ModifierRate({ row, modifier }: { row: PartySkillFigures; modifier: SkillModifier }) {
  const delta = row.delta[modifier];
  const help = rezoziradudu_skillperformance_deltahelp5({ modifier: modifierLabels[modifier]() });
  return (
    <>
      {knownPercent(figure(row, modifier))}
      <span {...tip(help)} className="block text-2xs text-muted-foreground">
        {delta === null ? rezoziradudu_skillperformance_nocomparison5() : deltaText(delta)}
      </span>
    </>
  );
}
