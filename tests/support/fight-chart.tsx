import { FIGHT_SCENES } from 'stand-ins/collector/fight-scenes';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { combatTime } from '@/renderer/src/aion2/meter/frames/combat-time';
import { meterClass } from '@/renderer/src/aion2/meter/meter-classes';
import { meterNumber } from '@/renderer/src/aion2/meter/meter-numbers';
import { CartesianChart, type CartesianChartProps } from '@/renderer/src/ui/raised/chart';

export interface FightSecond {
  second: number;
  damage: number[];
  health: number;
}

/** What each player did in each second, averaged over some, and the health of the boss. */
export function fightSeconds({ durationMs = 600_000, players = 7, seconds = 1 } = {}) {
  const scene = { ...FIGHT_SCENES.boss, durationMs, players };
  const { detail, members } = sampleFight({ scene, durationMs }).party();
  const target = detail!.targets[0]!;
  const rows = Array.from({ length: Math.floor(durationMs / 1000 / seconds) }, (_, run) => {
    const second = run * seconds + seconds - 1;
    const left = target.hp.findLast(([at]) => at <= (second + 1) * 1000)?.[1] ?? target.hpMax!;
    return {
      second,
      damage: detail!.actors.map(({ timeline }) => {
        const part = timeline.slice(run * seconds, second + 1);
        return part.reduce((sum, damage) => sum + damage, 0) / seconds;
      }),
      health: (left * 100) / target.hpMax!,
    };
  });
  return { rows, members };
}

/** The damage of a party over a fight, with the health of its target on a second axis. */
export function FightChart({
  rows,
  members,
  ...props
}: ReturnType<typeof fightSeconds> & Partial<CartesianChartProps<FightSecond>>) {
  const config = Object.fromEntries([
    ...members.map(({ name, classId }, player) => [
      `player-${player}`,
      { label: name ?? 'Unknown player', color: meterClass(classId)?.color },
    ]),
    ['hp', { label: 'Target HP', color: '#b5bac1' }],
  ]);
  return (
    <CartesianChart
      data={rows}
      x={({ second }) => second}
      series={[
        ...members.map((_, player) => ({
          key: `player-${player}`,
          value: ({ damage }: FightSecond) => damage[player],
        })),
        { key: 'hp', axis: 'hp', value: ({ health }) => health, dashed: true, step: true },
      ]}
      config={config}
      axes={{
        y: { label: 'DPS', format: (value) => meterNumber(value) },
        hp: { label: 'HP', domain: [0, 100], format: (value) => `${value}%` },
      }}
      continuous
      xFormat={(second) => combatTime(Number(second) * 1000)}
      tooltipTitle={({ second }) => combatTime(second * 1000)}
      valueFormat={(value, series) =>
        series === 'hp' ? `${value.toFixed(1)}%` : Math.round(value).toLocaleString('en')
      }
      height={260}
      ariaLabel="Party and player damage per second with target health"
      {...props}
    />
  );
}
