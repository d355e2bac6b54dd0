import type { FactStore, Facts } from '@/main/overlay/facts';
import type { SavedChoice } from '@/main/system/saved-choice';
import { gameFeatures } from '@/shared/overlay/overlay';
import {
  dialogNeedsAccount,
  GETTING_STARTED_DESTINATION,
  type OverlayDialogDestination,
} from '@/shared/overlay/overlay-dialog';

/** The tabs that show how to use the app are no use of its features. */
const HELP_TABS = ['settings', 'start'];

interface DialogOptions {
  introduction?: SavedChoice;
  log(event: string, fields: Record<string, unknown>): void;
  recordFeatureUse(use: { feature: string; action: string }): void;
}

export function createDialog(
  facts: FactStore,
  { introduction, log, recordFeatureUse }: DialogOptions,
) {
  /** `keyboard` is false for a dialog that the player didn't ask for. */
  function open(destination: OverlayDialogDestination, keyboard = true): void {
    const { settings, user, dialogOpen, dialogRequest } = facts.now();
    const { tab, category = null } = destination;
    const note = (outcome: string) => log('overlay-dialog', { tab, category, outcome });
    if (settings.mode === 'off') {
      note('refused-overlay-off');
      return;
    }
    if (dialogNeedsAccount(destination) && user === null) {
      note('refused-signed-out');
      return;
    }
    note(dialogOpen ? 'retargeted' : 'requested');
    if (!dialogOpen && !HELP_TABS.includes(tab))
      recordFeatureUse({ feature: 'fights_window', action: 'opened' });
    facts.change({
      dialogOpen: true,
      dialogRequest: { ...destination, sequence: dialogRequest.sequence + 1 },
      ...(keyboard && { asked: 'fights' }),
    });
  }

  return {
    open,

    /** Opens the dialog by itself, the first time that there is a damage meter to speak of. */
    introduce(): void {
      const { game, user, startingUp, dialogOpen } = facts.now();
      if (!introduction || introduction.current() || dialogOpen || startingUp) return;
      if (user === null || !gameFeatures(game?.id ?? null).damageMeter) return;
      introduction.remember(true);
      recordFeatureUse({ feature: 'onboarding', action: 'overlay_guide_shown' });
      // The game is being played: it keeps the keyboard.
      open(GETTING_STARTED_DESTINATION, false);
    },

    follow({ dialogOpen }: Facts, before: Facts): void {
      if (before.dialogOpen && !dialogOpen) log('overlay-dialog', { outcome: 'closed' });
    },
  };
}
