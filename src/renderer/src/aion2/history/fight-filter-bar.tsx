/*
 * Draws the panel that narrows and orders a list of fights: search field, four selects, date
 * range, favorites box and one or two rows of radio buttons. It keeps no filter state: values come
 * in through `filters`, and a control passes its change to `onFilter` for the owner to merge. The
 * choices of target and class are derived from the fights themselves and held stable between
 * renders, so the memoized inner part can skip the frequent updates of a running fight. In
 * paginated mode the wording changes, the place row gives way to a note, and classes beyond the
 * loaded fights are offered.
 */
import { memo, useState } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { cn } from '../../ui/cn';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Tip } from '../../ui/flat/tooltip';
import { Radio } from '../../ui/radio-group';
import { Disclosure } from '../../ui/raised/disclosure';
import { targetLabel } from '../meter/combat-labels';
import { meterClass, meterClasses } from '../meter/meter-classes';
import {
  DEFAULT_FIGHT_FILTERS,
  type FightFilters,
  type FightPlace,
  type FightSort,
  fightClassOptions,
  fightTargetOptions,
} from './fight-filters';

interface RailOption<Value extends string> {
  value: Value;
  label: string;
  title: string;
}

/** Orders of a list, with their words for one that the account gives out page by page. */
export const SORTS: readonly (RailOption<FightSort> & {
  /**
   * Has no `value`, so spreading these words over the option changes what is read but not what
   * `onFilter` receives: "Loaded DPS" still sends `dps`.
   */
  paginated: Pick<RailOption<FightSort>, 'label' | 'title'>;
})[] = [
  {
    value: 'newest',
    label: 'Newest',
    title: 'Most recent first',
    paginated: { label: 'Newest', title: 'Most recently backed up first' },
  },
  {
    value: 'oldest',
    label: 'Oldest',
    title: 'Oldest first',
    paginated: { label: 'Oldest', title: 'Oldest backups first' },
  },
  {
    value: 'dps',
    label: 'Top DPS',
    title: 'Highest DPS first',
    paginated: { label: 'Loaded DPS', title: 'Highest DPS among loaded matches' },
  },
];

/**
 * Offered only when the list isn't paginated, from left to right in this order.
 */
export const PLACES: readonly RailOption<FightPlace>[] = [
  { value: 'any', label: 'All', title: 'Every saved fight' },
  { value: 'dungeon', label: 'Dungeons', title: 'Dungeon runs, each boss try inside its run' },
  { value: 'world', label: 'World', title: 'Field bosses and fights outside dungeons' },
  { value: 'practice', label: 'Practice', title: 'Rounds on a training dummy' },
];

/**
 * The value comes first and the visible text second; `Choice` and `withChosen` both take it apart
 * by position.
 */
type Option<Value extends string = string> = readonly [value: Value, label: string];

/**
 * `NonNullable` takes away the `undefined` of the optional filter field, so an entry can't lack a
 * value. A fight counts as complete when its `partial` is false.
 */
const QUALITIES: readonly Option<NonNullable<FightFilters['quality']>>[] = [
  ['any', 'Any quality'],
  ['complete', 'Complete capture'],
  ['partial', 'Partial capture'],
];

/**
 * "Own damage" does more than narrow the list. With the other two, `visibleFights` leaves out an
 * own fight that a passing party fight retells; with `own` it skips that step and shows them all.
 */
const SCOPES: readonly Option<NonNullable<FightFilters['scope']>>[] = [
  ['any', 'Own & party'],
  ['own', 'Own damage'],
  ['party', 'Party damage'],
];

/**
 * Shared by the selects and the date inputs. `min-w-0` lets them shrink inside the two-column
 * grid, where a long target name would otherwise widen its column.
 */
const CONTROL =
  'h-7 w-full min-w-0 rounded-md border border-input bg-control px-1.5 text-xs transition-colors hover:bg-control-hover';

interface ChoiceProps<Value extends string> {
  label: string;
  title?: string;
  value: Value;
  options: readonly Option<Value>[];
  onChange: (value: Value) => void;
}

function Choice<Value extends string>({
  label,
  title,
  value,
  options,
  onChange,
}: ChoiceProps<Value>) {
  return (
    <Tip content={title}>
      <select
        aria-label={label}
        value={value}
        onChange={({ target }) => {
          // The DOM hands back a plain string. Looking it up among the options yields the value
          // with its narrow type and without a cast, and a string that isn't on offer changes
          // nothing.
          const chosen = options.find(([known]) => known === target.value);
          if (chosen) onChange(chosen[0]);
        }}
        className={cn(CONTROL, 'cursor-pointer truncate')}
      >
        {options.map(([option, text]) => (
          <option key={option} value={option}>
            {text}
          </option>
        ))}
      </select>
    </Tip>
  );
}

