import type { TimelineSample } from '@/lib/aion2-combat/combat-timeline';
import type { ChartSeries } from '@/lib/chart-definitions';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { FightActor } from '../../history/fight-actors';
import { meterClass } from '../../meter/meter-classes';

export const DEATH_COLOR = '#f23f43';

type Series = ChartSeries<TimelineSample>;

const UNKNOWN_CLASS_COLOR = '#7983f5';

/** What a fight's chart can show, by key, with the marks of the players' deaths on their lines. */
export function timelineSeries(
  { actors: details }: Pick<CombatDetail, 'actors'>,
  actors: readonly FightActor[],
) {
  const looks: Record<string, { label: string; color: string }> = {
    party: { label: details.length > 1 ? 'Party' : 'Total', color: '#f2f3f5' },
  };
  const lines: Series[] = [{ key: 'party', value: ({ party }) => party }];
  const deaths: Series[] = [];
  for (const { key, deaths: died = [] } of details) {
    const known = actors.find((actor) => actor.key === key);
    const label = known?.name ?? 'Unknown player';
    const color = meterClass(known?.classId)?.color ?? UNKNOWN_CLASS_COLOR;
    looks[`actor:${key}`] = { label, color };
    lines.push({ key: `actor:${key}`, value: (sample) => sample.actors[key] ?? 0 });
    if (died.length === 0) continue;
    looks[`death:${key}`] = { label: `${label} died`, color: DEATH_COLOR };
    deaths.push({
      key: `death:${key}`,
      points: true,
      value: (sample) =>
        sample.deaths.some((death) => death.key === key) ? (sample.actors[key] ?? 0) : null,
    });
  }
  looks.hp = { label: 'Target HP', color: '#b5bac1' };
  return { looks, lines, deaths };
}
