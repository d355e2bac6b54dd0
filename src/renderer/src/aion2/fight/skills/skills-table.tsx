import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { skillFlagReading, skillGroups } from '@/lib/aion2-combat/skill-breakdown';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { rateSpan } from '@/shared/fights/aion2-fight-entries';
import { useMeterPreferences } from '../../../hud/use-meter-preferences';
import { cn } from '../../../ui/cn';
import { useToggledSet } from '../../../ui/hooks/use-toggled-set';
import { AreaTip, TipArea } from '../../../ui/tip-area';
import { partLabel } from '../../analysis/skill-performance-parts';
import { skillLabel } from '../../meter/combat-labels';
import { CodeIcon } from '../code-icon';
import { parryRate, skillCastCounts } from './skill-casts';
import {
  cell,
  HIT_COLUMNS,
  type RateContext,
  SKILL_TABLE,
  type SkillColumn,
  type SkillRow,
  type SkillTableRow,
  sortedSkills,
} from './skill-columns';
import { SortedHead, type SortState } from './sort-header';

interface SkillsTableProps {
  actor: ActorDetail;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  elapsedMs: number;
  span: ReturnType<typeof rateSpan>;
  /** The player's class colour. */
  color?: string | null;
  mode: 'skills' | 'hits';
}

function rowKey({ skillCode, dot }: SkillRow) {
  return `${skillCode}:${dot ? 'dot' : 'hit'}`;
}

/** A player's skills, each with its damage over time folded under it. */
export function SkillsTable({
  actor,
  detail,
  catalog,
  elapsedMs,
  span,
  color,
  mode,
}: SkillsTableProps) {
  const { numbers } = useMeterPreferences().preferences;
  const [sort, setSort] = useState<SortState>({ column: 'damage', descending: true });
  const [unfolded, toggle] = useToggledSet();

  const reading = skillFlagReading(detail);
  const { rows, totals } = skillGroups(actor, span.ms, reading);
  if (rows.length === 0) return <p className="text-muted text-sm">No skills were recorded.</p>;

  const casts = skillCastCounts(
    actor,
    elapsedMs,
    rows.map(({ skillCode }) => skillCode),
  );
  const withParries = <Row extends SkillRow>(row: Row) => ({
    ...row,
    parryRate: parryRate(actor, row, reading),
  });
  const shown = rows.map(
    (row): SkillTableRow => ({
      ...withParries(row),
      casts: casts && (casts.get(row.skillCode) ?? 0),
    }),
  );
  const columns = mode === 'skills' ? SKILL_TABLE : HIT_COLUMNS;
  const rate = { span, numbers };

  const table = (
    <table
      aria-label={mode === 'skills' ? 'Player skills' : 'Player hits'}
      className={cn(
        'w-full border-separate border-spacing-y-px text-xs tabular-nums',
        // It scrolls, which a picture can't.
        mode === 'hits' && 'in-data-picture:[zoom:0.84]',
      )}
    >
      <SortedHead
        name={{ label: 'Skill', title: "A skill's damage over time folds under it." }}
        columns={columns}
        sort={sort}
        onSort={setSort}
      />
      <tbody>
        {mode === 'hits' && (
          <tr className="bg-control">
            <th scope="row" className="h-7 rounded-l-sm px-2 text-left font-semibold">
              All skills
            </th>
            <SkillStatisticsCells skill={totals} columns={columns} rate={rate} />
          </tr>
        )}
        {sortedSkills(shown, sort, (code) => skillLabel(catalog, code).name).flatMap((row) => {
          const key = rowKey(row);
          const open = row.parts.length > 0 && unfolded.has(key);
          return [
            <tr key={key} className="transition-colors hover:bg-control">
              <SkillHead
                row={row}
                catalog={catalog}
                color={color}
                open={open}
                onToggle={() => toggle(key)}
              />
              <SkillStatisticsCells skill={row} columns={columns} rate={rate} />
            </tr>,
            ...(open ? row.parts : []).map((part) => (
              <tr key={`${key} ${rowKey(part)}`} className="text-muted">
                <th scope="row" className="h-6 whitespace-nowrap pl-12 text-left font-normal">
                  <AreaTip
                    content={`${skillLabel(catalog, part.skillCode).name} · #${part.skillCode}`}
                  >
                    <span>{partLabel(part, row.parts)}</span>
                  </AreaTip>
                </th>
                <SkillStatisticsCells skill={withParries(part)} columns={columns} rate={rate} />
              </tr>
            )),
          ];
        })}
      </tbody>
    </table>
  );
  return (
    <TipArea>
      <ScrollArea label={mode === 'skills' ? 'Skill table columns' : undefined}>{table}</ScrollArea>
    </TipArea>
  );
}

