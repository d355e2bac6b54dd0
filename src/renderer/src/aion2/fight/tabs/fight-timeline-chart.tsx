import { useMemo, useState } from 'react';
import { combatTimeline, type TimelineSample } from '@/lib/aion2-combat/combat-timeline';
import type { CombatInterval } from '@/lib/aion2-combat/intervals';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { useMotionReduced } from '../../../hud/use-overlay-appearance';
import { cn } from '../../../ui/cn';
import { localeNumber } from '../../../ui/locale';
import { CartesianChart, type ChartPlotArea } from '../../../ui/raised/chart';
import { Tabs, TabsList, TabsTrigger } from '../../../ui/raised/tabs';
import { fightActors } from '../../history/fight-actors';
import { secondText } from '../../meter/frames/combat-time';
import { meterNumber, percentText } from '../../meter/meter-numbers';
import type { FightReplay } from '../../replay/fight-replay';
import { ReplayPlayhead } from '../../replay/fight-replay-bar';
import { deathDescription } from '../detail-readings';
import { useFightMemory } from '../fight-detail-memory';
import { timelineSeries } from './timeline-series';

const HEIGHT = 260;

const MEASURES = [
  { value: 'rate', label: 'DPS' },
  { value: 'cumulative', label: 'Cumulative damage' },
] as const;

const AVERAGINGS = [
  { value: 1, label: '1 s' },
  { value: 5, label: '5 s' },
  { value: 10, label: '10 s' },
] as const;

interface FightTimelineChartProps {
  fight: MeterFight;
  detail: CombatDetail;
  catalog: CombatCatalog | null;
  /** The part of the fight that is shown. */
  range?: CombatInterval | null;
  onSelectInterval: (interval: CombatInterval) => void;
  replay?: FightReplay | null;
}

