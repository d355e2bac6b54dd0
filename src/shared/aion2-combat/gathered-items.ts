/** Materials that are gathered in the world, as the map names the spots where they grow. */
export const GATHERED_ITEMS: Readonly<Record<string, number>> = {
  Aria: 610670041,
  'Asvata Log': 610650012,
  Azpha: 610670043,
  Calendula: 610670044,
  Conide: 610680053,
  Coriolus: 610680043,
  Cypri: 610680048,
  'Diamond Gemstone': 610660026,
  Inina: 610680047,
  Kukuru: 610680044,
  Mela: 610680045,
  Morfa: 610680049,
  Odyle: 610610013,
  Ohkra: 610680050,
  'Orichalcum Ore': 610620013,
  Pujery: 610680054,
  Raydam: 610680051,
  'Ruby Gemstone': 610660027,
  'Sapphire Gemstone': 610660025,
  Targena: 610670042,
  'Yggdrasil Log': 610650011,
};

/** By these, the collector tells gathering from looting. */
export const GATHERED_ITEM_IDS: readonly number[] = Object.values(GATHERED_ITEMS);
