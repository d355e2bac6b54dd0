import type { OverlayDialogDestination } from '@/shared/overlay/overlay-dialog';
import { useOverlayStatus } from '../../hud/overlay-state';
import { useFarmingPreferences } from '../../hud/use-farming-preferences';
import { FARMING_APPEARANCE_KEY, useHudAppearance } from '../../hud/use-hud-appearance';
import { Group, Help, SwitchRow, TextLink } from '../../ui/dense-controls';
import { AutoHideRows } from './auto-hide-rows';
import { CardBackgroundRows } from './percent-rows';

const AFTER_LOOT_HINTS = {
  stay: 'The window stays on screen while you farm.',
  hide: 'While a session runs, the window leaves the screen when no loot comes for the wait. Your next pickup brings it back.',
  fade: 'While a session runs, the window turns see-through when no loot comes for the wait. It stays clickable and comes back to full with your next pickup or when you point at it.',
};

interface FarmingSettingsProps {
  onNavigate: (destination: OverlayDialogDestination) => void;
}

export function FarmingSettings({ onNavigate }: FarmingSettingsProps) {
  const { preferences, change } = useFarmingPreferences();
  const { appearance, changeAppearance } = useHudAppearance(FARMING_APPEARANCE_KEY);
  const { petHuntingHotkeyAvailable } = useOverlayStatus();
  return (
    <>
      <Group title="After loot">
        <AutoHideRows
          name="After loot"
          preferences={{ ...preferences, manner: preferences.afterLoot }}
          hints={AFTER_LOOT_HINTS}
          hoverHelp="Point at the window's spot to bring it back."
          onChange={({ manner, ...fields }) =>
            change(manner ? { ...fields, afterLoot: manner } : fields)
          }
        />
        <SwitchRow
          name="Compact"
          help="While a session runs, only Kina and your loot show. Point at the window to see the title bar and tabs."
          checked={preferences.compact}
          onChange={(compact) => change({ compact })}
        />
      </Group>
      <Group title="Window">
        <SwitchRow
          name="Lock position"
          help="The window stays where it is. You can still resize it and click it."
          checked={preferences.positionLocked}
          onChange={(positionLocked) => change({ positionLocked })}
        />
        <CardBackgroundRows surface="Farming" appearance={appearance} onChange={changeAppearance} />
        {petHuntingHotkeyAvailable !== null && (
          <Help>
            Open and close it with a key under{' '}
            <TextLink onClick={() => onNavigate({ tab: 'settings', category: 'shortcuts' })}>
              Shortcuts
            </TextLink>
            .
          </Help>
        )}
      </Group>
    </>
  );
}