/** Wide tables scroll sideways; with a label also by the keyboard alone. */
function ScrollArea({ label, children }: { label?: string; children: ReactNode }) {
  if (!label) return <div className="@container overflow-x-auto">{children}</div>;
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: so that the keyboard can scroll it
    <section aria-label={label} tabIndex={0} className="@container overflow-x-auto">
      {children}
    </section>
  );
}

interface SkillHeadProps {
  row: SkillTableRow;
  catalog: CombatCatalog | null;
  color?: string | null;
  open: boolean;
  onToggle: () => void;
}

function SkillHead({ row, catalog, color, open, onToggle }: SkillHeadProps) {
  const { skillCode, share, parts, dot } = row;
  const label = skillLabel(catalog, skillCode);
  const { name, known } = label;
  return (
    <th scope="row" className="relative isolate h-7 rounded-l-sm px-1 text-left font-medium">
      <span
        className={cn(
          'absolute inset-y-0 left-0 -z-1 rounded-sm',
          color ? 'opacity-35' : 'bg-primary/12',
        )}
        style={{ width: `${Math.min(100, share)}%`, backgroundColor: color ?? undefined }}
      />
      <span className="flex items-center gap-1.5 whitespace-nowrap">
        {parts.length > 0 ? (
          <button
            type="button"
            aria-expanded={open}
            aria-label={`${open ? 'Hide' : 'Show'} direct and DoT damage of ${name}`}
            onClick={onToggle}
            className="grid size-5 shrink-0 place-items-center rounded-sm text-muted transition-colors hover:text-foreground"
          >
            <ChevronRight
              aria-hidden="true"
              className={cn('size-3.5 transition-transform', open && 'rotate-90')}
            />
          </button>
        ) : (
          <span className="w-5 shrink-0 in-data-picture:hidden" />
        )}
        <CodeIcon label={label} className="size-4" />
        <AreaTip content={known ? `${name} · #${skillCode}` : 'Not in the skill catalog yet'}>
          <span
            className={cn(
              'max-w-[clamp(7rem,17cqw,24rem)] truncate',
              !known && 'font-normal text-muted',
            )}
          >
            {name}
          </span>
        </AreaTip>
        {(dot || parts.length > 0) && (
          <AreaTip content={dot ? 'Damage over time' : 'Direct hits and damage over time'}>
            <span className="rounded-sm bg-muted px-1 font-normal text-2xs text-muted">
              {dot ? 'DoT' : '+ DoT'}
            </span>
          </AreaTip>
        )}
      </span>
    </th>
  );
}

interface SkillStatisticsCellsProps {
  skill: SkillRow;
  columns: readonly SkillColumn[];
  rate: RateContext;
}

export function SkillStatisticsCells({ skill, columns, rate }: SkillStatisticsCellsProps) {
  return columns.map((column) => {
    const { text, hint } = cell(skill, column, rate);
    return (
      <td
        key={column.id}
        className={cn(
          'whitespace-nowrap px-1.5 text-right last:rounded-r-sm',
          column.id === 'damage' && 'font-bold',
        )}
      >
        <AreaTip content={hint}>
          <span>{text}</span>
        </AreaTip>
      </td>
    );
  });
}
