import { useEffect, useState } from 'react';
import type { LiveTargetHealth, MeterClock } from '@/renderer/src/aion2/meter/frames/combat-time';
import { MeterSession } from '@/renderer/src/aion2/meter/meter-session';
import {
  DamageRanking,
  type RankingMember,
} from '@/renderer/src/aion2/meter/ranking/damage-ranking';
import { TooltipProvider } from '@/renderer/src/ui/flat/tooltip';
import { LiveMeter, playedBridge, recordStatuses } from '../../../support/live-meter';

export const title = 'Live meter';

const WIDTHS = [320, 420, 640, 900];

function member(place: number, fields: Partial<RankingMember>): RankingMember {
  const damage = 14_800_000 / (place + 1.4);
  return {
    key: `player-${place}`,
    name: 'Dawnrunner',
    classId: 'ranger',
    damage,
    dps: damage / 93,
    healing: damage / 3,
    hps: damage / 280,
    share: 31 - place * 4,
    bar: 100 / (1 + place * 0.22),
    combatPower: 412_300 - place * 9100,
    combatPowerSource: 'broadcast',
    itemLevel: 3180 - place * 21,
    level: 48,
    serverId: 1301,
    ready: place % 2 === 0,
    ...fields,
  };
}

const NAMES = [
  member(0, { name: 'Bartholomäus von Ehrenfels-Wolkenstein', classId: 'gladiator' }),
  member(1, { name: '검은달빛의수호자들', classId: 'sorcerer', own: true }),
  member(2, { name: 'Повелительница Бурь', classId: 'elementalist', leader: true }),
  member(3, { name: '黎明破曉的追風者', classId: 'cleric', combatPower: null, itemLevel: null }),
  member(4, { name: 'رامي السهام', classId: 'templar' }),
  member(5, { name: null, classId: null, ready: null }),
  member(6, { name: 'Iv', classId: 'brawler' }),
  member(7, {
    name: 'Wwwwwwwwwwwwwwww',
    classId: 'chanter',
    damage: null,
    dps: null,
    share: null,
    bar: 0,
  }),
  member(8, { key: ':others', name: 'Others', classId: null, others: true, bar: 12, share: 4 }),
];

const deaths = {
  count: (key: string) => Number(key.at(-1)) % 3,
  inspect: () => {},
};

const VARIANTS = [
  { onScoreChange: () => {} },
  { barColor: 'outline', rowDensity: 'compact', score: 'itemLevel', barLength: 'share' },
  { barColor: 'accent', hideOtherNames: true, numbers: 'full' },
  { lobby: true },
  { lead: 'amount', score: 'off', measure: 'healing' },
] as const;

const CLOCKS: { clock: MeterClock; incomplete?: string }[] = [
  {
    clock: {
      phase: 'idle',
      hint: 'Npcap needed to read the game',
      action: { label: 'Set up', title: 'Opens the set-up', press: () => {} },
    },
  },
  { clock: { phase: 'idle', hint: 'Ludra', heading: { aside: 'By gear score' } } },
  { clock: { phase: 'session', elapsedMs: 754_000, title: 'Session since 9:05 PM' } },
  { clock: { phase: 'active', elapsedMs: 45_500, timedParse: 60_000 } },
  {
    clock: { phase: 'ended', elapsedMs: 60_000, recordedMs: 60_000, timedParse: 'finished' },
    incomplete: 'Gaps',
  },
];

function health(percent: number): LiveTargetHealth {
  const last = percent * 77_300;
  return { last, max: 7_730_000, percent, atMs: 0, bossOrNamed: true, timeToKillMs: null };
}

export default function LiveMeterDemo() {
  const [statuses] = useState(() => recordStatuses({ until: 150_000, everyMs: 500 }));
  const [{ bridge, push }] = useState(() => playedBridge(statuses[0]!));
  useEffect(() => {
    let next = 0;
    const timer = setInterval(() => {
      next = (next + 1) % statuses.length;
      push(statuses[next]!);
    }, 100);
    return () => clearInterval(timer);
  }, [statuses, push]);
  return (
    <TooltipProvider>
      <div className="flex flex-wrap items-start gap-4">
        {WIDTHS.map((width) => (
          <div key={width} data-width={width} style={{ width }}>
            <LiveMeter bridge={bridge} />
          </div>
        ))}
        <div data-width="270" style={{ width: 270 }}>
          <LiveMeter bridge={bridge} />
        </div>
        <div data-clocks="" className="grid w-80 gap-3 bg-card p-1.5">
          {CLOCKS.map((shown, index) => (
            <div key={index} className="grid gap-1">
              <MeterSession {...shown} target="Abyssal Forge" health={health(15 + index * 12)} />
            </div>
          ))}
        </div>
        {WIDTHS.flatMap((width) =>
          VARIANTS.map((variant, index) => (
            <div key={`${width}-${index}`} data-names={`${width}-${index}`} style={{ width }}>
              <DamageRanking members={NAMES} deaths={deaths} onSelect={() => {}} {...variant} />
            </div>
          )),
        )}
      </div>
    </TooltipProvider>
  );
}