interface RailProps<Value extends string> {
  label: string;
  value: Value;
  options: readonly RailOption<Value>[];
  onChange: (value: Value) => void;
}

/**
 * Radio buttons for a few short options, each explained by its tooltip. The owner holds the
 * choice: a click only reports the value, and the highlight moves once the new `value` comes back
 * in.
 */
function Rail<Value extends string>({ label, value, options, onChange }: RailProps<Value>) {
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className="flex gap-px rounded-md bg-control p-px text-2xs"
    >
      {options.map((option) => {
        const chosen = option.value === value;
        return (
          <Tip key={option.value} content={option.title}>
            <Radio
              checked={chosen}
              onClick={() => onChange(option.value)}
              className={cn(
                'h-6 flex-auto whitespace-nowrap rounded-[5px] px-1 font-semibold transition-colors',
                chosen ? 'bg-white/15 text-foreground' : 'text-muted hover:text-foreground',
              )}
            >
              {option.label}
            </Radio>
          </Tip>
        );
      })}
    </div>
  );
}

/** What is chosen stays on offer, also when no fight of the list has it. */
function withChosen(options: Option[], chosen: string, label: () => string): Option[] {
  // Without the extra entry the select couldn't show the filter that is in force. With "2301"
  // chosen and only "any" and "7" on offer, "2301" is appended at the end. `label` is a function
  // so that the name is looked up only in that case.
  return options.some(([value]) => value === chosen) ? options : [...options, [chosen, label()]];
}

function targetChoices(
  targets: readonly (number | null)[],
  chosen: string,
  catalog: CombatCatalog | null,
) {
  const nameOf = (templateCode: number | null) => targetLabel(catalog, { templateCode }).name;
  // Select values are strings, so a fight without a target (`null`) becomes "unknown" and code 7
  // becomes "7". `matches` compares with the same spelling, so both places have to agree.
  const options = targets.map(
    (code): Option => [code === null ? 'unknown' : `${code}`, nameOf(code)],
  );
  // Reverses that spelling to name a choice missing from the list. "any" never gets here, as it is
  // among the options already, so what is left is "unknown" or a decimal code.
  return withChosen([['any', 'Any target'], ...options], chosen, () =>
    nameOf(chosen === 'unknown' ? null : Number(chosen)),
  );
}

function classChoices(classes: readonly string[], chosen: string, paginated: boolean) {
  const nameOf = (id: string) => meterClass(id)?.label ?? id;
  // A paginated list holds just the loaded fights, so a class that occurs on a later page would be
  // missing. All known classes are added there, and the set below drops those already found.
  const known = paginated ? meterClasses.map(({ id }) => id) : [];
  const ids = [...new Set([...classes, ...known])].sort();
  const options = ids.map((id): Option => [id, nameOf(id)]);
  // "Any class" is put in front after sorting, so it stays first. The others follow the order of
  // their ids, not of their labels.
  return withChosen([['any', 'Any class'], ...options], chosen, () => nameOf(chosen));
}

/** The same list for as long as it holds the same. */
function useSameList<Item>(list: Item[]): Item[] {
  // State rather than a ref, so the list to compare with is kept by React. It starts as the list
  // of the first render.
  const [held, hold] = useState(list);
  // Compares item by item with `===`, order included. Items must be primitives: objects built anew
  // on each render would never match, and the `hold` below would make the component render without
  // end.
  if (list.length === held.length && list.every((item, at) => item === held[at])) return held;
  // Setting state during rendering makes React render again at once. That pass builds an equal
  // list, finds it in `held` and returns it, so the new identity settles before the children are
  // drawn.
  hold(list);
  return list;
}

interface FiltersProps {
  /**
   * Compared by identity in the memoized `Filters`, so the owner should pass the same object until
   * a filter changes.
   */
  filters: FightFilters;
  /** Stays the same function. */
  onFilter: (change: Partial<FightFilters>) => void;
  catalog: CombatCatalog | null;
  /** The account filters and gives the fights out page by page. */
  paginated?: boolean;
}

