import type { GuideSnapshot } from '@/shared/aion2-guides/snapshot';
import type { GuideCharacterChoice } from '../backend/functions/guides';
import { armoryRegionLabel, guideClassLabel } from '../character/armory/armory-labels';

/** Why a character can't follow a guide; null when nothing speaks against it. */
export function guideMismatch(
  { name, classId, region }: Pick<GuideCharacterChoice, 'name' | 'classId' | 'region'>,
  guide: Pick<GuideSnapshot, 'classId' | 'region'>,
): string | null {
  const sentences: string[] = [];
  if (classId !== guide.classId) {
    const [own, wanted] = [classId, guide.classId].map(guideClassLabel);
    sentences.push(`${name} is a ${own}. This guide is for ${wanted}.`);
  }
  // Guides know the western regions as one.
  if ((region === 'kr' || region === 'tw' ? region : 'global') !== guide.region) {
    const [own, wanted] = [region, guide.region].map(armoryRegionLabel);
    sentences.push(`${name} plays in ${own}. This guide uses ${wanted}.`);
  }
  return sentences.join(' ') || null;
}
