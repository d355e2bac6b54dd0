import { peakDps } from '@/lib/aion2-combat/combat-timeline';
import { type FightDeath, fightDeaths } from '@/lib/aion2-combat/fight-deaths';
import { type FlagReading, skillBreakdown } from '@/lib/aion2-combat/skill-breakdown';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import { useMotionReduced } from '../../../hud/use-overlay-appearance';
import { Tip } from '../../../ui/flat/tooltip';
import { localeNumber } from '../../../ui/locale';
import { CartesianChart } from '../../../ui/raised/chart';
import { meterNumber, percentText } from '../../meter/meter-numbers';
import { deathDescription } from '../detail-readings';
import type { HeadlineMetric } from '../fight-view-pieces';
import { PILOT } from './skill-columns';

export const NOT_CAPTURED = 'This fight was recorded before Brevane read back attacks and blocks.';

/** What is known of a player's deaths, one on each line. */
export function deathSummary(
  deaths: readonly Omit<FightDeath, 'key'>[],
  catalog: CombatCatalog | null,
  live = false,
) {
  if (deaths.length === 0) return 'Health was read and never reached zero.';
  return deaths
    .map((death) => deathDescription(death, catalog, live))
    .map((text) => text.replace(/^./, (first) => first.toUpperCase()))
    .join('\n');
}

interface HitStatisticsProps {
  actor: ActorDetail;
  catalog: CombatCatalog | null;
  /** The length of the fight. */
  elapsedMs: number;
  reading: FlagReading;
  /** The fight is still running. */
  live?: boolean;
}

export function hitMetrics({
  actor,
  catalog,
  elapsedMs,
  reading,
  live,
}: HitStatisticsProps): HeadlineMetric[] {
  const { totals } = skillBreakdown(actor, elapsedMs, reading);
  const { timeline, damageTaken: taken, deaths } = actor;
  const seconds = Math.max(timeline.length, Math.ceil(elapsedMs / 1000));
  return [
    {
      label: 'Hits',
      value: localeNumber(totals.hits),
      hint: `${localeNumber(totals.events)} damage events, including repeated hits`,
    },
    {
      label: 'Peak DPS',
      value: meterNumber(peakDps(timeline, 0, seconds)),
      hint: 'Best damage per second over five seconds in a row',
    },
    {
      label: 'Average hit',
      value: meterNumber(totals.averageHit),
      hint: 'Damage divided by all landed hits, including repeats',
    },
    { label: 'Critical', value: percentText(totals.critRate), hint: PILOT },
    totals.backRate === null
      ? { label: 'Back attacks', value: '—', hint: NOT_CAPTURED }
      : { label: 'Back attacks', value: percentText(totals.backRate), hint: PILOT },
    {
      label: 'Damage taken',
      value: meterNumber(taken?.damage),
      hint: taken
        ? `${localeNumber(taken.damage)} from ${localeNumber(taken.hits)} hits by monsters and players outside the party`
        : 'This fight was recorded before Brevane counted damage taken.',
    },
    {
      label: 'Deaths',
      value: deaths ? localeNumber(deaths.length) : '—',
      hint: deaths
        ? deathSummary(fightDeaths({ actors: [actor] }, elapsedMs), catalog, live)
        : "This player's health was not read during the fight, so deaths are unknown.",
    },
  ];
}

export function HitStatistics(props: HitStatisticsProps) {
  return (
    <dl aria-label="Hit statistics" className="flex flex-wrap gap-x-5 gap-y-1 text-xs">
      {hitMetrics(props).map(({ label, value, hint }) => (
        <Tip key={label} content={hint}>
          <div
            // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
            tabIndex={0}
            className="flex gap-1.5 rounded-sm"
          >
            <dt className="text-muted">{label}</dt>
            <dd className="font-semibold text-foreground">{value}</dd>
          </div>
        </Tip>
      ))}
    </dl>
  );
}

/** How often each mark was seen on a player's hits; those that weren't read are left out. */
export function hitFlags({ actor, elapsedMs, reading }: Omit<HitStatisticsProps, 'catalog'>) {
  const { totals } = skillBreakdown(actor, elapsedMs, reading);
  const flags: { flag: string; rate: number | null }[] = [
    { flag: 'Critical', rate: totals.critRate },
    { flag: 'Back', rate: totals.backRate },
    { flag: 'Front', rate: totals.frontRate },
    { flag: 'Perfect', rate: totals.perfectRate },
    { flag: 'Double', rate: totals.doubleRate },
    { flag: 'Blocked', rate: totals.blockRate },
  ];
  return flags.filter((entry): entry is { flag: string; rate: number } => entry.rate !== null);
}

export function PlayerHitFlags({ live, ...props }: Omit<HitStatisticsProps, 'catalog'>) {
  const still = useMotionReduced();
  if (props.actor.skills.length === 0) return null;
  const overlap = 'Flags can overlap, so these percentages do not add up to 100%.';
  return (
    <figure className="grid max-w-2xl grid-cols-1 gap-2">
      <Tip content={props.reading === 'legacy' ? `${overlap} ${NOT_CAPTURED}` : overlap}>
        <figcaption className="w-fit text-muted text-xs">
          Observed hit flags · provisional
        </figcaption>
      </Tip>
      <CartesianChart
        data={hitFlags(props)}
        x={({ flag }) => flag}
        series={[{ key: 'events', kind: 'bar', value: ({ rate }) => rate }]}
        config={{ events: { label: 'Events', color: '#7983f5' } }}
        axes={{ y: { domain: [0, 100], format: (value) => `${value}%` } }}
        tooltipTitle={({ flag }) => flag}
        valueFormat={percentText}
        height={180}
        animated={!live && !still}
        ariaLabel="Percentage of player damage events carrying each hit flag"
      />
    </figure>
  );
}
