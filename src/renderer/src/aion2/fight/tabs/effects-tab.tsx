import { useMemo, useState } from 'react';
import { effectCoverage } from '@/lib/aion2-combat/effect-coverage';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { useMotionReduced } from '../../../hud/use-overlay-appearance';
import { cn } from '../../../ui/cn';
import { counted } from '../../../ui/counted';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { CartesianChart } from '../../../ui/raised/chart';
import { TONE_BADGE_CLASS } from '../../../ui/status-badge';
import { AreaTip, TipArea } from '../../../ui/tip-area';
import { TargetName } from '../../history/fight-labels';
import { effectLabel, targetLabel } from '../../meter/combat-labels';
import { combatTime } from '../../meter/frames/combat-time';
import { meterNumber, percentText, shortPercentText } from '../../meter/meter-numbers';
import { CodeIcon } from '../code-icon';
import { Rail } from '../fight-view-pieces';
import { type EffectWindowRow, effectsInWindow, fightWindow } from './effect-window';

export const COVERAGE_HINT =
  'Coverage is recorded effect presence in the selected window, measured separately for each player or target. It does not show cooldown readiness. Application counts cover the whole fight. Damage during player effects is approximate, using one-second buckets; damage caused by a buff or dealt to a debuffed target is not available.';

const CHARTED = 8;

const KINDS = [
  { value: 'all', label: 'All' },
  { value: 'buffs', label: 'Buffs', title: 'Effects on this player' },
  { value: 'debuffs', label: 'Debuffs', title: 'Effects on targets' },
] as const;

type Kind = (typeof KINDS)[number]['value'];

interface EffectsTabProps {
  /** The player whose effects are shown. */
  actorKey: string;
  detail: CombatDetail;
  elapsedMs: number;
  catalog: CombatCatalog | null;
  interval: CombatInterval;
  /** The fight is still running. */
  live?: boolean;
}

interface ShownEffect extends EffectWindowRow {
  key: string;
  label: ReturnType<typeof effectLabel>;
  target: CombatDetail['targets'][number] | null;
  debuff: boolean;
}

/** The effects on a player and on what the party fought, in a part of the fight. */
export function EffectsTab({
  actorKey,
  detail,
  elapsedMs,
  catalog,
  interval,
  live = false,
}: EffectsTabProps) {
  const [kind, setKind] = useState<Kind>('all');
  const [passives, setPassives] = useState(false);
  const coverage = useMemo(
    () => effectCoverage(detail, actorKey, elapsedMs),
    [detail, actorKey, elapsedMs],
  );

  const window = fightWindow(interval, elapsedMs);
  const timeline = detail.actors.find(({ key }) => key === actorKey)?.timeline ?? [];
  const rows = effectsInWindow(coverage, timeline, window).map((row): ShownEffect => {
    const { code, onTarget, targetKey } = row;
    const label = effectLabel(catalog, code);
    const target = detail.targets.find(({ key }) => key === targetKey) ?? null;
    const key = `${targetKey ?? 'actor'}:${code}`;
    return { ...row, key, label, target, debuff: onTarget || label.debuff };
  });
  const hasPassives = rows.some(({ label }) => label.passive);
  const shown = rows
    .filter(({ activeMs, label, debuff }) => {
      if (activeMs === 0 || (label.passive && !passives)) return false;
      return kind === 'all' || debuff === (kind === 'debuffs');
    })
    .sort((one, other) => other.uptime - one.uptime);

  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-xs">
        <Rail label="Effects" value={kind} options={KINDS} onChange={setKind} />
        {(hasPassives || passives) && (
          <label className="flex cursor-pointer items-center gap-1.5 text-muted">
            <input
              type="checkbox"
              checked={passives}
              onChange={({ target }) => setPassives(target.checked)}
            />
            Show passives
          </label>
        )}
        {detail.truncated.includes('buffs') && (
          <span className="text-warning">
            Effect capture was truncated; coverage can be incomplete.
          </span>
        )}
      </div>
      {shown.length > 0 && (
        <CoverageChart rows={shown.slice(0, CHARTED)} catalog={catalog} live={live} />
      )}
      {shown.length > 0 ? (
        <TipArea>
          <ul aria-label="Effects" className="grid gap-1.5">
            {shown.map((row) => (
              <EffectCard key={row.key} row={row} catalog={catalog} window={window} />
            ))}
          </ul>
        </TipArea>
      ) : (
        <p className="text-muted text-sm">
          {rows.length > 0 ? 'Nothing matches this filter.' : 'No effects were recorded.'}
        </p>
      )}
    </div>
  );
}

interface CoverageChartProps {
  rows: ShownEffect[];
  catalog: CombatCatalog | null;
  live: boolean;
}

const COVERAGE = { uptime: { label: 'Coverage', color: '#7983f5' } };

