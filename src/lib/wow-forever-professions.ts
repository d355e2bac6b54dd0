import { iconUrl } from './game-icon-origin';

export const WOW_FOREVER_PROFESSIONS = [
  { key: 'herbalism', category: 'Gathering', imageUrl: iconUrl('trade_herbalism') },
  { key: 'mining', category: 'Gathering', imageUrl: iconUrl('trade_mining') },
  { key: 'skinning', category: 'Gathering', imageUrl: iconUrl('inv_misc_pelt_wolf_01') },
  { key: 'alchemy', category: 'Crafting', imageUrl: iconUrl('trade_alchemy') },
  { key: 'blacksmithing', category: 'Crafting', imageUrl: iconUrl('trade_blacksmithing') },
  { key: 'enchanting', category: 'Crafting', imageUrl: iconUrl('trade_engraving') },
  { key: 'engineering', category: 'Crafting', imageUrl: iconUrl('trade_engineering') },
  { key: 'leatherworking', category: 'Crafting', imageUrl: iconUrl('inv_misc_armorkit_17') },
  { key: 'tailoring', category: 'Crafting', imageUrl: iconUrl('trade_tailoring') },
  { key: 'cooking', category: 'Secondary', imageUrl: iconUrl('inv_misc_food_15') },
  { key: 'first_aid', category: 'Secondary', imageUrl: iconUrl('spell_holy_sealofsacrifice') },
  { key: 'fishing', category: 'Secondary', imageUrl: iconUrl('trade_fishing') },
] as const;
