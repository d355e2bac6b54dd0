import { safeItemName, safeMarkdown, VALIDATION_LIMITS } from '@/lib/validation-utils';

const { SHORT_TEXT_MAX, MEDIUM_TEXT_MAX, SMALL_INT_MAX } = VALIDATION_LIMITS;

export const ITEM_NAME_LIMIT = SHORT_TEXT_MAX;
export const NOTES_LIMIT = MEDIUM_TEXT_MAX;
export const QUANTITY_LIMIT = SMALL_INT_MAX;

export const itemNameSchema = safeItemName(1, ITEM_NAME_LIMIT);
export const notesSchema = safeMarkdown(NOTES_LIMIT);

export interface CraftingRequestDraft {
  itemName: string;
  /** None while the field is empty. */
  quantity: number | undefined;
  crafterId: string;
  profession: string;
  materials: 'requester' | 'crafter';
  note: string;
}

function refusal({ error }: ReturnType<typeof notesSchema.safeParse>, otherwise: string) {
  return error ? (error.issues[0]?.message ?? otherwise) : null;
}

/** What keeps a request from being posted, in words for the user. */
export function draftProblem({ itemName, quantity, note }: CraftingRequestDraft): string | null {
  if (!itemName.trim()) return 'Name the item you need.';
  const unfitName = refusal(itemNameSchema.safeParse(itemName), 'Check the item name.');
  if (unfitName) return unfitName;
  const fits = Number.isInteger(quantity) && quantity! >= 1 && quantity! <= QUANTITY_LIMIT;
  if (!fits) return `Ask for 1 to ${QUANTITY_LIMIT}.`;
  return refusal(notesSchema.safeParse(note), 'Check the note.');
}

/** The request as the backend takes it; what was left open is left out. */
export function requestArgs(draft: CraftingRequestDraft, askedCrafterId: string | null) {
  const { quantity = 1, profession, materials } = draft;
  const notes = notesSchema.parse(draft.note);
  return {
    itemName: itemNameSchema.parse(draft.itemName),
    quantity,
    ...(profession && { requiredProfession: profession }),
    ...(notes && { notes }),
    ...(askedCrafterId && { askedCrafterId }),
    materialsSuppliedBy: materials,
  };
}
