import { FightsControl, HistoryControl } from '../../aion2/meter/meter-controls';
import { showOverlayDialog, useOverlayDialogOpen } from '../overlay-state';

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
