import {
  Bell,
  CalendarRange,
  ChartColumn,
  Gamepad2,
  House,
  ListTodo,
  type LucideIcon,
  Settings,
  Store,
  User,
  Users,
} from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';
import { gameIcon } from '@/lib/game-art';
import { CharacterAvatar } from '../ui/character-avatar';
import { cn } from '../ui/cn';
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '../ui/flat/tooltip';
import { useOpening } from '../ui/hooks/use-opening';
import { isMac } from '../ui/is-mac';
import { Picture } from '../ui/picture';
import { TreasureChest } from '../ui/treasure-chest';
import { CharacterPopover } from './character-popover';
import { PLACE_TITLES, type Place } from './places';

export const PLACE_ICONS: Readonly<Record<Place, LucideIcon>> = {
  home: House,
  today: ListTodo,
  activities: CalendarRange,
  loot: TreasureChest,
  guild: Users,
  combat: ChartColumn,
  market: Store,
  character: User,
  notifications: Bell,
  overlay: Gamepad2,
  account: Settings,
};

const MOST_SHOWN = 9;

interface AppRailProps {
  places: readonly Place[];
  /** At the rail's foot. */
  footPlaces: readonly Place[];
  place: Place;
  onSelect: (place: Place) => void;
  /** What waits in each place. */
  counts: Partial<Record<Place, number>>;
  overlayOn: boolean;
  activeCharacterId: string | null;
  characterName: string;
  gameSlug: string | null;
  accountName: string | null;
  accountImageUrl: string | null;
  onAddCharacter: () => void;
}

export function AppRail({
  places,
  footPlaces,
  place: current,
  onSelect,
  counts,
  overlayOn,
  ...character
}: AppRailProps) {
  const group = (shown: readonly Place[]) => (
    <div className="app-no-drag flex flex-col gap-1.5 short:gap-0.5">
      {shown.map((place) => (
        <RailButton
          key={place}
          place={place}
          label={PLACE_TITLES[place]}
          current={place === current}
          count={counts[place] ?? 0}
          on={place === 'overlay' && overlayOn}
          onSelect={onSelect}
        />
      ))}
    </div>
  );
  return (
    <TooltipProvider delay={0}>
      <nav
        aria-label="Brevane"
        className={cn(
          'app-drag relative z-30 flex h-full w-16 shrink-0 select-none flex-col items-center gap-1.5 bg-deep pb-3.5',
          isMac ? 'pt-11' : 'pt-[max(0.75rem,min(2.75rem,var(--buttons-left)))]',
        )}
      >
        <CharacterSwitcher {...character} />
        {group(places)}
        <div className="flex-1" />
        {group(footPlaces)}
      </nav>
    </TooltipProvider>
  );
}

type CharacterSwitcherProps = Pick<
  AppRailProps,
  | 'activeCharacterId'
  | 'characterName'
  | 'gameSlug'
  | 'accountName'
  | 'accountImageUrl'
  | 'onAddCharacter'
>;

function CharacterSwitcher({
  activeCharacterId,
  characterName,
  gameSlug,
  accountName,
  accountImageUrl,
  onAddCharacter,
}: CharacterSwitcherProps) {
  const picker = useOpening<true>();
  const pickerOpen = picker.opened !== null;
  return (
    <div className="app-no-drag relative z-10 mb-3 short:mb-1">
      <RailTip
        disabled={pickerOpen}
        content={
          <>
            <span className="max-w-full truncate font-medium">{characterName}</span>
            <span className="text-faint">Switch character</span>
          </>
        }
      >
        <button
          type="button"
          data-tour="character-switcher"
          aria-haspopup="dialog"
          aria-expanded={pickerOpen}
          aria-label={`Switch character. Current character: ${characterName}`}
          className="block rounded-full transition-[filter] hover:brightness-90"
          onClick={() => (pickerOpen ? picker.close() : picker.open(true))}
          onKeyDown={({ key }) => key === 'Escape' && picker.close()}
        >
          <AccountAvatar
            name={accountName ?? characterName}
            imageUrl={accountImageUrl}
            gameSlug={gameSlug}
          />
        </button>
      </RailTip>
      {pickerOpen && (
        <CharacterPopover
          activeCharacterId={activeCharacterId}
          className="top-0 left-full ml-3"
          onClose={picker.close}
          onAdd={onAddCharacter}
        />
      )}
    </div>
  );
}

interface RailButtonProps {
  place: Place;
  label: string;
  current: boolean;
  count: number;
  on: boolean;
  onSelect: (place: Place) => void;
}

export function RailButton({ place, label, current, count, on, onSelect }: RailButtonProps) {
  const Icon = PLACE_ICONS[place];
  return (
    <RailTip content={label}>
      <button
        type="button"
        data-tour={place}
        aria-label={`${label}${count > 0 ? `, ${count} waiting` : ''}${on ? ', on' : ''}`}
        aria-current={current ? 'page' : undefined}
        className={cn(
          'relative grid size-10 place-items-center rounded-xl transition-colors short:h-7.5',
          current
            ? 'bg-active text-foreground'
            : 'text-faint hover:bg-control-hover hover:text-foreground',
        )}
        onClick={() => onSelect(place)}
      >
        {current && (
          <span
            aria-hidden
            className="absolute inset-y-2.5 -left-3 w-[3px] rounded-r-full bg-primary"
          />
        )}
        <Icon aria-hidden className="size-5" strokeWidth={current ? 2 : 1.75} />
        <Badge count={count} on={on} />
      </button>
    </RailTip>
  );
}

/** For the eye alone: the button's name says the same. */
function Badge({ count, on }: { count: number; on: boolean }) {
  if (count > 0) {
    return (
      <span
        aria-hidden
        className="absolute -top-0.5 -right-0.5 grid h-4 min-w-4 place-items-center rounded-full bg-primary px-1 font-semibold text-[0.625rem] text-white leading-none ring-2 ring-deep"
      >
        {count > MOST_SHOWN ? `${MOST_SHOWN}+` : count}
      </span>
    );
  }
  if (!on) return null;
  return (
    <span
      aria-hidden
      className="absolute top-1 right-1 size-2 rounded-full bg-success ring-2 ring-deep"
    />
  );
}

interface AccountAvatarProps {
  name: string;
  imageUrl: string | null;
  gameSlug: string | null;
}

export function AccountAvatar({ name, imageUrl, gameSlug }: AccountAvatarProps) {
  const icon = gameSlug ? gameIcon({ slug: gameSlug }) : null;
  return (
    <span className="relative block size-10">
      <Picture
        src={imageUrl}
        className="size-10 rounded-full object-cover"
        otherwise={<CharacterAvatar name={name} className="size-10 text-[0.8125rem]" />}
      />
      {icon?.startsWith('https://') && (
        <Picture
          src={icon}
          className="absolute -right-1 -bottom-1 size-[18px] rounded-[5px] ring-2 ring-deep"
        />
      )}
    </span>
  );
}

interface RailTipProps {
  content: ReactNode;
  disabled?: boolean;
  /** The element that is explained. */
  children: ReactElement;
}

export function RailTip({ content, disabled = false, children }: RailTipProps) {
  return (
    <Tooltip disabled={disabled}>
      <TooltipTrigger render={children} />
      <TooltipContent side="right" sideOffset={14} className="transition-none">
        {content}
      </TooltipContent>
    </Tooltip>
  );
}
