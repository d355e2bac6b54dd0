import { showOverlayDialog, useOverlayDialogOpen } from '../../hud/overlay-state';
import { FightsControl, HistoryControl } from '../meter/header/meter-controls';

export function PvpSessionsButton() {
  return (
    <HistoryControl
      label="PvP sessions"
      tip="PvP sessions · players, history and sharing"
      open={useOverlayDialogOpen()}
      onOpen={() => showOverlayDialog({ tab: 'pvp' })}
    />
  );
}

export function FightsButton() {
  return (
    <FightsControl
      open={useOverlayDialogOpen()}
      onOpen={() => showOverlayDialog({ tab: 'fights' })}
    />
  );
}
