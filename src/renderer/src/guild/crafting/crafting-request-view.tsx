import { Hammer } from 'lucide-react';
import { qualityTextColor, type RecipeCatalog } from '@/lib/wow-forever-recipe-catalog/catalog';
import type { CraftingRequest } from '../../backend/functions/guild-panel';
import { professionName } from './crafting-guild';
import { requestedItem } from './crafting-request-status';
import { GameIcon } from './recipe-icons';

type RequestProps = { request: CraftingRequest; catalog: RecipeCatalog | null };

export function RequestIcon({ request, catalog }: RequestProps) {
  const { iconId, quality } = requestedItem(request, catalog);
  const profession = request.profession === null ? '' : professionName(request.profession);
  if (!iconId && !quality && !profession) return <Hammer className="size-5" />;
  return <GameIcon iconId={iconId} quality={quality} profession={profession} />;
}

export function ItemTitle({ request, catalog }: RequestProps) {
  const { itemName, quantity } = request;
  return (
    <>
      <span style={{ color: qualityTextColor(requestedItem(request, catalog).quality) }}>
        {itemName}
      </span>
      {quantity > 1 && <span className="text-muted tabular-nums"> ×{quantity}</span>}
    </>
  );
}
