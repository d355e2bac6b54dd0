import { z } from 'zod';
import { action } from '../../define';
import { itemPicture } from '../../world/item-pictures';
import { WOW_ITEMS } from '../../world/names';

export const images = action({
  args: { gameSlug: z.literal('wow-forever'), itemKeys: z.array(z.string().regex(/^\d+$/)).min(1) },
  handler: (_ctx, { itemKeys }) =>
    WOW_ITEMS.filter(({ id }) => itemKeys.includes(`${id}`)).map((item) => ({
      itemKey: `${item.id}`,
      icon: itemPicture(item),
      rarity: item.rarity,
    })),
});
