import { hotkeyLabels } from '@/shared/overlay/overlay-hotkey';
import { useOverlayStatus } from '../../hud/overlay-state';
import {
  DEFAULT_HUD_APPEARANCE,
  HUD_OPACITY,
  TOOLBAR_APPEARANCE_KEY,
  useHudAppearance,
} from '../../hud/use-hud-appearance';
import { setToolbarHidden, useToolbarHidden } from '../../hud/use-toolbar-hidden';
import type { GameAddonInfo } from '../../player/addon/game-addons';
import { Group, Help, SwitchRow, TextLink } from '../../ui/dense-controls';
import { PercentRow } from './percent-rows';

export function ToolbarSettings({ addon }: { addon: GameAddonInfo | null }) {
  const { settings, hotkeyAvailable } = useOverlayStatus();
  const { appearance, changeAppearance } = useHudAppearance(TOOLBAR_APPEARANCE_KEY);
  const keys = hotkeyLabels(settings.hotkey, window.bvOverlay.platform).join(' + ');

  function show(shown: boolean) {
    setToolbarHidden(!shown);
    // A docked meter would be left without the toolbar that it hangs on.
    if (!shown && appearance.meterDock === 'docked') {
      window.bvOverlay.hideAion2Meter().catch(() => {});
    }
  }
  return (
    <>
      <Group title="Visibility">
        <SwitchRow
          name="Show toolbar"
          title="The toolbar with the event timers and quick actions"
          help={`Its X hides it. This switch ${hotkeyAvailable ? `or ${keys} ` : ''}brings it back.`}
          checked={!useToolbarHidden()}
          onChange={show}
        />
      </Group>
      {addon && (
        <Group title={`${addon.title} addon`}>
          <Help group>Install, update and sync status live in the app.</Help>
          <TextLink onClick={() => window.bvOverlay.openInApp({ kind: 'addons' })}>
            Open addon settings in the app
          </TextLink>
        </Group>
      )}
      <ToolbarAppearance
        opacity={appearance.opacity}
        onOpacity={(opacity) => changeAppearance({ opacity })}
      />
    </>
  );
}

interface ToolbarAppearanceProps {
  opacity: number;
  onOpacity: (opacity: number) => void;
}

export function ToolbarAppearance({ opacity, onOpacity }: ToolbarAppearanceProps) {
  return (
    <Group title="Appearance">
      <PercentRow
        name="Background"
        label="Toolbar background opacity"
        range={HUD_OPACITY}
        value={opacity}
        onChange={onOpacity}
      />
      <Help>A docked damage meter sits on the same background.</Help>
      <TextLink onClick={() => onOpacity(DEFAULT_HUD_APPEARANCE.opacity)}>
        Reset toolbar appearance
      </TextLink>
    </Group>
  );
}
