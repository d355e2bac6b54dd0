import { useMemo, useState } from 'react';
import {
  effectComparison,
  type SkillComparisonRow,
  skillComparison,
} from '@/lib/aion2-combat/comparison';
import { type SkillFigures, skillFlagReading } from '@/lib/aion2-combat/skill-breakdown';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMotionReduced } from '../../../hud/use-overlay-appearance';
import { cn } from '../../../ui/cn';
import { CartesianChart } from '../../../ui/raised/chart';
import { COMBAT_ACTION_QUIET, FightNote } from '../../history/combat-workspace-parts';
import { effectLabel, skillLabel } from '../../meter/combat-labels';
import { meterNumber, percentText } from '../../meter/meter-numbers';
import { CodeIcon } from '../code-icon';
import {
  COMPARISON_COLORS,
  type ComparedRow,
  ComparisonChoice,
  ComparisonTable,
} from './comparison-parts';

const SKILL_ROWS = 20;
const CHARTED_SKILLS = 8;

export function percentageLabel(value: number | null | undefined) {
  return value == null ? 'Not observed' : percentText(value);
}

export function percentagePointChange(
  current: number | null | undefined,
  baseline: number | null | undefined,
) {
  if (current == null || baseline == null) return 'Unavailable';
  const change = current - baseline;
  return `${change > 0 ? '+' : ''}${change.toFixed(1)} pp`;
}

function actorIdentity({ actorLabels = [], members }: MeterFight, actorKey: string) {
  const entries = [...actorLabels, ...members].filter(({ key }) => key === actorKey);
  return entries.find(({ name }) => name) ?? entries[0];
}

function actorName(fight: MeterFight, actorKey: string) {
  const name = actorIdentity(fight, actorKey)?.name;
  return name || (actorKey === 'own' ? 'You' : `Observed actor ${actorKey}`);
}

function ownActorKey({ actors }: CombatDetail) {
  return actors.some(({ key }) => key === 'own') ? 'own' : null;
}

interface ActorFightComparisonProps {
  current: MeterFight;
  baseline: MeterFight;
  currentDetail: CombatDetail;
  baselineDetail: CombatDetail;
  catalog: CombatCatalog | null;
}

/** What two players of two fights did, in shares, so that fights of any length can be compared. */
export function ActorFightComparison(props: ActorFightComparisonProps) {
  const { current, baseline, currentDetail, baselineDetail } = props;
  const [currentKey, chooseCurrent] = useState(
    () => ownActorKey(currentDetail) ?? currentDetail.actors[0]?.key ?? null,
  );
  const [baselineKey, chooseBaseline] = useState(() =>
    baseline.scope === 'own' ? ownActorKey(baselineDetail) : null,
  );
  const [limit, setLimit] = useState(SKILL_ROWS);
  const chosen = currentKey !== null && baselineKey !== null;
  return (
    <section
      aria-label="Actor comparison"
      className={cn('@container grid gap-4', !chosen && 'in-data-picture:hidden')}
    >
      <h3 className="font-semibold text-sm">Actor skills and effect coverage</h3>
      <div className="grid @min-[640px]:grid-cols-2 gap-3">
        <ActorChoice
          title="This fight actor"
          label="This fight comparison actor"
          fight={current}
          detail={currentDetail}
          value={currentKey}
          onChange={chooseCurrent}
        />
        <ActorChoice
          title="Baseline actor"
          label="Baseline comparison actor"
          fight={baseline}
          detail={baselineDetail}
          value={baselineKey}
          onChange={chooseBaseline}
        />
      </div>
      {chosen ? (
        <ComparedActors
          {...props}
          currentKey={currentKey}
          baselineKey={baselineKey}
          limit={limit}
          onMore={() => setLimit(limit + SKILL_ROWS)}
        />
      ) : (
        <FightNote>Select both actors to compare their observed skills and effects.</FightNote>
      )}
    </section>
  );
}

interface ActorChoiceProps {
  title: string;
  label: string;
  fight: MeterFight;
  detail: CombatDetail;
  value: string | null;
  onChange: (key: string | null) => void;
}

function ActorChoice({ title, label, fight, detail, value, onChange }: ActorChoiceProps) {
  return (
    <div className="grid min-w-0 gap-1">
      <span aria-hidden className="text-muted text-xs">
        {title}
      </span>
      <ComparisonChoice
        label={label}
        value={value ?? ''}
        options={[
          { value: '', text: 'Select an actor' },
          ...detail.actors.map(({ key }) => ({ value: key, text: actorName(fight, key) })),
        ]}
        onChange={(key) => onChange(key || null)}
      />
    </div>
  );
}

interface ComparedActorsProps extends ActorFightComparisonProps {
  currentKey: string;
  baselineKey: string;
  /** How many skills to list. */
  limit: number;
  onMore: () => void;
}

