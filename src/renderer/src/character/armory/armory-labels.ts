import { ownEntry } from '@/lib/own-entry';
import { meterClass } from '../../aion2/meter/meter-classes';

const REGION_LABELS = {
  global: 'Global',
  naw: 'NA West',
  nae: 'NA East',
  eu: 'Europe',
  la: 'South America',
  as: 'Asia',
  kr: 'Korea',
  tw: 'Taiwan',
} as const;

export type DirectoryRegion = keyof typeof REGION_LABELS;

/** Where a character can be looked for, in the order of the choice. */
export const directoryRegions = Object.keys(REGION_LABELS) as readonly DirectoryRegion[];

export function armoryRegionLabel(region: string): string {
  return ownEntry(REGION_LABELS, region) ?? 'Unknown region';
}

export function guideClassLabel(classId: string | null | undefined): string {
  return meterClass(classId)?.label ?? 'Unknown class';
}
