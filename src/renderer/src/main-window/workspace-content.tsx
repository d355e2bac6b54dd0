import type { ReactNode } from 'react';
import { FirstCharacter } from './first-character';
import { SCREENS } from './screens';
import type { WorkspaceView } from './workspace-view';

/** The screen of the page or section that the workspace shows. */
export function workspaceContent(workspace: WorkspaceView): ReactNode {
  const { screen, player } = workspace;
  if (screen === 'home' && player.noCharacter) return <FirstCharacter />;
  return SCREENS[screen](workspace);
}
