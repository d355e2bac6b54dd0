import { buildSettings } from '@/shared/build-settings';

export function iconUrl(icon: string): string {
  return `${buildSettings.gameIconOrigin}/images/wow/icons/large/${icon}.jpg`;
}
