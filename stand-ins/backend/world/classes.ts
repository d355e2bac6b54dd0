import { GAMES, type GameSlug } from './games';
import type { Role } from './names';

/** Sample emblems, drawn with a pen on a field of 24 by 24. */
const EMBLEMS = {
  sword: 'M19 5 9 15M6 13l5 5M8 16l-3 3',
  blades: 'M5 5l14 14M19 5 5 19M4 15l5 5M15 20l5-5',
  shield: 'M12 3l8 3v6c0 5-4 8-8 9-4-1-8-4-8-9V6z',
  hammer: 'M6 4h12v6H6zM12 10v10',
  bow: 'M6 4c8 2 12 6 14 14zM4 20 15 9',
  dagger: 'M12 3v11M8 14h8M12 14v6',
  cross: 'M12 4v16M7 9h10',
  bolt: 'M13 3 6 13h5l-1 8 8-11h-6z',
  star: 'M12 3v18M4 7.5l16 9M20 7.5l-16 9',
  flame: 'M12 3c5 5 6 8 6 11a6 6 0 0 1-12 0c0-2 1-4 3-5 0 2 1 3 2 3 1-3 0-6 1-9z',
  leaf: 'M5 19C5 9 11 5 20 4c0 9-4 15-13 14M5 19l8-8',
  fist: 'M6 10h12v5a5 5 0 0 1-5 5h-2a5 5 0 0 1-5-5zM9 10V5M12 10V4M15 10V5',
} as const;

interface SampleClass {
  id: string;
  label: string;
  color: string;
  emblem: keyof typeof EMBLEMS;
}

const CLASSES: Record<GameSlug, readonly SampleClass[]> = {
  'aion-2': [
    { id: 'gladiator', label: 'Gladiator', color: '#e08a5a', emblem: 'blades' },
    { id: 'templar', label: 'Templar', color: '#7fa6e8', emblem: 'shield' },
    { id: 'assassin', label: 'Assassin', color: '#b3cf6a', emblem: 'dagger' },
    { id: 'ranger', label: 'Ranger', color: '#63bf8f', emblem: 'bow' },
    { id: 'sorcerer', label: 'Sorcerer', color: '#e57f9d', emblem: 'flame' },
    { id: 'elementalist', label: 'Spiritmaster', color: '#a98ff0', emblem: 'star' },
    { id: 'cleric', label: 'Cleric', color: '#efe3b4', emblem: 'cross' },
    { id: 'chanter', label: 'Chanter', color: '#e6b95c', emblem: 'hammer' },
    { id: 'brawler', label: 'Brawler', color: '#d99bd0', emblem: 'fist' },
  ],
  'wow-forever': [
    { id: 'warrior', label: 'Warrior', color: '#d0a374', emblem: 'sword' },
    { id: 'paladin', label: 'Paladin', color: '#ee9bbd', emblem: 'hammer' },
    { id: 'hunter', label: 'Hunter', color: '#a9cc72', emblem: 'bow' },
    { id: 'rogue', label: 'Rogue', color: '#eedb6b', emblem: 'dagger' },
    { id: 'priest', label: 'Priest', color: '#e8ebf2', emblem: 'cross' },
    { id: 'shaman', label: 'Shaman', color: '#5d9cf0', emblem: 'bolt' },
    { id: 'mage', label: 'Mage', color: '#74c8e6', emblem: 'star' },
    { id: 'warlock', label: 'Warlock', color: '#a493e2', emblem: 'flame' },
    { id: 'druid', label: 'Druid', color: '#ef9a4e', emblem: 'leaf' },
  ],
  'rob-run': [{ id: 'runner', label: 'Runner', color: '#c9a66b', emblem: 'dagger' }],
};

/** The specialization that a character of this role has, whatever its class. */
export const SPECIALIZATIONS: Record<Role, { value: string; label: string }> = {
  tank: { value: 'guardian', label: 'Guardian' },
  healer: { value: 'mender', label: 'Mender' },
  dps: { value: 'striker', label: 'Striker' },
  support: { value: 'herald', label: 'Herald' },
};

function picture({ color, emblem }: SampleClass) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-4 -4 32 32"><rect x="-4" y="-4" width="32" height="32" rx="7" fill="#22252e"/><path d="${EMBLEMS[emblem]}" fill="none" stroke="${color}" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/** What the game's configuration says about its classes. */
export function classesOf(gameId: string) {
  const game = Object.values(GAMES).find(({ id }) => id === gameId);
  return (game ? CLASSES[game.slug] : []).map((sample) => ({
    classKey: sample.id,
    metadata: {
      label: sample.label,
      icon: picture(sample),
      color: sample.color,
      specializations: Object.values(SPECIALIZATIONS),
    },
  }));
}

export function classLabel(gameSlug: GameSlug, classId: string): string {
  return CLASSES[gameSlug].find(({ id }) => id === classId)?.label ?? classId;
}
