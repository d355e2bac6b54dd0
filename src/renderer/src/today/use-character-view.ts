import { useState } from 'react';
import { storedText, storeText } from '../ui/hooks/stored-value';

export const CHARACTER_VIEWS = [
  { value: 'cards', label: 'Cards' },
  { value: 'overview', label: 'Overview' },
] as const;

type CharacterView = (typeof CHARACTER_VIEWS)[number]['value'];

const CHARACTER_VIEW_KEY = {
  wide: 'bv-today:character-view:wide',
  narrow: 'bv-today:character-view:narrow',
} as const;

const FIRST_VIEW = { wide: 'overview', narrow: 'cards' } as const;

function savedCharacterView(layout: keyof typeof CHARACTER_VIEW_KEY): CharacterView | undefined {
  const saved = storedText(CHARACTER_VIEW_KEY[layout]);
  return CHARACTER_VIEWS.find(({ value }) => value === saved)?.value;
}

/** How the characters are shown: a choice of its own for windows with room and for those without. */
export function useCharacterView(expanded: boolean) {
  const [saved, setSaved] = useState(() => ({
    wide: savedCharacterView('wide'),
    narrow: savedCharacterView('narrow'),
  }));
  const layout = expanded ? 'wide' : 'narrow';

  function changeView(next: CharacterView) {
    setSaved((views) => ({ ...views, [layout]: next }));
    storeText(CHARACTER_VIEW_KEY[layout], next);
  }

  return { view: saved[layout] ?? FIRST_VIEW[layout], changeView };
}
