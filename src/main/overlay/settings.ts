import { inUserData } from '@/main/system/in-user-data';
import { keptFile, saveKept } from '@/main/system/kept-file';
import {
  DEFAULT_OVERLAY_SETTINGS,
  type OverlaySettings,
  validOverlaySettings,
} from '@/shared/overlay/overlay';
import type { OverlayOperations, OverlayState, SettingsOperations } from './overlay-state';

const HOTKEYS = [
  'hotkey',
  'meterHotkey',
  'meterResetHotkey',
  'petHuntingHotkey',
  'farmingHotkey',
] as const;

/** A slider changes its setting many times a second, and each write holds up the game's mouse. */
const SAVE_GAP_MS = 500;

/** In force while the player's own can't be read: they may have chosen to share nothing. */
const UNREAD: OverlaySettings = { ...DEFAULT_OVERLAY_SETTINGS, shareFieldBossKills: false };

function settingsFile() {
  return keptFile(inUserData('overlay-settings.json'), (stored) => validOverlaySettings(stored), {
    failure: '[overlay] could not save settings',
    text: (settings) => JSON.stringify(settings, null, 2),
    gapMs: SAVE_GAP_MS,
  });
}

export function readOverlaySettings(): OverlaySettings {
  return settingsFile().known() ?? UNREAD;
}

export function createSettings(
  state: OverlayState,
  operations: OverlayOperations,
): SettingsOperations {
  const { options } = state;
  const file = settingsFile();

  function followHotkeys(before: OverlaySettings, now: OverlaySettings) {
    if (now.mode === 'off') {
      operations.unregisterHotkey();
      operations.closeDialog();
      operations.closeFarming();
      operations.closeTimersArrange();
      operations.closeAlertsArrange();
    } else if (before.mode === 'off' || HOTKEYS.some((key) => before[key] !== now[key])) {
      // The app's key goes first: it may hold what is now a key of the overlay.
      operations.unregisterHotkey();
      operations.disposeAppHotkey();
      operations.registerHotkey();
    }
    operations.registerAppHotkey();
  }

  function take(now: OverlaySettings, chosen: boolean) {
    const before = state.settings;
    const modeChanged = now.mode !== before.mode;
    state.settings = now;
    if ((now.mode === 'off') !== (before.mode === 'off')) operations.refreshInGamePanel();
    if (now.timedParseMinutes !== before.timedParseMinutes) options.timedParseChanged();
    operations.setToolsOpacity(now.toolsOpacity);
    if (modeChanged && chosen)
      options.recordFeatureUse({ feature: 'overlay_settings', action: `mode_${now.mode}` });
    followHotkeys(before, now);

    const gamesChanged = JSON.stringify(now.games) !== JSON.stringify(before.games);
    if (now.mode === 'off') state.game = null;
    else if (modeChanged || gamesChanged) operations.rescanGames();
    operations.apply();
  }

  // The overlay's other parts exist once this run is over.
  if (state.settings === UNREAD)
    file.whenKnown((stored) => queueMicrotask(() => take(stored, false)));

  return {
    updateSettings(input) {
      file.change((stored) => validOverlaySettings(input, stored));
      take(validOverlaySettings(input, state.settings), true);
      return operations.status();
    },
    finishSaving: saveKept,
  };
}
