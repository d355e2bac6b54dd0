import { wowForeverRecipeCatalogKey } from '@/lib/wow-forever-recipes';

/** In the order in which crafting screens list them. */
export const PROFESSIONS = [
  'Alchemy',
  'Blacksmithing',
  'Enchanting',
  'Engineering',
  'Herbalism',
  'Leatherworking',
  'Mining',
  'Skinning',
  'Tailoring',
  'Cooking',
  'First Aid',
  'Fishing',
] as const;

/** A profession's proper name; one that isn't known stays as it is written. */
export function professionName(profession: string): string {
  const key = wowForeverRecipeCatalogKey(profession);
  return PROFESSIONS.find((name) => wowForeverRecipeCatalogKey(name) === key) ?? profession;
}

/** Members are told apart by their names, however those are written. */
export function memberKey(name: string): string {
  return name.normalize('NFC').toLowerCase();
}

export function sameCharacter(one: string, other: string): boolean {
  return memberKey(one) === memberKey(other);
}