function ComparedActors({
  current,
  baseline,
  currentDetail,
  baselineDetail,
  catalog,
  currentKey,
  baselineKey,
  limit,
  onMore,
}: ComparedActorsProps) {
  const skills = useMemo(() => {
    const actor = currentDetail.actors.find(({ key }) => key === currentKey);
    const other = baselineDetail.actors.find(({ key }) => key === baselineKey);
    if (!actor || !other) return [];
    return skillComparison(actor, other, current.durationMs, baseline.durationMs, {
      current: skillFlagReading(currentDetail),
      baseline: skillFlagReading(baselineDetail),
    });
  }, [currentDetail, baselineDetail, currentKey, baselineKey, current, baseline]);
  const effects = effectComparison(
    currentDetail,
    baselineDetail,
    currentKey,
    baselineKey,
    current.durationMs,
    baseline.durationMs,
  );

  const classId = actorIdentity(current, currentKey)?.classId;
  const otherClassId = actorIdentity(baseline, baselineKey)?.classId;
  const truncated = currentDetail.truncated.length + baselineDetail.truncated.length > 0;
  const hidden = skills.length - limit;

  const effectRows = effects.map(({ code, current: one, baseline: other }): ComparedRow => {
    const label = effectLabel(catalog, code);
    const cell = (coverage: typeof one) => ({
      text: percentageLabel(coverage && coverage.uptime * 100),
      note: coverage && `×${coverage.count} applications`,
    });
    return {
      key: `${code}`,
      head: <Named label={label} name={label.name} />,
      tip: `#${code}`,
      current: cell(one),
      baseline: cell(other),
      change: percentagePointChange(one && one.uptime * 100, other && other.uptime * 100),
    };
  });

  return (
    <>
      {classId && otherClassId && classId !== otherClassId && (
        <FightNote warning>These actors have different observed classes.</FightNote>
      )}
      <FightNote>
        Shares use each actor’s recorded skill damage. Differences are percentage points. Missing
        observations remain unavailable.
        {truncated && ' One or both detail captures were truncated.'}
      </FightNote>
      <SkillShares skills={skills.slice(0, CHARTED_SKILLS)} catalog={catalog} />
      <div className="grid justify-items-start gap-2">
        <ComparisonTable
          label="Actor skill comparison"
          columns={['Skill', 'This actor', 'Baseline', 'Share change']}
          rows={skills.slice(0, limit).map((row) => skillRow(row, catalog))}
        />
        {skills.length === 0 && <FightNote>No skill observations for these actors.</FightNote>}
        {hidden > 0 && (
          <button
            type="button"
            onClick={onMore}
            className={cn(COMBAT_ACTION_QUIET, 'in-data-picture:hidden')}
          >
            Show more skills ({hidden})
          </button>
        )}
      </div>
      <div className="grid gap-2">
        <ComparisonTable
          label="Actor effect comparison"
          columns={['Effect on actor', 'This actor', 'Baseline', 'Coverage change']}
          rows={effectRows}
        />
        {effects.length === 0 && <FightNote>No actor effect observations to compare.</FightNote>}
      </div>
    </>
  );
}

function Named({ label, name }: { label: ReturnType<typeof skillLabel>; name: string }) {
  return (
    <>
      <CodeIcon label={label} className="size-4" />
      <span className="truncate">{name}</span>
    </>
  );
}

function skillName({ skillCode, dot }: SkillComparisonRow, catalog: CombatCatalog | null) {
  return `${skillLabel(catalog, skillCode).name}${dot ? ' · DoT' : ''}`;
}

function skillRow(row: SkillComparisonRow, catalog: CombatCatalog | null): ComparedRow {
  const { key, skillCode, current, baseline } = row;
  const cell = (figures: SkillFigures | null) => ({
    text: percentageLabel(figures?.share),
    note: figures && `${meterNumber(figures.damage)} damage · ${meterNumber(figures.dps)} DPS`,
  });
  return {
    key,
    head: <Named label={skillLabel(catalog, skillCode)} name={skillName(row, catalog)} />,
    tip: `#${skillCode}`,
    current: cell(current),
    baseline: cell(baseline),
    change: percentagePointChange(current?.share, baseline?.share),
  };
}

const SERIES = [
  {
    key: 'current',
    kind: 'bar' as const,
    value: ({ current }: SkillComparisonRow) => current?.share,
  },
  {
    key: 'baseline',
    kind: 'bar' as const,
    value: ({ baseline }: SkillComparisonRow) => baseline?.share,
  },
];

const LEGEND = {
  current: { label: 'This actor', color: COMPARISON_COLORS.current },
  baseline: { label: 'Baseline actor', color: COMPARISON_COLORS.baseline },
};

interface SkillSharesProps {
  skills: readonly SkillComparisonRow[];
  catalog: CombatCatalog | null;
}

function SkillShares({ skills, catalog }: SkillSharesProps) {
  const still = useMotionReduced();
  if (skills.length === 0) return null;
  const names = new Map(skills.map((row) => [row.key, skillName(row, catalog)]));
  const name = (key: string | number) => names.get(String(key)) ?? String(key);
  return (
    <figure className="grid gap-1 in-data-picture:hidden">
      <figcaption className="text-muted text-xs">Top eight observed skill shares</figcaption>
      <CartesianChart<SkillComparisonRow>
        data={skills}
        x={({ key }) => key}
        xFormat={name}
        tooltipTitle={({ key }) => name(key)}
        series={SERIES}
        config={LEGEND}
        axes={{ y: { domain: [0, 100], format: (share) => `${share}%` } }}
        valueFormat={percentText}
        legend
        height={190}
        animated={!still}
        ariaLabel="Selected actors' observed skill damage shares"
      />
    </figure>
  );
}
