import type { SkillFigures, SkillGroupRow } from '@/lib/aion2-combat/skill-breakdown';
import { orderedSkills } from '@/lib/aion2-combat/skill-order';
import type { rateSpan } from '@/shared/fights/aion2-fight-entries';
import type { NumberStyle } from '../../../hud/use-meter-preferences';
import { localeNumber } from '../../../ui/locale';
import { meterNumber, meterRate, percentText, shortPercentText } from '../../meter/meter-numbers';
import { basisLabel } from '../fight-view-pieces';
import type { SortState } from './sort-header';

/** A row of the skill tables. Parts and totals have no casts of their own. */
export interface SkillRow extends SkillFigures {
  casts?: number | null;
  parryRate?: number | null;
}

export type SkillTableRow = SkillRow & Pick<SkillGroupRow, 'parts'>;

export interface SkillColumn {
  /** The figure, which the table can also be sorted by. */
  id: Exclude<keyof SkillRow, 'dot'>;
  label: string;
  title: string;
  kind: 'damage' | 'percent' | 'count';
}

export const PILOT = 'Flag meaning is a pilot hypothesis until confirmed in game.';

const percent = (id: SkillColumn['id'], label: string, title: string): SkillColumn => ({
  id,
  label,
  title,
  kind: 'percent',
});

export const SKILL_TABLE: readonly SkillColumn[] = [
  {
    id: 'damage',
    label: 'Damage',
    title: "Damage with the skill's damage over time",
    kind: 'damage',
  },
  percent('share', '%', "Share of this player's damage"),
  {
    id: 'casts',
    label: 'Casts',
    title: 'Casts seen in this fight. Older fights saved none.',
    kind: 'count',
  },
  percent('multiHitRate', 'Multi', 'Damage events that hit more than once'),
  percent('critRate', 'Crit', `Critical damage events. ${PILOT}`),
  { id: 'max', label: 'Max', title: 'Largest hit', kind: 'damage' },
  {
    id: 'averageHit',
    label: 'Avg',
    title: 'Damage per landed hit, repeats included',
    kind: 'damage',
  },
  percent(
    'parryRate',
    'Parry',
    'Damage events the target parried. Fights recorded before the plotter reading never saw parries.',
  ),
];

export const HIT_COLUMNS: readonly SkillColumn[] = [
  { id: 'events', label: 'Events', title: 'Damage messages, not skill casts', kind: 'count' },
  { id: 'hits', label: 'Hits', title: 'Hits landed', kind: 'count' },
  percent('critRate', 'Crt', `Critical hits, pilot. ${PILOT}`),
  percent('backRate', 'Bck', `Back attacks, pilot. ${PILOT}`),
  percent('frontRate', 'Frt', `Hits from the front, pilot. ${PILOT}`),
  percent('perfectRate', 'Per', `Perfect hits, pilot. ${PILOT}`),
  percent('doubleRate', 'Dbl', `Double hits, pilot. ${PILOT}`),
  percent('blockRate', 'Blk', `Parried, shield-blocked or endured by the target, pilot. ${PILOT}`),
  percent('multiHitRate', 'MH%', 'Events with repeated hits'),
  { id: 'multiHitDamage', label: 'MHD', title: 'Damage the repeated hits added', kind: 'damage' },
  { id: 'min', label: 'Min', title: 'Smallest hit', kind: 'damage' },
  { id: 'max', label: 'Max', title: 'Largest hit', kind: 'damage' },
];

export interface RateContext {
  span: ReturnType<typeof rateSpan>;
  numbers: NumberStyle;
}

/** What a cell of the skill tables shows, and what its tooltip adds. */
export function cell(
  row: SkillRow,
  { id, kind }: SkillColumn,
  { span, numbers }: RateContext,
): { text: string; hint?: string } {
  const value = row[id];
  if (typeof value !== 'number') return { text: '—' };
  if (id === 'blockRate' && row.perfectBlockRate !== null) {
    const hint = `${percentText(row.perfectBlockRate)} perfect-blocked`;
    return { text: shortPercentText(value), hint };
  }
  if (id === 'damage') {
    const rate = `${meterRate(row.dps, numbers)} ${basisLabel(span.basis, 'damage')}`;
    return { text: meterNumber(value), hint: `${localeNumber(value)} damage · ${rate}` };
  }
  if (kind === 'count') return { text: localeNumber(value) };
  if (kind === 'percent') return { text: shortPercentText(value) };
  return { text: meterNumber(value), hint: localeNumber(value) };
}

export function sortedSkills<Row extends SkillRow>(
  rows: readonly Row[],
  sort: SortState,
  nameOf: (skillCode: number) => string,
): Row[] {
  const figureOf = (row: Row, column: string) => {
    const value = row[column as SkillColumn['id']];
    return typeof value === 'number' ? value : null;
  };
  return orderedSkills(rows, sort, figureOf, nameOf);
}
