import { foreverGrades, itemGradeClasses } from '@/lib/item-database/item-grades';

type Grade = (typeof foreverGrades)[number];

/** The game's own colours, as far as they can be read on the board's dark ground. */
const legibleQuality: Readonly<Record<Grade, string>> = {
  poor: 'text-[#9d9d9d]',
  common: 'text-[#ffffff]',
  uncommon: 'text-[#3fdc4d]',
  rare: 'text-[#4d9dff]',
  epic: 'text-[#c58bff]',
  legendary: 'text-[#ff9a3c]',
  artifact: 'text-[#e6cc80]',
  heirloom: 'text-[#33d6ff]',
};

const qualityByGradeClass = new Map(foreverGrades.map((grade) => [itemGradeClasses[grade], grade]));

export function qualityTextClass(rarity: string | null | undefined): string | undefined {
  const grade = foreverGrades.find((known) => known === rarity);
  return grade && legibleQuality[grade];
}

/** The same for an item of which only its colour in the item database is known. */
export function legibleGradeClass(gradeClass: string | undefined): string | undefined {
  return gradeClass && qualityTextClass(qualityByGradeClass.get(gradeClass));
}
