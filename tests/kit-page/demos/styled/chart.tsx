import { useState } from 'react';
import { CartesianChart } from '@/renderer/src/ui/raised/chart';
import { Tabs, TabsList, TabsTrigger } from '@/renderer/src/ui/raised/tabs';
import { FightChart, fightSeconds } from '../../../support/fight-chart';

export const title = 'Chart';

const FLAGS = [
  { name: 'Critical', rate: 41.2 },
  { name: 'Back attack', rate: 63.9 },
  { name: 'Perfect', rate: 12.4 },
  { name: 'Double', rate: 7.1 },
  { name: 'Front hit', rate: 30.3 },
  { name: 'Parried', rate: 0 },
];

const SKILLS = [
  { name: 'Earthquake Strike', current: 31.4, baseline: 24.9 },
  { name: 'Blazing Severance', current: 22.8, baseline: 27.3 },
  { name: 'Oath of the Unbroken Shield', current: 15.1, baseline: 16 },
  { name: '불의 인장', current: 9.4, baseline: null },
  { name: 'Rush', current: 6.2, baseline: 5.8 },
  { name: 'Leaping Slash', current: 4.9, baseline: 8.8 },
  { name: 'Provoking Roar', current: null, baseline: 3.1 },
  { name: 'Skill #17040000', current: 1.3, baseline: 1.1 },
];

const percent = (value: number) => `${value}%`;
const exactPercent = (value: number) => `${value.toFixed(1)}%`;

const WEEK = ['Wed', 'Thu', 'Fri', 'Sat', 'Sun', 'Mon', 'Tue'].map((day, i) => ({
  day,
  earned: [310, 420, 150, 890, 760, 0, 240][i]!,
  spent: -[120, 60, 300, 410, 90, 0, 30][i]!,
}));

function Fight() {
  const [seconds, setSeconds] = useState('10');
  const [picked, setPicked] = useState<number | null>(null);
  return (
    <section className="bv-card grid gap-2 rounded-lg p-4">
      <Tabs value={seconds} onValueChange={(value) => setSeconds(String(value))}>
        <TabsList variant="segmented" aria-label="Timeline averaging">
          {['1', '5', '10', '30'].map((choice) => (
            <TabsTrigger key={choice} value={choice}>
              {choice} s
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
      <FightChart
        {...fightSeconds({ seconds: Number(seconds) })}
        animated
        legend
        height={288}
        onSelect={({ second }) => setPicked(second)}
      />
      <p className="text-muted text-xs">Picked: {picked ?? 'nothing'}</p>
    </section>
  );
}

export default function ChartDemo() {
  const [other, setOther] = useState(false);
  const flags = other ? FLAGS.map(({ name, rate }) => ({ name, rate: 100 - rate })) : FLAGS;
  return (
    <div className="grid gap-4">
      <Fight />
      <div className="grid gap-4 lg:grid-cols-2">
        <section className="bv-card rounded-lg p-4">
          <CartesianChart
            data={flags}
            x={({ name }) => name}
            series={[{ key: 'events', kind: 'bar', value: ({ rate }) => rate }]}
            config={{ events: { label: 'Events', color: '#7983f5' } }}
            axes={{ y: { domain: [0, 100], format: percent } }}
            valueFormat={exactPercent}
            height={180}
            animated
            ariaLabel="Percentage of player damage events carrying each hit flag"
            onSelect={() => setOther(!other)}
          />
        </section>
        <section className="bv-card rounded-lg p-4">
          <CartesianChart
            data={SKILLS}
            x={({ name }) => name}
            series={[
              { key: 'current', kind: 'bar', value: ({ current }) => current },
              { key: 'baseline', kind: 'bar', value: ({ baseline }) => baseline },
            ]}
            config={{
              current: { label: 'This actor', color: '#7983f5' },
              baseline: { label: 'Baseline actor', color: '#b5bac1' },
            }}
            axes={{ y: { domain: [0, 100], format: percent } }}
            valueFormat={exactPercent}
            height={190}
            legend
            ariaLabel="Selected actors' observed skill damage shares"
          />
        </section>
        <section className="bv-card rounded-lg p-4">
          <CartesianChart
            data={WEEK}
            x={({ day }) => day}
            series={[
              { key: 'earned', kind: 'bar', value: ({ earned }) => earned },
              { key: 'spent', kind: 'bar', value: ({ spent }) => spent },
              { key: 'left', kind: 'line', points: true, value: (row) => row.earned + row.spent },
            ]}
            stacked
            config={{ earned: {}, spent: {}, left: { color: 'var(--foreground)' } }}
            height={200}
            ariaLabel="Earned and spent by day"
          />
        </section>
        <section className="bv-card rounded-lg p-4">
          <CartesianChart
            data={SKILLS}
            x={({ name }) => name}
            series={[{ key: 'share', kind: 'bar', value: ({ current }) => current }]}
            config={{ share: { label: 'Share', color: 'var(--chart-3)' } }}
            axes={{ y: { label: 'Share', format: percent } }}
            horizontal
            animated
            height={240}
            ariaLabel="Damage shares by skill"
          />
        </section>
        <section className="bv-card rounded-lg p-4">
          <CartesianChart
            data={WEEK}
            x={({ day }) => day}
            series={[
              {
                key: 'level',
                kind: 'area',
                points: true,
                value: ({ day, earned }) => (day === 'Sat' ? null : earned / 7 + 2950),
              },
            ]}
            config={{ level: { label: 'Item level', color: 'var(--chart-5)' } }}
            axes={{ y: { zero: false } }}
            height={160}
            ariaLabel="Item level by day"
          />
        </section>
      </div>
    </div>
  );
}
