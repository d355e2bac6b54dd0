import { inUserData } from '@/main/system/in-user-data';
import { keptFile, saveKept } from '@/main/system/kept-file';
import {
  DEFAULT_OVERLAY_SETTINGS,
  type OverlaySettings,
  validOverlaySettings,
} from '@/shared/overlay/overlay';
import type { FactStore } from './facts';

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

interface SettingsOptions {
  recordFeatureUse(use: { feature: string; action: string }): void;
  timedParseChanged(): void;
  /** The overlay was switched on, or the player's own games changed. */
  lookForGame(): void;
}

export function createSettings(facts: FactStore, options: SettingsOptions) {
  const file = settingsFile();

  function take(now: OverlaySettings, chosen: boolean) {
    const before = facts.now().settings;
    const modeChanged = now.mode !== before.mode;
    const gamesChanged = JSON.stringify(now.games) !== JSON.stringify(before.games);
    facts.change({ settings: now });
    if (now.timedParseMinutes !== before.timedParseMinutes) options.timedParseChanged();
    if (modeChanged && chosen)
      options.recordFeatureUse({ feature: 'overlay_settings', action: `mode_${now.mode}` });
    if (now.mode !== 'off' && (modeChanged || gamesChanged)) options.lookForGame();
  }

  // The overlay's other parts exist once this run is over.
  if (facts.now().settings === UNREAD)
    file.whenKnown((stored) => queueMicrotask(() => take(stored, false)));

  return {
    update(input: unknown): void {
      file.change((stored) => validOverlaySettings(input, stored));
      take(validOverlaySettings(input, facts.now().settings), true);
    },
    finishSaving: saveKept,
  };
}
