import { market_copperamount2, market_goldamount2, market_silveramount2 } from 'generated/messages';
import { wowCoins } from '../character/sheet/wow-item-tooltip';
import { cn } from '../ui/cn';
import { localeNumber } from '../ui/locale';

const METAL = {
  gold: { face: '#f5c542', rim: '#9a6a12', shine: '#fff3b0', letter: 'g' },
  silver: { face: '#cfd4da', rim: '#6b7480', shine: '#ffffff', letter: 's' },
  copper: { face: '#d0773a', rim: '#7a3a14', shine: '#f7c29a', letter: 'c' },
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

export function Money({ copper, className }: { copper: number; className?: string }) {
  const coins = wowCoins(copper);
  const label = coins.map(({ unit, value }) => AMOUNT[unit]({ count: value }));
  return (
    <span
      role="img"
      aria-label={label.join(' ')}
      className={cn('inline-flex items-baseline gap-1.5 whitespace-nowrap tabular-nums', className)}
    >
      {coins.map(({ unit, value }) => (
        <span key={unit} aria-hidden className="inline-flex items-baseline gap-0.5">
          {localeNumber(value)}
          <span className="text-faint">{METAL[unit].letter}</span>
          <Coin metal={unit} />
        </span>
      ))}
    </span>
  );
}
