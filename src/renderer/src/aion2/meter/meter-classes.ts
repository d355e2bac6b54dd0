import type { Aion2Class } from '@/shared/fights/aion2-encounter';
import assassin from '../class-icons/assassin.svg';
import brawler from '../class-icons/brawler.svg';
import chanter from '../class-icons/chanter.svg';
import cleric from '../class-icons/cleric.svg';
import elementalist from '../class-icons/elementalist.svg';
import gladiator from '../class-icons/gladiator.svg';
import ranger from '../class-icons/ranger.svg';
import sorcerer from '../class-icons/sorcerer.svg';
import templar from '../class-icons/templar.svg';

export interface MeterClass {
  id: Aion2Class;
  label: string;
  /** As #rrggbb. */
  color: string;
  /** The address of a square, white picture. */
  icon: string;
}

export const meterClasses: readonly MeterClass[] = [
  { id: 'sorcerer', label: 'Sorcerer', color: '#8b5cf6', icon: sorcerer },
  { id: 'templar', label: 'Templar', color: '#2563eb', icon: templar },
  { id: 'chanter', label: 'Chanter', color: '#f97316', icon: chanter },
  { id: 'assassin', label: 'Assassin', color: '#4d8f2f', icon: assassin },
  { id: 'elementalist', label: 'Spiritmaster', color: '#f472b6', icon: elementalist },
  { id: 'cleric', label: 'Cleric', color: '#eab308', icon: cleric },
  { id: 'ranger', label: 'Ranger', color: '#10b981', icon: ranger },
  { id: 'gladiator', label: 'Gladiator', color: '#22a6c9', icon: gladiator },
  { id: 'brawler', label: 'Brawler', color: '#dc4458', icon: brawler },
];

export function meterClass(id: string | null | undefined): MeterClass | null {
  return meterClasses.find((known) => known.id === id) ?? null;
}