function CoverageChart({ rows, catalog, live }: CoverageChartProps) {
  const still = useMotionReduced();
  const nameOf = ({ label, target }: ShownEffect) =>
    target ? `${label.name} · ${targetLabel(catalog, target).name}` : label.name;
  const names = new Map(rows.map((row) => [row.key, nameOf(row)]));
  return (
    <figure className="grid gap-1 rounded-lg border bg-card px-3 py-2 in-data-picture:hidden">
      <Tip content={COVERAGE_HINT}>
        <figcaption className="w-fit text-muted text-xs">
          Top effect coverage in the selected window
        </figcaption>
      </Tip>
      <CartesianChart<ShownEffect>
        data={rows}
        x={({ key }) => key}
        xFormat={(key) => names.get(String(key)) ?? ''}
        series={[{ key: 'uptime', kind: 'bar', value: ({ uptime }) => uptime * 100 }]}
        config={COVERAGE}
        axes={{ y: { domain: [0, 100], format: (percent) => `${percent}%` } }}
        tooltipTitle={nameOf}
        valueFormat={percentText}
        horizontal
        height={180}
        animated={!live && !still}
        ariaLabel="Coverage of the eight most active effects in the selected time window"
      />
    </figure>
  );
}

interface EffectCardProps {
  row: ShownEffect;
  catalog: CombatCatalog | null;
  window: CombatInterval;
}

function EffectCard({ row, catalog, window }: EffectCardProps) {
  const { code, label, target, uptime, activeMs, count, damage, firstObservedMs } = row;
  const { name, known } = label;
  const windowMs = (window.end - window.start) * 1000;
  const active = combatTime(activeMs);
  const facts = [
    {
      text: `Gap ${combatTime(row.gapMs)}`,
      tip: 'Time in this window without observed coverage',
    },
    {
      text: `Longest gap ${combatTime(row.longestGapMs)}`,
      tip: 'Longest continuous interval without observed coverage',
    },
    {
      text: `Longest active ${combatTime(row.longestActiveMs)}`,
      tip: 'Longest continuous interval with observed coverage',
    },
    {
      text: `First seen ${firstObservedMs === null ? 'Unavailable' : combatTime(firstObservedMs)}`,
      tip: 'Delay from the window start to its first observed effect span',
    },
  ];
  return (
    <li className="grid gap-1.5 rounded-lg border bg-card px-3 py-2 text-xs">
      <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1">
        <CodeIcon label={label} className="size-4" />
        <AreaTip content={known ? `${name} · #${code}` : 'Not in the effect catalog yet'}>
          <span className={cn('truncate text-sm', known ? 'font-semibold' : 'text-muted')}>
            {name}
          </span>
        </AreaTip>
        {target && (
          <AreaTip content="Applied to this target by a counted player">
            <span
              className={cn(
                'inline-flex min-w-0 rounded px-1.5 py-0.5 *:pointer-events-none',
                TONE_BADGE_CLASS.warning,
              )}
            >
              <TargetName catalog={catalog} target={target} />
            </span>
          </AreaTip>
        )}
        <span className="ml-auto flex gap-3">
          <AreaTip
            content={`Active ${active} of selected ${combatTime(windowMs)}, applied ${counted(count, 'time')} in the whole fight`}
          >
            <span className="text-muted">
              <strong className="font-semibold text-foreground">
                {shortPercentText(uptime * 100)}
              </strong>{' '}
              · {active} · ×{count}
            </span>
          </AreaTip>
          {damage !== null && (
            <AreaTip
              content={`Approximately ${localeNumber(damage)} actor damage during this effect, using one-second buckets. This is not damage caused by the effect.`}
            >
              <span className="min-w-12 text-right">{meterNumber(damage)}</span>
            </AreaTip>
          )}
        </span>
      </div>
      <div className="flex flex-wrap gap-x-3 text-faint in-data-picture:hidden">
        {facts.map(({ text, tip }) => (
          <AreaTip key={tip} content={tip}>
            <span>{text}</span>
          </AreaTip>
        ))}
      </div>
      <Presence row={row} window={window} />
    </li>
  );
}

/** Too short a span would not be seen, so each has at least this much of the width. */
const SHORTEST_SPAN = 0.5;

function Presence({ row: { spans, debuff }, window }: Pick<EffectCardProps, 'row' | 'window'>) {
  const from = window.start * 1000;
  const percent = 100 / (window.end * 1000 - from);
  const path = spans
    .map(([start, end]) => {
      const width = Math.max(SHORTEST_SPAN, (end - start) * percent).toFixed(2);
      return `M${((start - from) * percent).toFixed(2)} 0h${width}v1h-${width}z`;
    })
    .join('');
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 100 1"
      preserveAspectRatio="none"
      className="h-1.5 w-full rounded-full bg-muted"
    >
      <path d={path} className={debuff ? 'fill-warning' : 'fill-success'} />
    </svg>
  );
}
