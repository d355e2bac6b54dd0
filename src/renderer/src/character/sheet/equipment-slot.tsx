import { wowcharactersheet_itemlevelshort5 } from 'generated/messages';
import { type MouseEvent, use, useState } from 'react';
import { cn } from '@/lib/utils';
import { wowQualityColor, wowQualityTextColor } from '@/lib/wow-quality-colors';
import type { WowSheetItem } from '../../backend/functions/wow-sheet';
import { Dialog, DialogContent, DialogTitle } from '../../ui/raised/dialog';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '../../ui/raised/hover-card';
import { type PaperDollSlot, WowPaperDollArt, wowSlotLabel } from './paper-doll-slots';
import { WowItemTooltip } from './wow-item-tooltip';

const FINE_POINTER = '(hover: hover) and (pointer: fine)';

/** Below this width of the sheet, both columns read from left to right. */
const MIRRORED = '@2xl:flex-row-reverse @2xl:text-right';

type SlotIconProps = { item?: WowSheetItem; slot: PaperDollSlot };

export function SlotIcon({ item, slot }: SlotIconProps) {
  const addressOf = use(WowPaperDollArt);
  const [failed, setFailed] = useState<string | null>(null);
  const icon = item?.icon === failed ? undefined : item?.icon;
  return (
    <img
      src={icon || addressOf(slot.placeholder)}
      alt=""
      width={40}
      height={40}
      loading="lazy"
      draggable={false}
      className={cn(
        'size-10 shrink-0 rounded-[5px] border bg-black object-cover',
        !item && 'opacity-70',
      )}
      style={{
        borderColor: item
          ? (wowQualityColor[item.quality] ?? '#5c5c5c')
          : 'rgb(255 255 255 / 0.12)',
      }}
      onError={() => {
        if (icon) setFailed(icon);
      }}
    />
  );
}

interface EquipmentSlotProps extends SlotIconProps {
  mirrored?: boolean;
  weapon?: boolean;
  characterLevel: number;
}

export function EquipmentSlot({
  slot,
  item,
  mirrored = false,
  weapon = false,
  characterLevel,
}: EquipmentSlotProps) {
  const label = wowSlotLabel(slot.slot);
  if (!item) {
    return (
      <li className={cn('flex min-h-14 min-w-0 items-center gap-2.5 p-1', mirrored && MIRRORED)}>
        <SlotIcon slot={slot} />
        <span className="truncate text-muted-foreground/70 text-xs">{label}</span>
      </li>
    );
  }
  const side = weapon ? 'top' : mirrored ? 'left' : 'right';
  return (
    <li className="flex min-w-0">
      <FilledSlot {...{ slot, item, label, side, characterLevel }} mirrored={mirrored} />
    </li>
  );
}

interface FilledSlotProps {
  slot: PaperDollSlot;
  item: WowSheetItem;
  label: string;
  side: 'top' | 'left' | 'right';
  mirrored: boolean;
  characterLevel: number;
}

/** For a mouse the item shows while it rests there; everybody else opens it. */
function FilledSlot({ slot, item, label, side, mirrored, characterLevel }: FilledSlotProps) {
  const [hovered, setHovered] = useState(false);
  const [pinned, setPinned] = useState(false);
  const enchantment = item.enchantments[0]?.replace(/^Enchanted:\s*/, '');

  function press({ detail: clicks, nativeEvent }: MouseEvent) {
    // A computer with a mouse may have a touch screen as well.
    const byFinger = (nativeEvent as PointerEvent).pointerType === 'touch';
    if (clicks === 0 || byFinger || !matchMedia(FINE_POINTER).matches) setPinned(true);
  }

  return (
    <>
      <HoverCard
        open={hovered && !pinned}
        onOpenChange={(open) => setHovered(open && matchMedia(FINE_POINTER).matches)}
      >
        <HoverCardTrigger
          render={
            <button
              type="button"
              aria-label={`${label}: ${item.name}`}
              aria-haspopup="dialog"
              className={cn(
                'flex min-h-14 w-full min-w-0 items-center gap-2.5 rounded-lg p-1 text-left outline-hidden transition-colors hover:bg-white/6 focus-visible:ring-2 focus-visible:ring-ring',
                mirrored && MIRRORED,
              )}
              onClick={press}
            />
          }
        >
          <SlotIcon item={item} slot={slot} />
          <span className="flex min-w-0 flex-1 flex-col text-xs leading-4">
            <span
              translate="no"
              className="truncate font-medium text-[0.8125rem]"
              style={{ color: wowQualityTextColor[item.quality] }}
            >
              {item.name}
            </span>
            {enchantment && <span className="truncate text-[#1eff00]">{enchantment}</span>}
            {item.itemLevel !== undefined && (
              <span className="text-muted-foreground">
                {wowcharactersheet_itemlevelshort5({ level: item.itemLevel })}
              </span>
            )}
          </span>
        </HoverCardTrigger>
        <HoverCardContent
          side={side}
          align="start"
          sideOffset={8}
          className="max-h-(--available-height) w-auto overflow-y-auto bg-transparent p-0 shadow-none ring-0"
        >
          <WowItemTooltip item={item} characterLevel={characterLevel} />
        </HoverCardContent>
      </HoverCard>
      <Dialog open={pinned} onOpenChange={setPinned}>
        <DialogContent
          scrollable
          className="w-fit max-w-none bg-transparent p-0 shadow-none ring-0 sm:max-w-none"
        >
          <DialogTitle className="sr-only">{item.name}</DialogTitle>
          <WowItemTooltip item={item} characterLevel={characterLevel} className="pr-12" />
        </DialogContent>
      </Dialog>
    </>
  );
}
