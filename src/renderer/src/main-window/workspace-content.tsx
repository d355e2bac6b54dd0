import type { ReactNode } from 'react';
import { PlaceholderContext } from '../ui/loaded-when-shown';
import type { Place } from './places';
import { SCREENS } from './screens';
import { FirstCharacter } from './welcome/first-character';
import type { WorkspaceView } from './workspace-view';

/** Their screens are about the followed character, and would take an unknown one for nobody. */
const OF_CHARACTER: readonly Place[] = ['activities', 'loot', 'guild', 'market', 'character'];

/** The screen of the page or section that the workspace shows. */
export function workspaceContent(workspace: WorkspaceView): ReactNode {
  const { screen, place, player } = workspace;
  if (screen === 'home' && player.noCharacter) return <FirstCharacter />;
  if (player.loading && !player.character && OF_CHARACTER.includes(place)) {
    return (
      <PlaceholderContext.Consumer>{(placeholder) => placeholder}</PlaceholderContext.Consumer>
    );
  }
  return SCREENS[screen](workspace);
}
