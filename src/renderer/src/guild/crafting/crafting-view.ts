import { externalValue } from '../../ui/hooks/external-value';

export type CraftingView = 'professions' | 'recipes' | 'requests';

/** The view that something outside the crafting screen wants to see there; it waits until then. */
export const craftingView = externalValue<CraftingView | null>(null);
