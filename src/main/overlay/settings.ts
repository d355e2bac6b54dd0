import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { type OverlaySettings, validOverlaySettings } from '@/shared/overlay/overlay';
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

const settingsFile = () => join(app.getPath('userData'), 'overlay-settings.json');

export function readOverlaySettings(): OverlaySettings {
  try {
    return validOverlaySettings(JSON.parse(readFileSync(settingsFile(), 'utf8')));
  } catch {
    return validOverlaySettings({});
  }
}

export function saveOverlaySettings(settings: OverlaySettings): void {
  try {
    writeFileAtomically(settingsFile(), JSON.stringify(settings, null, 2));
  } catch (error) {
    console.warn('[overlay] could not save settings', error);
  }
}

export function createSettings(
  state: OverlayState,
  operations: OverlayOperations,
): SettingsOperations {
  const { options } = state;
  let savedAt = Number.NEGATIVE_INFINITY;
  let saving: NodeJS.Timeout | undefined;

  function save() {
    saving = undefined;
    savedAt = performance.now();
    saveOverlaySettings(state.settings);
  }

  function saveSoon() {
    const gap = savedAt + SAVE_GAP_MS - performance.now();
    if (gap > 0) saving ??= setTimeout(save, gap).unref();
    else save();
  }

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

  return {
    updateSettings(input) {
      const before = state.settings;
      const now = validOverlaySettings(input, before);
      const modeChanged = now.mode !== before.mode;
      state.settings = now;
      if ((now.mode === 'off') !== (before.mode === 'off')) operations.refreshInGamePanel();
      saveSoon();
      if (now.timedParseMinutes !== before.timedParseMinutes) options.timedParseChanged();
      operations.setToolsOpacity(now.toolsOpacity);
      if (modeChanged)
        options.recordFeatureUse({ feature: 'overlay_settings', action: `mode_${now.mode}` });
      followHotkeys(before, now);

      const gamesChanged = JSON.stringify(now.games) !== JSON.stringify(before.games);
      if (now.mode === 'off') state.game = null;
      else if (modeChanged || gamesChanged) operations.rescanGames();
      operations.apply();
      return operations.status();
    },

    finishSaving() {
      if (!saving) return;
      clearTimeout(saving);
      save();
    },
  };
}
