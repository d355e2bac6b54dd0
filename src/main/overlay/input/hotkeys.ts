import {
  app,
  type Event,
  type WebContents,
  type WebContentsDidStartNavigationEventParams,
} from 'electron';
import { type FactStore, type Facts, farmingWanted } from '@/main/overlay/facts';
import { compositorPlacesWindows } from '@/main/overlay/windows/compositor';
import {
  type FarmingTab,
  gameFeatures,
  type OverlayStatus,
  TOGGLE_PANEL_SWITCH,
} from '@/shared/overlay/overlay';
import { gameHasKeyboard } from './overlay-topmost';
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

export type HotkeyStatus = Pick<
  OverlayStatus,
  | 'farmingHotkeyAvailable'
  | 'petHuntingHotkeyAvailable'
  | 'hotkeyAvailable'
  | 'appHotkeyAvailable'
  | 'panelToggleCommand'
  | 'meterHotkeyAvailable'
  | 'meterResetHotkeyAvailable'
>;

interface HotkeyOptions {
  togglePanel(): void;
  toggleFarming(tab: FarmingTab): void;
  toggleMeter?(): void;
  resetMeterTotal?(): void;
  toggleApp?(): void;
  /** The meter's keys work without a game as well. */
  meterHotkeyAnywhere: boolean;
}

const isOff = ({ settings }: Facts) => settings.mode === 'off';

/** The keys of the overlay; they are free for others while it is off. */
function overlayKeys(facts: Facts) {
  const { hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey } = facts.settings;
  if (isOff(facts)) return [];
  return [hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey];
}

/** Whatever decides about the keys. One that somebody else had is tried again when any of it changes. */
const reasons = (facts: Facts) => [
  ...overlayKeys(facts),
  facts.settings.appHotkey,
  facts.game,
  facts.user,
  gameHasKeyboard(facts.front.kind),
];

const same = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, index) => value === others[index]);

/** Holds the keys that work in every program, as long as there is a use for them. */
export function createHotkeys(facts: FactStore, options: HotkeyOptions) {
  const meterKey = createWidgetHotkey(() => options.toggleMeter?.());
  const meterResetKey = createWidgetHotkey(() => options.resetMeterTotal?.());
  const petHuntingKey = createWidgetHotkey(() => options.toggleFarming('pets'));
  const farmingKey = createWidgetHotkey(() => options.toggleFarming('session'));
  const appKey = createWidgetHotkey(() => options.toggleApp?.());

  let panelKey: string | null = null;
  let panelKeyAvailable = true;
  /** The page on which a new key is recorded, and how to let go of it. */
  let recorder: { page: WebContents; forget: () => void } | null = null;
  let stopFollowing: (() => void) | null = null;

  const features = () => gameFeatures(facts.now().game?.id ?? null);

  function meterKeyWanted() {
    return Boolean(options.toggleMeter) && (options.meterHotkeyAnywhere || features().damageMeter);
  }

  function meterResetKeyWanted() {
    const { meterResetHotkey } = facts.now().settings;
    return Boolean(options.resetMeterTotal) && meterResetHotkey !== null && meterKeyWanted();
  }

  const petHuntingKeyWanted = () => farmingWanted(facts.now()) && features().petHunting;

  function farmingKeyWanted() {
    return facts.now().settings.farmingHotkey !== null && farmingWanted(facts.now());
  }

  function holdPanelKey(hotkey: string) {
    if (panelKey === hotkey) return;
    panelKeyAvailable = takeKey(hotkey, options.togglePanel);
    if (panelKeyAvailable) panelKey = hotkey;
    else if (!compositorPlacesWindows())
      console.warn(`[overlay] hotkey ${hotkey} is taken by another app`);
  }

  function holdOverlayKeys() {
    const { settings, front } = facts.now();
    const { hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey, farmingHotkey } = settings;
    holdPanelKey(hotkey);
    const gameKeysHeld = gameHasKeyboard(front.kind);
    const meterKeysHeld = gameKeysHeld || options.meterHotkeyAnywhere;
    const assign = (
      key: WidgetHotkey,
      wanted: string | null | false,
      held: boolean,
      ...reserved: (string | null)[]
    ) => {
      if (wanted && !held) key.release(wanted, ...reserved);
      else key.set(wanted || null, ...reserved);
    };
    assign(meterKey, meterKeyWanted() && meterHotkey, meterKeysHeld, hotkey, petHuntingHotkey);
    assign(
      petHuntingKey,
      petHuntingKeyWanted() && petHuntingHotkey,
      gameKeysHeld,
      hotkey,
      meterHotkey,
    );
    assign(
      meterResetKey,
      meterResetKeyWanted() && meterResetHotkey,
      meterKeysHeld,
      hotkey,
      meterHotkey,
      petHuntingHotkey,
    );
    assign(
      farmingKey,
      farmingKeyWanted() && farmingHotkey,
      gameKeysHeld,
      hotkey,
      meterHotkey,
      petHuntingHotkey,
      meterResetHotkey,
    );
  }

  function freeKeys() {
    for (const key of [meterKey, meterResetKey, petHuntingKey, farmingKey, appKey]) key.dispose();
    if (panelKey) freeKey(panelKey);
    panelKey = null;
  }

  function holdKeys() {
    const now = facts.now();
    if (!isOff(now)) holdOverlayKeys();
    appKey.set(now.settings.appHotkey, ...overlayKeys(now));
  }

  function follow(now: Facts, before: Facts) {
    if (recorder || same(reasons(now), reasons(before))) return;
    // A key may have gone from one use to another.
    if (!same(overlayKeys(now), overlayKeys(before))) freeKeys();
    holdKeys();
  }

  function setRecording(recording: boolean, page: WebContents) {
    // A page that gives up late must not end what another one has begun.
    if (recording === (recorder?.page === page)) return;
    recorder?.forget();
    const ended = () => queueMicrotask(() => setRecording(false, page));
    recorder = recording ? { page, forget: followPageEnd(page, ended) } : null;
    if (recording) freeKeys();
    // The page may have gone because the overlay ends, and the keys have to stay free then.
    else if (stopFollowing) holdKeys();
    facts.change();
  }

  return {
    start(): () => void {
      holdKeys();
      stopFollowing = facts.follow(follow);
      return () => {
        stopFollowing?.();
        stopFollowing = null;
        freeKeys();
      };
    },

    /** While the player records a new key on this page, every key is free to be pressed. */
    setRecording,

    /** The key that brings the main window back, if it works. */
    workingAppKey(): string | null {
      return appKey.available() ? facts.now().settings.appHotkey : null;
    },

    status(): HotkeyStatus {
      const compositor = compositorPlacesWindows();
      const resetWanted = !isOff(facts.now()) && meterResetKeyWanted();
      return {
        farmingHotkeyAvailable: farmingKeyWanted() ? (farmingKey.available() ?? true) : null,
        petHuntingHotkeyAvailable: !petHuntingKeyWanted() || (petHuntingKey.available() ?? true),
        hotkeyAvailable: panelKeyAvailable,
        appHotkeyAvailable: compositor ? null : (appKey.available() ?? true),
        panelToggleCommand: compositor ? panelToggleCommand() : null,
        meterHotkeyAvailable: options.toggleMeter
          ? !meterKeyWanted() || (meterKey.available() ?? true)
          : null,
        meterResetHotkeyAvailable: resetWanted ? meterResetKey.available() : null,
      };
    },
  };
}
