import { Picture } from '../ui/picture';
import { TreasureChest } from '../ui/treasure-chest';

type LootItemImageProps = { item: { name: string; image?: string | null } };

/** Fills its box; the item's name must stand beside it. */
export function LootItemImage({ item }: LootItemImageProps) {
  return (
    <Picture
      src={item.image}
      className="size-full object-cover"
      otherwise={<TreasureChest aria-hidden className="size-1/2" />}
    />
  );
}
