import {
  app,
  type Event,
  type WebContents,
  type WebContentsDidStartNavigationEventParams,
} from 'electron';
import type { FactStore, Facts } from '@/main/overlay/facts';
import { compositorPlacesWindows } from '@/main/overlay/windows/compositor';
import { type FarmingTab, gameFeatures, TOGGLE_PANEL_SWITCH } from '@/shared/overlay/overlay';
import {
  HOTKEY_NAMES,
  HOTKEYS,
  type Hotkey,
  type HotkeysAvailable,
  hotkeyIsOff,
  hotkeyRivals,
  hotkeysAvailable,
} from '@/shared/overlay/overlay-hotkey';
import { gameHasKeyboard } from './overlay-topmost';
import { createWidgetHotkey, type WidgetHotkey } from './widget-hotkey';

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

export interface HotkeyStatus extends HotkeysAvailable {
  panelToggleCommand: string | null;
}

interface HotkeyOptions {
  togglePanel(): void;
  toggleFarming(tab: FarmingTab): void;
  toggleMeter?(): void;
  resetMeterTotal?(): void;
  toggleApp?(): void;
  /** The meter's keys work without a game as well. */
  meterHotkeyAnywhere: boolean;
}

/** The keys as they are chosen; those of the overlay are free for others while it is off. */
const chosenKeys = ({ settings }: Facts) =>
  HOTKEY_NAMES.map((name) => (hotkeyIsOff(name, settings) ? null : settings[name]));

/** Whatever decides about the keys. One that somebody else had is tried again when any of it changes. */
const reasons = (facts: Facts) => [
  ...chosenKeys(facts),
  facts.game,
  facts.user,
  gameHasKeyboard(facts.front.kind),
];

const same = (some: readonly unknown[], others: readonly unknown[]) =>
  some.length === others.length && some.every((value, index) => value === others[index]);

/** Holds the keys that work in every program, as long as there is a use for them. */
export function createHotkeys(facts: FactStore, options: HotkeyOptions) {
  const actions: Record<Hotkey, (() => void) | undefined> = {
    appHotkey: options.toggleApp,
    hotkey: options.togglePanel,
    meterHotkey: options.toggleMeter,
    meterResetHotkey: options.resetMeterTotal,
    petHuntingHotkey: () => options.toggleFarming('pets'),
    farmingHotkey: () => options.toggleFarming('session'),
  };
  const keys = Object.fromEntries(
    HOTKEY_NAMES.map((name) => [name, createWidgetHotkey(() => actions[name]?.())]),
  ) as Record<Hotkey, WidgetHotkey>;

  let panelKeyAvailable = true;
  /** The page on which a new key is recorded, and how to let go of it. */
  let recorder: { page: WebContents; forget: () => void } | null = null;
  let stopFollowing: (() => void) | null = null;

  /** What a key is as long as there is a use for it. */
  function wantedKey(name: Hotkey) {
    const { settings, game, user } = facts.now();
    const there = { ...gameFeatures(game?.id ?? null), account: user !== null };
    there.damageMeter ||= options.meterHotkeyAnywhere;
    const isOfUse =
      !hotkeyIsOff(name, settings) && HOTKEYS[name].needs.every((need) => there[need]);
    return actions[name] && isOfUse ? settings[name] : null;
  }

  /** Other programs get the game's keys while one of them has the keyboard. */
  function isHeld(name: Hotkey) {
    const { needs } = HOTKEYS[name];
    const anywhere = options.meterHotkeyAnywhere && needs.some((need) => need === 'damageMeter');
    return needs.length === 0 || anywhere || gameHasKeyboard(facts.now().front.kind);
  }

  function holdKeys() {
    const { settings } = facts.now();
    for (const name of HOTKEY_NAMES) {
      const key = wantedKey(name);
      const reserved = hotkeyRivals(name, settings).map((rival) => settings[rival]);
      if (key && !isHeld(name)) keys[name].release(key, ...reserved);
      else keys[name].set(key, ...reserved);
    }
    const available = keys.hotkey.available();
    if (available === false && !compositorPlacesWindows())
      console.warn(`[overlay] hotkey ${settings.hotkey} is taken by another app`);
    panelKeyAvailable = available ?? panelKeyAvailable;
  }

  function freeKeys() {
    for (const name of HOTKEY_NAMES) keys[name].dispose();
  }

  function follow(now: Facts, before: Facts) {
    if (recorder || same(reasons(now), reasons(before))) return;
    // A key may have gone from one use to another.
    if (!same(chosenKeys(now), chosenKeys(before))) freeKeys();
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
      return keys.appHotkey.available() ? facts.now().settings.appHotkey : null;
    },

    status(): HotkeyStatus {
      const compositor = compositorPlacesWindows();
      return {
        ...hotkeysAvailable((name) => {
          // Where the desktop keeps every key, another one would not work either.
          if (!actions[name] || compositor) return null;
          if (wantedKey(name)) return keys[name].available() ?? true;
          return HOTKEYS[name].byDefault === null ? null : true;
        }),
        hotkeyAvailable: panelKeyAvailable,
        panelToggleCommand: compositor ? panelToggleCommand() : null,
      };
    },
  };
}
