import { Picture } from '../ui/picture';
import { TreasureChest } from '../ui/treasure-chest';

type LootItemImageProps = { item: { name: string; image?: string | null } };

/** Fills its box; the item's name must stand beside it. */
export function LootItemImage({ item }: LootItemImageProps) {
  const chest = <TreasureChest aria-hidden className="size-1/2" />;
  return item.image ? (
    <Picture src={item.image} className="size-full object-cover" otherwise={chest} />
  ) : (
    chest
  );
}
