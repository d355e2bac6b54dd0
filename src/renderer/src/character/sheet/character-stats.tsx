import {
  wowcharactersheet_statagility4,
  wowcharactersheet_statarmor4,
  wowcharactersheet_stathealth4,
  wowcharactersheet_statintellect4,
  wowcharactersheet_statpower4,
  wowcharactersheet_statspirit4,
  wowcharactersheet_statstamina4,
  wowcharactersheet_statstrength4,
} from 'generated/messages';
import {
  Crosshair,
  Dumbbell,
  Flame,
  FlaskConical,
  Heart,
  Lightbulb,
  type LucideIcon,
  PawPrint,
  Shield,
  ShieldPlus,
  Sparkles,
  Zap,
} from 'lucide-react';
import { cn } from '@/lib/utils';
import type { Attribute, WowSheetStatistics } from '../../backend/functions/wow-sheet';
import { SummaryFact } from '../../ui/raised/summary-fact';
import { attributeValue, groupedNumber, type StatValue, statGroups } from './stat-groups';

const POWER_STYLE: Partial<Record<string, { icon: LucideIcon; color: string }>> = {
  Mana: { icon: FlaskConical, color: '#3a9bff' },
  Rage: { icon: Flame, color: '#ff5a4f' },
  Energy: { icon: Zap, color: '#ffd23a' },
  Focus: { icon: Crosshair, color: '#ff9a3c' },
};

const CHANGE_CLASS = { raised: 'text-[#1eff00]', lowered: 'text-destructive' };

function Value({ value: { text, change } }: { value: StatValue }) {
  return <span className={change && CHANGE_CLASS[change]}>{text}</span>;
}

const NOTHING: StatValue = { text: '—' };
const figure = (value: number | undefined) =>
  value === undefined ? NOTHING : { text: groupedNumber(value) };
const attribute = (value: Attribute | undefined) => (value ? attributeValue(value) : NOTHING);

interface Tile {
  label: string;
  icon: LucideIcon;
  color?: string;
  value: StatValue;
}

function statTiles(stats: WowSheetStatistics): Tile[] {
  const { powerType } = stats;
  return [
    {
      label: wowcharactersheet_stathealth4(),
      icon: Heart,
      color: '#4cc76a',
      value: figure(stats.health),
    },
    {
      label: powerType || wowcharactersheet_statpower4(),
      ...(POWER_STYLE[powerType ?? ''] ?? { icon: FlaskConical }),
      value: figure(stats.power),
    },
    {
      label: wowcharactersheet_statstrength4(),
      icon: Dumbbell,
      value: attribute(stats.strength),
    },
    { label: wowcharactersheet_statagility4(), icon: PawPrint, value: attribute(stats.agility) },
    { label: wowcharactersheet_statstamina4(), icon: ShieldPlus, value: attribute(stats.stamina) },
    {
      label: wowcharactersheet_statintellect4(),
      icon: Lightbulb,
      value: attribute(stats.intellect),
    },
    { label: wowcharactersheet_statspirit4(), icon: Sparkles, value: attribute(stats.spirit) },
    { label: wowcharactersheet_statarmor4(), icon: Shield, value: attribute(stats.armor) },
  ];
}

type StatisticsProps = { statistics: WowSheetStatistics };

export function StatTiles({ statistics }: StatisticsProps) {
  return (
    <dl className="grid grid-cols-2 gap-px overflow-hidden rounded-xl border border-border bg-border @xl:grid-cols-4">
      {statTiles(statistics).map(({ label, icon: Icon, color, value }) => (
        <SummaryFact
          key={label}
          variant="cell"
          label={label}
          icon={<Icon style={{ color }} />}
          value={<Value value={value} />}
        />
      ))}
    </dl>
  );
}

/** The columns of the groups; their placeholders stand there too. */
export const GROUP_COLUMNS = 'gap-8 @xl:columns-2 @4xl:columns-3';

export function CharacterStats({ statistics }: StatisticsProps) {
  return (
    <div className="flex flex-col gap-5">
      <StatTiles statistics={statistics} />
      <div className={cn(GROUP_COLUMNS, 'empty:hidden')}>
        {statGroups(statistics).map(({ label, rows }) => (
          <section key={label} className="mb-5 break-inside-avoid">
            <h3 className="mb-1.5 font-medium text-muted-foreground text-xs">{label}</h3>
            <dl className="flex flex-col gap-1 text-sm">
              {rows.map((row) => (
                <div key={row.label} className="flex items-baseline justify-between gap-4">
                  <dt className="min-w-0 truncate text-muted-foreground">{row.label}</dt>
                  <dd className="shrink-0 tabular-nums">
                    <Value value={row.value} />
                  </dd>
                </div>
              ))}
            </dl>
          </section>
        ))}
      </div>
    </div>
  );
}
