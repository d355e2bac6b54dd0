import {
  type DialogOperations,
  type OverlayOperations,
  type OverlayState,
  stageMouse,
  windowPlace,
} from '@/main/overlay/overlay-state';
import { gameFeatures } from '@/shared/overlay/overlay';
import { dialogNeedsAccount, GETTING_STARTED_DESTINATION } from '@/shared/overlay/overlay-dialog';
import { createSystemAlerts } from './system-alerts';

/** The tabs that show how to use the app are no use of its features. */
const HELP_TABS = ['settings', 'start'];

export function createDialog(state: OverlayState, operations: OverlayOperations): DialogOperations {
  const { options, widgets } = state;

  const openDialog: DialogOperations['openDialog'] = (destination, keyboard = true) => {
    const { tab, category = null } = destination;
    const log = (outcome: string) => options.log('overlay-dialog', { tab, category, outcome });
    if (state.settings.mode === 'off') {
      log('refused-overlay-off');
      return;
    }
    if (dialogNeedsAccount(destination) && options.sessionUser() === null) {
      log('refused-signed-out');
      return;
    }
    log(state.fightsOpen ? 'retargeted' : 'requested');
    state.dialogRequest = { ...destination, sequence: state.dialogRequest.sequence + 1 };
    const dialog = widgets.get('fights');
    if (state.fightsOpen) {
      operations.publishStatus();
      if (keyboard) dialog?.holdKeyboard(true);
      if (dialog?.visible()) dialog.takeFocus();
      return;
    }
    state.fightsOpen = true;
    if (!HELP_TABS.includes(tab))
      options.recordFeatureUse({ feature: 'fights_window', action: 'opened' });
    if (keyboard) dialog?.holdKeyboard(true);
    operations.apply();
  };

  return {
    openDialog,

    closeDialog() {
      if (!state.fightsOpen) return;
      state.fightsOpen = false;
      options.log('overlay-dialog', { outcome: 'closed' });
      operations.apply();
      widgets.get('fights')?.holdKeyboard(false);
    },

    introduceOverlay() {
      const { introduction } = options;
      if (!introduction || introduction.current() || state.fightsOpen) return;
      if (!gameFeatures(state.game?.id ?? null).damageMeter || operations.startingUp()) return;
      if (!state.started || options.sessionUser() === null) return;
      introduction.remember(true);
      options.recordFeatureUse({ feature: 'onboarding', action: 'overlay_guide_shown' });
      // The game is being played: it keeps the keyboard.
      openDialog(GETTING_STARTED_DESTINATION, false);
    },

    logShown(id) {
      options.log('overlay-window-shown', {
        window: id,
        at: windowPlace(widgets.get(id)?.window),
        stage: stageMouse(state),
      });
    },

    showSystemAlert: createSystemAlerts(state),
  };
}
