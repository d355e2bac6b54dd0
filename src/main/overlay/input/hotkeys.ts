import {
  app,
  type Event,
  type WebContents,
  type WebContentsDidStartNavigationEventParams,
} from 'electron';
import type {
  HotkeyOperations,
  OverlayOperations,
  OverlayState,
} from '@/main/overlay/overlay-state';
import { compositorPlacesWindows } from '@/main/overlay/windows/compositor';
import { gameFeatures, TOGGLE_PANEL_SWITCH } from '@/shared/overlay/overlay';
import { createWidgetHotkey, freeKey, takeKey, type WidgetHotkey } from './widget-hotkey';

function shellWord(word: string) {
  return /^[\w./-]+$/.test(word) ? word : `'${word.replaceAll("'", "'\\''")}'`;
}

/** Opens and closes the panel when the desktop runs it, for desktops that keep the keys. */
export function panelToggleCommand(): string {
  const { APPIMAGE } = process.env;
  const developed = process.defaultApp ? [...process.execArgv, app.getAppPath()] : [];
  const program = APPIMAGE ? [APPIMAGE] : [process.execPath, ...developed];
  return [...program.map(shellWord), TOGGLE_PANEL_SWITCH].join(' ');
}

/** Calls back when a page closes, crashes or goes elsewhere; returns the end of following it. */
function followPageEnd(page: WebContents, ended: () => void): () => void {
  const navigated = ({
    isMainFrame,
    isSameDocument,
  }: Event<WebContentsDidStartNavigationEventParams>) => {
    if (isMainFrame && !isSameDocument) ended();
  };
  page.on('destroyed', ended);
  page.on('render-process-gone', ended);
  page.on('did-start-navigation', navigated);
  return () => {
    page.off('destroyed', ended);
    page.off('render-process-gone', ended);
    page.off('did-start-navigation', navigated);
  };
}

export function createHotkeys(
  state: OverlayState,
  operations: OverlayOperations,
): HotkeyOperations {
  const { options } = state;
  const meterKey = createWidgetHotkey(() => options.toggleMeter?.());
  const meterResetKey = createWidgetHotkey(() => options.resetMeterTotal?.());
  const petHuntingKey = createWidgetHotkey(() => operations.toggleFarming('pets'));
  const farmingKey = createWidgetHotkey(() => operations.toggleFarming('session'));
  const appKey = createWidgetHotkey(() => options.toggleApp?.());

  let panelKey: string | null = null;
  let panelKeyAvailable = true;
  let gameKeysHeld = true;
  /** The page on which a new key is recorded, and how to let go of it. */
  let recorder: { page: WebContents; forget: () => void } | null = null;

  const isOff = () => state.settings.mode === 'off';
  const features = () => gameFeatures(state.game?.id ?? null);

  function meterHotkeyWanted() {
    return Boolean(options.toggleMeter) && (options.meterHotkeyAnywhere || features().damageMeter);
  }

  function meterResetHotkeyWanted() {
    const { meterResetHotkey } = state.settings;
    return Boolean(options.resetMeterTotal) && meterResetHotkey !== null && meterHotkeyWanted();
  }

  function petHuntingHotkeyWanted() {
    return operations.farmingWanted() && features().petHunting;
  }

  function farmingHotkeyWanted() {
    return state.settings.farmingHotkey !== null && operations.farmingWanted();
  }

  function holdPanelKey() {
    const { hotkey } = state.settings;
    if (panelKey === hotkey) return;
    unregisterHotkey();
    panelKeyAvailable = takeKey(hotkey, () => operations.togglePanel());
    if (panelKeyAvailable) panelKey = hotkey;
    else console.warn(`[overlay] hotkey ${hotkey} is taken by another app`);
  }

  function registerHotkey() {
    if (recorder) return;
    operations.readForeground();
    holdPanelKey();
    gameKeysHeld = operations.gameHasKeyboard();
    const meterKeysHeld = gameKeysHeld || options.meterHotkeyAnywhere;

    const { hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey } =
      state.settings;
    const assign = (
      key: WidgetHotkey,
      wanted: string | null | false,
      held: boolean,
      ...reserved: (string | null)[]
    ) => {
      if (wanted && !held) key.release(wanted, ...reserved);
      else key.set(wanted || null, ...reserved);
    };
    assign(meterKey, meterHotkeyWanted() && meterHotkey, meterKeysHeld, hotkey, petHuntingHotkey);
    assign(
      petHuntingKey,
      petHuntingHotkeyWanted() && petHuntingHotkey,
      gameKeysHeld,
      hotkey,
      meterHotkey,
    );
    assign(
      meterResetKey,
      meterResetHotkeyWanted() && meterResetHotkey,
      meterKeysHeld,
      hotkey,
      meterHotkey,
      petHuntingHotkey,
    );
    assign(
      farmingKey,
      farmingHotkeyWanted() && farmingHotkey,
      gameKeysHeld,
      hotkey,
      meterHotkey,
      petHuntingHotkey,
      meterResetHotkey,
    );
    operations.publishStatus();
  }

  function unregisterHotkey() {
    for (const key of [meterKey, meterResetKey, petHuntingKey, farmingKey]) key.dispose();
    if (panelKey) freeKey(panelKey);
    panelKey = null;
  }

  function registerAppHotkey() {
    const { appHotkey, hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey } =
      state.settings;
    const overlayKeys = [hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey];
    if (recorder || compositorPlacesWindows()) appKey.dispose();
    else appKey.set(appHotkey, ...(isOff() ? [] : overlayKeys));
    operations.publishStatus();
  }

  function endRecording() {
    recorder?.forget();
    recorder = null;
    // The page may have gone because the overlay ends, and the keys have to stay free then.
    if (!state.started) return;
    if (!isOff()) registerHotkey();
    registerAppHotkey();
  }

  function setHotkeyRecording(recording: boolean, page: WebContents) {
    // A page that gives up late must not end what another one has begun.
    if (recording === (recorder?.page === page)) return;
    if (!recording) {
      endRecording();
      return;
    }
    recorder?.forget();
    const ended = () => queueMicrotask(() => setHotkeyRecording(false, page));
    recorder = { page, forget: followPageEnd(page, ended) };
    unregisterHotkey();
    registerAppHotkey();
  }

  return {
    registerHotkey,
    unregisterHotkey,
    registerAppHotkey,
    disposeAppHotkey: appKey.dispose,
    setHotkeyRecording,

    workingAppHotkey() {
      return !compositorPlacesWindows() && appKey.available() ? state.settings.appHotkey : null;
    },

    followKeyboard() {
      if (operations.gameHasKeyboard() !== gameKeysHeld) registerHotkey();
    },

    hotkeyStatus() {
      const compositor = compositorPlacesWindows();
      const resetWanted = !isOff() && meterResetHotkeyWanted();
      return {
        farmingHotkeyAvailable: farmingHotkeyWanted() ? (farmingKey.available() ?? true) : null,
        petHuntingHotkeyAvailable: !petHuntingHotkeyWanted() || (petHuntingKey.available() ?? true),
        hotkeyAvailable: panelKeyAvailable,
        appHotkeyAvailable: compositor ? null : (appKey.available() ?? true),
        panelToggleCommand: compositor ? panelToggleCommand() : null,
        meterHotkeyAvailable: options.toggleMeter
          ? !meterHotkeyWanted() || (meterKey.available() ?? true)
          : null,
        meterResetHotkeyAvailable: resetWanted ? meterResetKey.available() : null,
      };
    },
  };
}
