import { useOverlayFlavor, useOverlaySession } from '../../hud/overlay-session';
import {
  closePanel,
  finishPanelClose,
  togglePanel,
  useOverlayStatus,
} from '../../hud/overlay-state';
import { expandToolbar } from '../../hud/use-hud-appearance';
import { FollowOverlayStatus } from '../../hud/window-listeners';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { useDrawnDock } from '../meter/use-drawn-dock';
import { openTradeBoard } from '../panel/panel-screens';
import { ToolbarWidget } from '../panel/toolbar-widget';
import { useToolsContext, useToolsStatus } from '../panel/use-tools';
import { useFollowedGameSlug } from '../use-overlay-dashboard';

export function ToolbarWidgetApp() {
  const flavor = useOverlayFlavor();
  if (flavor === 'loading') return null;
  return flavor === 'local' ? <ReleasePanelHotkey /> : <AccountToolbar />;
}

function AccountToolbar() {
  const { signedIn, connectedUserId } = useOverlaySession();
  return (
    <>
      <FollowOverlayStatus />
      {signedIn ? <SignedInToolbar connectedUserId={connectedUserId} /> : <ReleasePanelHotkey />}
    </>
  );
}

function SignedInToolbar({ connectedUserId }: { connectedUserId: string | null }) {
  const meterDock = useDrawnDock();
  const toolsOpen = useToolsStatus().state?.open ?? false;
  return (
    <>
      <PanelHotkey />
      <TradeCodeListener />
      {connectedUserId !== null && toolsOpen && <ToolsCharacterContext />}
      <ToolbarWidget connectedUserId={connectedUserId} meterDock={meterDock} />
    </>
  );
}

/** Opens and closes the panel by its key. */
export function PanelHotkey() {
  useMountEffect(() =>
    window.bvOverlay.onTogglePanel(() => {
      expandToolbar();
      togglePanel();
    }),
  );
  return null;
}

/** The main process keeps the toolbar on screen for a panel; where there is none, it must know. */
export function ReleasePanelHotkey() {
  useMountEffect(() => {
    const release = () => window.bvOverlay.setPanelOpen(false);
    // The account may have gone with the panel open, or the key was pressed before all this.
    closePanel();
    finishPanelClose();
    release();
    return window.bvOverlay.onTogglePanel(release);
  });
  return null;
}

/** Shows what another player offers for trade. */
export function TradeCodeListener() {
  useMountEffect(() =>
    window.bvOverlay.onTradeCode((code) => {
      expandToolbar();
      openTradeBoard(code);
    }),
  );
  return null;
}

/** Hides an open tool that doesn't belong to the game which is played. */
export function ToolsCharacterContext() {
  const { runningGame } = useOverlayStatus();
  useToolsContext(useFollowedGameSlug(true), runningGame);
  useMountEffect(() => () => window.bvOverlay.setToolsContext(null));
  return null;
}
