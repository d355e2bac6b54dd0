import { market_copperamount2, market_goldamount2, market_silveramount2 } from 'generated/messages';
import { cn } from '../ui/cn';
import { localeNumber } from '../ui/locale';

const METAL = {
  gold: { face: '#f5c542', rim: '#9a6a12', shine: '#fff3b0', unit: 'g' },
  silver: { face: '#cfd4da', rim: '#6b7480', shine: '#ffffff', unit: 's' },
  copper: { face: '#d0773a', rim: '#7a3a14', shine: '#f7c29a', unit: 'c' },
} as const;

type Metal = keyof typeof METAL;

const AMOUNT = {
  gold: market_goldamount2,
  silver: market_silveramount2,
  copper: market_copperamount2,
};

export function Coin({ metal }: { metal: Metal }) {
  const { face, rim, shine } = METAL[metal];
  return (
    <svg
      aria-hidden
      viewBox="0 0 12 12"
      className="inline-block size-[0.8em] shrink-0 translate-y-[0.05em]"
    >
      <circle cx="6" cy="6" r="5.5" fill={rim} />
      <circle cx="6" cy="6" r="4.4" fill={face} />
      <ellipse cx="4.6" cy="4.3" rx="1.6" ry="1.1" fill={shine} opacity="0.75" />
    </svg>
  );
}

/** The coins that an amount is counted out in; no money at all is 0 copper. */
function coins(copper: number) {
  const all: [Metal, number][] = [
    ['gold', Math.floor(copper / 10_000)],
    ['silver', Math.floor((copper % 10_000) / 100)],
    ['copper', copper % 100],
  ];
  const some = all.filter(([, count]) => count > 0);
  return some.length > 0 ? some : all.slice(2);
}

export function Money({ copper, className }: { copper: number; className?: string }) {
  const parts = coins(copper);
  const label = parts.map(([metal, count]) => AMOUNT[metal]({ count }));
  return (
    <span
      role="img"
      aria-label={label.join(' ')}
      className={cn('inline-flex items-baseline gap-1.5 whitespace-nowrap tabular-nums', className)}
    >
      {parts.map(([metal, count]) => (
        <span key={metal} aria-hidden className="inline-flex items-baseline gap-0.5">
          {localeNumber(count)}
          <span className="text-faint">{METAL[metal].unit}</span>
          <Coin metal={metal} />
        </span>
      ))}
    </span>
  );
}
