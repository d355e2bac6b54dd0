import {
  catalogItem,
  type RecipeCatalog,
  recipeNamed,
} from '@/lib/wow-forever-recipe-catalog/catalog';
import type { CraftingRequest } from '../../backend/functions/guild-panel';
import type { Tone } from '../../ui/status-badge';
import { sameCharacter } from './crafting-guild';

export type ViewerPart = CraftingRequest['viewerPart'];

/** What the viewer has to do with a request. Only the backend knows who was asked by name. */
export function viewerPart(request: CraftingRequest, characterName: string): ViewerPart {
  if (request.viewerPart) return request.viewerPart;
  if (sameCharacter(request.requester, characterName)) return 'requester';
  const makes = request.crafter !== null && sameCharacter(request.crafter, characterName);
  return makes ? 'crafter' : null;
}

export interface RequestStatus {
  label: string;
  tone: Tone;
}

export const STATUS: Readonly<Record<string, RequestStatus>> = {
  open: { label: 'Open', tone: 'neutral' },
  pending: { label: 'Open', tone: 'neutral' },
  waiting_materials: { label: 'Needs materials', tone: 'neutral' },
  materials_ready: { label: 'Materials ready', tone: 'neutral' },
  in_progress: { label: 'In progress', tone: 'primary' },
  ready_to_collect: { label: 'Ready', tone: 'success' },
  pending_review: { label: 'In review', tone: 'neutral' },
};

export function requestStatus(request: CraftingRequest, mine: boolean): RequestStatus {
  const { status, materialsSuppliedBy } = request;
  const known = Object.hasOwn(STATUS, status) ? STATUS[status] : undefined;
  const { label, tone } = known ?? { label: status.replaceAll('_', ' '), tone: 'neutral' };
  const isWaitedFor = mine && status === 'waiting_materials' && materialsSuppliedBy === 'requester';
  return { label, tone: isWaitedFor ? 'warning' : tone };
}

export function requesterLabel({ requester }: CraftingRequest, part: ViewerPart): string {
  return part === 'requester' ? 'You' : requester || 'Former member';
}

/** How the item that is asked for looks, as far as the game data has it. */
export function requestedItem(request: CraftingRequest, catalog: RecipeCatalog | null) {
  const recipe = recipeNamed(catalog, request.itemName);
  const itemId = request.itemId ?? recipe?.[1] ?? 0;
  const item = itemId ? catalogItem(catalog, itemId) : null;
  return { iconId: item?.[2] || recipe?.[4] || 0, quality: item?.[1] };
}
