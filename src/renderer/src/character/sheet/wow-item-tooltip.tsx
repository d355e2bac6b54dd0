import {
  wowcharactersheet_armorline4,
  wowcharactersheet_coppershort4,
  wowcharactersheet_goldshort4,
  wowcharactersheet_itemlevelline5,
  wowcharactersheet_requireslevel4,
  wowcharactersheet_sellprice4,
  wowcharactersheet_silvershort4,
} from 'generated/messages';
import type { ReactNode } from 'react';
import { cn } from '@/lib/utils';
import { wowQualityTextColor } from '@/lib/wow-quality-colors';
import type { WowSheetItem } from '../../backend/functions/wow-sheet';

const GOLD = '#ffd100';
const GREEN = '#1eff00';
const GRAY = '#9d9d9d';
const RED = '#ff4040';
const WORN = '#ffffa0';

export const coinColor = { gold: GOLD, silver: '#c7c7cf', copper: '#eda55f' } as const;

type CoinUnit = keyof typeof coinColor;

const COIN_LETTERS: Record<CoinUnit, () => string> = {
  gold: wowcharactersheet_goldshort4,
  silver: wowcharactersheet_silvershort4,
  copper: wowcharactersheet_coppershort4,
};

/** An amount of copper in the coins that it is paid in. */
export function wowCoins(copper: number): { unit: CoinUnit; value: number }[] {
  const coins: { unit: CoinUnit; value: number }[] = [
    { unit: 'gold', value: Math.floor(copper / 10_000) },
    { unit: 'silver', value: Math.floor((copper % 10_000) / 100) },
    { unit: 'copper', value: copper % 100 },
  ];
  return copper === 0 ? coins.slice(2) : coins.filter(({ value }) => value > 0);
}

type SplitProps = { left?: string; right?: string };

/** One line with a text at each end. */
export function Split({ left, right }: SplitProps) {
  if (!left && !right) return null;
  return (
    <p className="flex justify-between gap-4">
      <span>{left}</span>
      {right && <span className="text-right">{right}</span>}
    </p>
  );
}

type LineProps = { color?: string; className?: string; children: ReactNode };

function Line({ color, className, children }: LineProps) {
  if (!children) return null;
  return (
    <p className={className} style={{ color }}>
      {children}
    </p>
  );
}

type WowItemTooltipProps = { item: WowSheetItem; characterLevel: number; className?: string };

/** An item in the form that players know from the game. */
export function WowItemTooltip({ item, characterLevel, className }: WowItemTooltipProps) {
  const { weapon, armor, requiredLevel = 0, set, sellPrice } = item;
  return (
    <div
      translate="no"
      className={cn(
        'w-max max-w-[min(20rem,calc(100vw-24px))] rounded-md border border-[#5a5d6b] bg-[#070a18]/95 px-3 py-2.5 text-left text-[0.8125rem] text-white leading-[1.4] shadow-panel',
        className,
      )}
    >
      <Line
        color={wowQualityTextColor[item.quality] ?? '#ffffff'}
        className="font-semibold text-[0.9375rem]"
      >
        {item.name}
      </Line>
      {item.itemLevel !== undefined && (
        <Line color={GOLD}>{wowcharactersheet_itemlevelline5({ level: item.itemLevel })}</Line>
      )}
      <Line>{item.binding}</Line>
      <Line>{item.unique}</Line>
      <Split left={item.inventoryType} right={item.subclass} />
      {weapon && (
        <>
          <Split left={weapon.damage} right={weapon.speed} />
          <Line>{weapon.dps}</Line>
        </>
      )}
      {!!armor && <Line>{wowcharactersheet_armorline4({ armor })}</Line>}
      {item.stats.map(({ text, bonus }, index) => (
        <Line key={index} color={bonus ? GREEN : undefined}>
          {text}
        </Line>
      ))}
      {item.enchantments.map((text, index) => (
        <Line key={index} color={GREEN}>
          {text}
        </Line>
      ))}
      <Line>{item.durability}</Line>
      {requiredLevel > 1 && (
        <Line color={requiredLevel > characterLevel ? RED : undefined}>
          {wowcharactersheet_requireslevel4({ level: requiredLevel })}
        </Line>
      )}
      {item.requirements?.map((text, index) => (
        <Line key={index}>{text}</Line>
      ))}
      {item.spells.map((text, index) => (
        <Line key={index} color={GREEN}>
          {text}
        </Line>
      ))}
      {set && <ItemSet set={set} />}
      {item.description && (
        <Line color={GOLD} className="mt-2">
          “{item.description}”
        </Line>
      )}
      {!!sellPrice && (
        <p className="mt-2 flex flex-wrap gap-x-1.5 tabular-nums">
          {wowcharactersheet_sellprice4()}
          {wowCoins(sellPrice).map(({ unit, value }) => (
            <span key={unit}>
              {value}
              <span style={{ color: coinColor[unit] }}>{COIN_LETTERS[unit]()}</span>
            </span>
          ))}
        </p>
      )}
    </div>
  );
}

function ItemSet({ set: { name, items, effects } }: { set: NonNullable<WowSheetItem['set']> }) {
  const worn = items.filter(({ equipped }) => equipped).length;
  return (
    <>
      <Line color={GOLD} className="mt-2">
        {name} ({worn}/{items.length})
      </Line>
      <ul className="pl-3">
        {items.map((item, index) => (
          <li key={index} style={{ color: item.equipped ? WORN : GRAY }}>
            {item.name}
          </li>
        ))}
      </ul>
      {effects.length > 0 && (
        <ul className="mt-2">
          {effects.map(({ text, active }, index) => (
            <li key={index} style={{ color: active ? GREEN : GRAY }}>
              {text}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