/** The damage of every player over the fight, with the target's health. */
export function FightTimelineChart({
  fight,
  detail,
  catalog,
  range,
  onSelectInterval,
  replay,
}: FightTimelineChartProps) {
  const { durationMs, live } = fight;
  const still = useMotionReduced();
  const [mode, setMode] = useState<(typeof MEASURES)[number]['value']>('rate');
  const [averaging, setAveraging] = useState<number>(AVERAGINGS[0].value);
  const [hidden, setHidden] = useState<readonly string[]>([]);
  const [selectedSecond, setSelectedSecond] = useFightMemory<number>(fight);
  const [plot, setPlot] = useState<PlotBox | null>(null);

  const { start, end } = range ?? {};
  const { samples, intervalSeconds } = useMemo(
    () =>
      combatTimeline(detail, durationMs, {
        range: start === undefined || end === undefined ? null : { start, end },
        intervalSeconds: averaging,
        mode,
      }),
    [detail, durationMs, start, end, averaging, mode],
  );
  const { looks, lines, deaths } = useMemo(
    () => timelineSeries(detail, fightActors(fight, detail)),
    [fight, detail],
  );

  const [first] = samples;
  const last = samples.at(-1);
  if (!first || !last) return <p className="text-muted text-sm">No damage timing was recorded.</p>;

  const rate = mode === 'rate';
  const hasHealth = samples.some(({ hp }) => hp !== null);
  const toggles = [...lines.map(({ key }) => key), ...(hasHealth ? ['hp'] : [])];
  const isShown = (key: string) => !hidden.includes(key);
  const shown = [
    ...lines.filter(({ key }) => isShown(key)),
    ...deaths.filter(({ key }) => isShown(key.replace('death:', 'actor:'))),
    ...(hasHealth && isShown('hp') ? [HEALTH] : []),
  ];
  const nameOf = (key: string) => looks[`actor:${key}`]?.label ?? 'Unknown player';
  const selected = samples.find(({ second }) => second === selectedSecond);

  function pick({ second, seconds }: TimelineSample) {
    setSelectedSecond(second);
    onSelectInterval({ start: second - seconds + 1, end: second + 1 });
  }

  function place({ y, height, xPosition }: ChartPlotArea) {
    const left = xPosition(first!.second);
    const next = { left, width: xPosition(last!.second) - left, top: y, height };
    setPlot((now) => (now && sameBox(now, next) ? now : next));
  }

  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap gap-2">
        <Choice label="Timeline measure" options={MEASURES} value={mode} onChange={setMode} />
        <Choice
          label="Timeline averaging"
          options={AVERAGINGS}
          value={averaging}
          onChange={setAveraging}
        />
      </div>
      {shown.length === 0 ? (
        <p
          style={{ height: HEIGHT }}
          className="grid place-items-center rounded-lg border text-muted text-sm"
        >
          Choose a series below to show its timeline.
        </p>
      ) : (
        <div className="relative">
          <CartesianChart<TimelineSample>
            data={samples}
            x={({ second }) => second}
            continuous
            xFormat={(second) => secondText(Number(second))}
            series={shown}
            config={looks}
            axes={{
              y: { label: rate ? 'DPS' : 'Damage', format: (value) => meterNumber(value) },
              hp: { label: 'HP', domain: [0, 100], format: (percent) => `${percent}%` },
            }}
            tooltipTitle={({ second }) => secondText(second)}
            valueFormat={(value, key) => {
              if (key === 'hp') return percentText(value);
              return key.startsWith('death:') ? 'died' : localeNumber(Math.round(value));
            }}
            tooltipDetails={(sample) => (
              <SampleDetails sample={sample} catalog={catalog} live={live} nameOf={nameOf} />
            )}
            onSelect={pick}
            onPlotArea={place}
            height={HEIGHT}
            animated={!live && !still}
            ariaLabel={
              rate
                ? 'Party and player damage per second with target health'
                : 'Cumulative party and player damage with target health'
            }
          />
          {replay && plot && plot.width > 0 && (
            <div
              aria-hidden="true"
              style={plot}
              className="pointer-events-none absolute overflow-hidden"
            >
              <ReplayPlayhead replay={replay} first={first.second} last={last.second} />
            </div>
          )}
        </div>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this. */}
      <div role="group" aria-label="Visible timeline series" className="flex flex-wrap gap-1">
        {toggles.map((key) => (
          <button
            key={key}
            type="button"
            aria-pressed={isShown(key)}
            onClick={() =>
              setHidden(isShown(key) ? [...hidden, key] : hidden.filter((one) => one !== key))
            }
            className={cn(
              'flex h-6 items-center gap-1.5 rounded-md px-1.5 text-xs transition-colors hover:bg-control-hover',
              isShown(key) ? 'text-foreground' : 'text-faint',
            )}
          >
            <span
              className={cn('h-1 w-3 rounded-full', !isShown(key) && 'opacity-30')}
              style={{ backgroundColor: looks[key]?.color }}
            />
            {looks[key]?.label}
          </button>
        ))}
      </div>
      <p className="text-faint text-xs in-data-picture:hidden">
        {rate
          ? `Average damage per second in ${intervalSeconds} s windows.`
          : `Damage accumulated through each ${intervalSeconds} s window.`}{' '}
        Peak statistics always use original one-second buckets.
        {deaths.length > 0 && " Red dots mark deaths, on the player's line."} Use arrow keys on the
        chart to inspect samples.
      </p>
      {selected && (
        <p role="status" className="text-xs">
          {[
            `Selected ${secondText(selected.second)}`,
            `${meterNumber(selected.party)} ${rate ? 'DPS' : 'damage'}`,
            selected.hp !== null && `target HP ${percentText(selected.hp)}`,
            selected.deaths.map(({ key }) => `${nameOf(key)} died`).join(', '),
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
      )}
    </div>
  );
}

/** From the middle of the first sample to that of the last. */
interface PlotBox {
  left: number;
  width: number;
  top: number;
  height: number;
}

function sameBox(one: PlotBox, other: PlotBox) {
  return (
    one.left === other.left &&
    one.width === other.width &&
    one.top === other.top &&
    one.height === other.height
  );
}

const HEALTH = {
  key: 'hp',
  axis: 'hp',
  dashed: true,
  step: true,
  value: ({ hp }: TimelineSample) => hp,
};

interface SampleDetailsProps {
  sample: TimelineSample;
  catalog: CombatCatalog | null;
  live: boolean;
  nameOf: (actorKey: string) => string;
}

function SampleDetails({ sample, catalog, live, nameOf }: SampleDetailsProps) {
  const { damage, seconds, deaths, down } = sample;
  return (
    <div className="grid gap-1 border-t pt-1.5 text-muted">
      <span>
        {meterNumber(damage)} damage in this {seconds} s window
      </span>
      {deaths.map((death) => (
        <span key={`${death.key} ${death.atMs}`} className="text-destructive">
          {nameOf(death.key)} {deathDescription(death, catalog, live)}
        </span>
      ))}
      {down.map((key) => (
        <span key={key}>{nameOf(key)} is down</span>
      ))}
    </div>
  );
}

interface ChoiceProps<Value> {
  label: string;
  options: readonly { value: Value; label: string }[];
  value: Value;
  onChange: (value: Value) => void;
}

function Choice<Value extends string | number>({
  label,
  options,
  value,
  onChange,
}: ChoiceProps<Value>) {
  return (
    <Tabs
      value={String(value)}
      onValueChange={(next) => {
        const chosen = options.find((option) => String(option.value) === next);
        if (chosen) onChange(chosen.value);
      }}
    >
      {/* Drawn like the other choices of a fight. */}
      <TabsList
        aria-label={label}
        className="gap-px rounded-md bg-control p-px data-[orientation=horizontal]:h-auto"
      >
        {options.map((option) => (
          <TabsTrigger
            key={option.value}
            value={String(option.value)}
            className="h-6 rounded-[5px] px-2 font-semibold text-xs data-selected:rounded-[5px] data-selected:border-transparent data-selected:bg-white/15 data-selected:shadow-none"
          >
            {option.label}
          </TabsTrigger>
        ))}
      </TabsList>
    </Tabs>
  );
}
