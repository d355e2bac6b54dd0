import { TreasureChest } from '../ui/treasure-chest';

type LootItemImageProps = { item: { name: string; image?: string | null } };

/** Fills its box; the item's name must stand beside it. */
export function LootItemImage({ item }: LootItemImageProps) {
  return item.image ? (
    <img src={item.image} alt="" draggable={false} className="size-full object-cover" />
  ) : (
    <TreasureChest aria-hidden className="size-1/2" />
  );
}
