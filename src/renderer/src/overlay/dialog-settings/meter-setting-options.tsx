import { AppWindow, BarChart3, LayoutPanelTop, Percent, Shield, Swords } from 'lucide-react';
import type { RateBasis } from '@/shared/fights/aion2-rate-basis';
import { METER_FIGHTS, type OverlaySettings, TIMED_PARSE_MINUTES } from '@/shared/overlay/overlay';
import { meterClasses } from '../../aion2/meter/meter-classes';
import type { HudAppearance } from '../../hud/use-hud-appearance';
import type {
  BarColor,
  BarLength,
  NameScore,
  NumberStyle,
  RowDensity,
} from '../../hud/use-meter-preferences';
import type { ChoiceOption } from '../../ui/dense-controls';

type Options<Value extends string | number> = readonly ChoiceOption<Value>[];

const SAMPLE_CLASSES = meterClasses.filter(({ id }) =>
  ['sorcerer', 'templar', 'ranger'].includes(id),
);
const OUTLINE_COLOR = SAMPLE_CLASSES.find(({ id }) => id === 'templar')?.color;

export const SCORE_OPTIONS: Options<NameScore> = [
  { value: 'off', label: 'Off', title: 'No score.' },
  {
    value: 'combatPower',
    label: 'Combat power',
    title: "Each player's combat power.",
    icon: <Swords aria-hidden />,
  },
  {
    value: 'itemLevel',
    label: 'Gear score',
    title: "Each player's gear score, the item level the game shows.",
    icon: <Shield aria-hidden />,
  },
];

export const RATE_BASIS_OPTIONS: Options<RateBasis> = [
  { value: 'edps', label: 'Whole fight', title: 'Damage and healing over the whole fight.' },
  {
    value: 'adps',
    label: 'Active time',
    title: "Damage and healing over each player's own active time.",
  },
];

export const BAR_COLOR_OPTIONS: Options<BarColor> = [
  {
    value: 'class',
    label: 'By class',
    title: 'Each bar filled with its class color.',
    icon: (
      <span aria-hidden className="flex gap-0.5">
        {SAMPLE_CLASSES.map(({ id, color }) => (
          <span key={id} className="size-1.5 rounded-full" style={{ background: color }} />
        ))}
      </span>
    ),
  },
  {
    value: 'outline',
    label: 'Outline',
    title: 'A class-colored edge around a see-through bar.',
    icon: (
      <span
        aria-hidden
        className="size-2 rounded-full border-[1.5px]"
        style={{ borderColor: OUTLINE_COLOR }}
      />
    ),
  },
  {
    value: 'accent',
    label: 'One color',
    title: 'Every bar in your accent color.',
    icon: <span aria-hidden className="size-2 rounded-full bg-primary" />,
  },
];

export const BAR_LENGTH_OPTIONS: Options<BarLength> = [
  {
    value: 'top',
    label: 'Top player',
    title: "The top player's bar is full. Everyone else compares to them.",
    icon: <BarChart3 aria-hidden />,
  },
  {
    value: 'share',
    label: 'Party share',
    title:
      "Each bar fills to that player's share of the party's damage, or against the top player while a share is unknown.",
    icon: <Percent aria-hidden />,
  },
];

export const NUMBER_OPTIONS: Options<NumberStyle> = [
  { value: 'compact', label: '46.8k', title: 'Short numbers, like 46.8k' },
  { value: 'full', label: '46,812', title: 'Every digit, like 46,812' },
];

export const ROW_DENSITY_OPTIONS: Options<RowDensity> = [
  { value: 'standard', label: 'Roomy', title: 'More space between rows.' },
  { value: 'compact', label: 'Compact', title: 'Tighter rows, more players fit.' },
];

const FIGHT_LABELS = { all: 'All', bosses: 'Bosses only' };

/** Both for the fights that show and for those that are saved. */
export const FIGHTS_OPTIONS: Options<OverlaySettings['meterFights']> = METER_FIGHTS.map(
  (value) => ({ value, label: FIGHT_LABELS[value] }),
);

export const TIMED_PARSE_OPTIONS: Options<OverlaySettings['timedParseMinutes']> =
  TIMED_PARSE_MINUTES.map((minutes) => ({
    value: minutes,
    label: minutes === 0 ? 'Off' : `${minutes} min`,
  }));

export const DOCK_OPTIONS: Options<HudAppearance['meterDock']> = [
  { value: 'floating', label: 'Floating', icon: <AppWindow aria-hidden /> },
  { value: 'docked', label: 'Docked', icon: <LayoutPanelTop aria-hidden /> },
];

/** What a player's row can show, each with a switch of its own. */
export const ROW_PARTS = [
  {
    preference: 'showShare',
    name: 'Party share',
    title: "Each player's share of the party's damage, in percent.",
  },
  {
    preference: 'showTotal',
    name: 'Total damage',
    title: 'Total damage at the end of each row. DPS always shows.',
  },
  {
    preference: 'showClassIcons',
    name: 'Class icons',
    title: 'The class icon before each name.',
  },
  {
    preference: 'showDeaths',
    name: 'Deaths',
    help: 'A skull and death count after the name. Click it to see what killed them.',
  },
] as const;