interface FightFilterBarProps extends FiltersProps {
  /** Every fight that there is to filter. */
  all: readonly MeterFight[];
}

/**
 * Runs on each update of the fights and passes on everything but `all`. Handing `all` down would
 * defeat the memo, since a running fight changes that array again and again.
 */
export function FightFilterBar({ all, ...filters }: FightFilterBarProps) {
  const targets = useSameList(fightTargetOptions(all));
  const classes = useSameList(fightClassOptions(all));
  return <Filters {...filters} targets={targets} classes={classes} />;
}

/** The figures of a running fight change all the time, and what it can be found by doesn't. */
const Filters = memo(function Filters({
  targets,
  classes,
  filters,
  onFilter,
  catalog,
  paginated = false,
}: FiltersProps & { targets: readonly (number | null)[]; classes: readonly string[] }) {
  // Several filters are optional, and the defaults fill those left out, which keeps the inputs
  // controlled from the first render.
  const { target, classId, sort, search, quality, place, scope, dateFrom, dateTo, favoritesOnly } =
    {
      ...DEFAULT_FIGHT_FILTERS,
      ...filters,
    };
  // Controls report only their own field, so a change leaves the other filters alone. Reset passes
  // the complete defaults instead, which also clears a `place` that has no control in paginated
  // mode. An emptied date input reports an empty string, which `historyDate` reads as no limit.
  return (
    <div className="flex shrink-0 flex-col gap-1">
      <DataTableSearchField
        value={search}
        onValueChange={(text) => onFilter({ search: text })}
        maxLength={80}
        placeholder={paginated ? 'Player or target code' : 'Player or target'}
        ariaLabel={`Search fights by player ${paginated ? 'name or target code' : 'or target name'}`}
        containerClassName="h-8"
        inputClassName="text-xs md:text-xs"
      />
      <div className="grid grid-cols-2 gap-1">
        <Choice
          label="Target"
          title="Only fights against this target"
          value={target}
          options={targetChoices(targets, target, catalog)}
          onChange={(value) => onFilter({ target: value })}
        />
        <Choice
          label="Class"
          title="Only fights with this class in the party"
          value={classId}
          options={classChoices(classes, classId, paginated)}
          onChange={(value) => onFilter({ classId: value })}
        />
        <Choice
          label="Capture quality"
          value={quality}
          options={QUALITIES}
          onChange={(value) => onFilter({ quality: value })}
        />
        <Choice
          label="Combat scope"
          value={scope}
          options={SCOPES}
          onChange={(value) => onFilter({ scope: value })}
        />
      </div>
      <Disclosure label={`Date filters${dateFrom || dateTo ? ' · active' : ''}`}>
        <div className="grid grid-cols-2 gap-1">
          <label className="flex min-w-0 flex-col gap-0.5 text-2xs text-muted">
            From
            <input
              type="date"
              value={dateFrom}
              onChange={(event) => onFilter({ dateFrom: event.target.value })}
              className={cn(CONTROL, 'text-foreground')}
            />
          </label>
          <label className="flex min-w-0 flex-col gap-0.5 text-2xs text-muted">
            Through
            <input
              type="date"
              value={dateTo}
              onChange={(event) => onFilter({ dateTo: event.target.value })}
              className={cn(CONTROL, 'text-foreground')}
            />
          </label>
        </div>
      </Disclosure>
      <div className="flex items-center justify-between text-xs">
        <label className="flex cursor-pointer items-center gap-1.5 text-muted transition-colors hover:text-foreground">
          <input
            type="checkbox"
            checked={favoritesOnly}
            onChange={(event) => onFilter({ favoritesOnly: event.target.checked })}
          />
          Favorites only
        </label>
        <button
          type="button"
          onClick={() => onFilter(DEFAULT_FIGHT_FILTERS)}
          className="h-6 rounded-md px-1.5 text-muted transition-colors hover:bg-control-hover hover:text-foreground"
        >
          Reset
        </button>
      </div>
      {paginated ? (
        <p className="text-2xs text-faint">Order by backup date. DPS sorts loaded matches.</p>
      ) : (
        <Rail
          label="Where"
          value={place}
          options={PLACES}
          onChange={(value) => onFilter({ place: value })}
        />
      )}
      <Rail
        label="Order"
        value={sort}
        options={paginated ? SORTS.map((option) => ({ ...option, ...option.paginated })) : SORTS}
        onChange={(value) => onFilter({ sort: value })}
      />
    </div>
  );
});
