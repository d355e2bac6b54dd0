import { CDN_ORIGIN } from '@/shared/build-settings';

export function aion2PetIconKey(petId: number) {
  return `aion-2/pets/${petId}-v1.webp`;
}

export function aion2PetIconUrl(petId: number) {
  return `${CDN_ORIGIN}/Brevane/${aion2PetIconKey(petId)}`;
}
