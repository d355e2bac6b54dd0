import { skillBreakdown, skillFlagReading } from '@/lib/aion2-combat/skill-breakdown';
import type { ActorDetail, CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { type MeterFight, rateSpan } from '@/shared/fights/aion2-fight-entries';
import { type MeterPreferences, useMeterPreferences } from '../../hud/use-meter-preferences';
import { localeNumber } from '../../ui/locale';
import { secondText } from '../meter/frames/combat-time';
import { meterFigure } from '../meter/meter-numbers';
import { basisLabel, type HeadlineMetric, HeadlineNumbers, rateHint } from './fight-view-pieces';

interface PlayerHeroProps {
  fight: MeterFight;
  detail: CombatDetail;
  actor: ActorDetail;
}

/** What a player did in a fight, in a few large figures. */
export function PlayerHero(props: PlayerHeroProps) {
  const { preferences } = useMeterPreferences();
  return <HeadlineNumbers label="Player statistics" metrics={playerMetrics(props, preferences)} />;
}

export function playerMetrics(
  { fight, detail, actor }: PlayerHeroProps,
  { rateBasis, numbers }: Pick<MeterPreferences, 'rateBasis' | 'numbers'>,
): HeadlineMetric[] {
  const span = rateSpan(fight, actor.key, rateBasis, 'damage');
  const { damage, dps } = skillBreakdown(actor, span.ms, skillFlagReading(detail)).totals;
  const activeSeconds = actor.timeline.filter((dealt) => dealt > 0).length;
  const metrics: HeadlineMetric[] = [
    {
      label: 'damage',
      value: meterFigure(damage, numbers),
      hint: `${localeNumber(damage)} damage from this player's skills`,
    },
    {
      label: basisLabel(span.basis, 'damage'),
      value: meterFigure(dps, numbers),
      unit: dps === null ? undefined : '/s',
      hint: rateHint(span, 'damage'),
    },
    {
      label: 'seconds with damage',
      value: actor.timeline.length > 0 ? secondText(activeSeconds) : '—',
      hint: 'Counted one-second intervals with damage. Partial seconds count as one interval, not exact uptime.',
    },
  ];
  if (fight.scope === 'party') {
    const share = fight.members.find(({ key }) => key === actor.key)?.share ?? null;
    metrics.push({
      label: 'of party',
      value: share === null ? '—' : share.toFixed(1),
      unit: share === null ? undefined : '%',
      hint:
        share === null
          ? "Some party members' damage is unknown, so no share is given."
          : "Share of the party's damage",
    });
  }
  return metrics;
}
