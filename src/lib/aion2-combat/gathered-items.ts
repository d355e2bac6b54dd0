/** Materials that are gathered in the world, by which the collector tells gathering from looting. */
export const GATHERED_ITEM_IDS: readonly number[] = [
  610670041, // Aria
  610650012, // Asvata Log
  610670043, // Azpha
  610670044, // Calendula
  610680053, // Conide
  610680043, // Coriolus
  610680048, // Cypri
  610660026, // Diamond Gemstone
  610680047, // Inina
  610680044, // Kukuru
  610680045, // Mela
  610680049, // Morfa
  610610013, // Odyle
  610680050, // Ohkra
  610620013, // Orichalcum Ore
  610680054, // Pujery
  610680051, // Raydam
  610660027, // Ruby Gemstone
  610660025, // Sapphire Gemstone
  610670042, // Targena
  610650011, // Yggdrasil Log
];
