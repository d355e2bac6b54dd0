import { vi } from 'vitest';
import type { OverlayBridge } from '@/bridge/api';
import { DEFAULT_OVERLAY_SETTINGS, type OverlayStatus } from '@/shared/overlay/overlay';
import { NO_DIALOG_REQUEST } from '@/shared/overlay/overlay-dialog';
import { HOTKEYS, hotkeysAvailable } from '@/shared/overlay/overlay-hotkey';
import { SIGNED_OUT } from '@/shared/sign-in';

type PushName = Extract<keyof OverlayBridge, `on${string}`>;
type Pushed<Name extends PushName> = OverlayBridge[Name] extends (
  listener: (...payload: infer Payload) => void,
) => unknown
  ? Payload
  : unknown[];

/** The overlay over a running Aion 2, with nothing open. */
export const SHOWN_STATUS: OverlayStatus = {
  visible: true,
  settings: DEFAULT_OVERLAY_SETTINGS,
  runningGame: 'Aion 2',
  runningGameId: 'aion2',
  gamePresence: { available: true, runningGameId: 'aion2', warcraftForever: 'closed' },
  dialogRequest: NO_DIALOG_REQUEST,
  fightsOpen: false,
  farmingOpen: false,
  farmingTab: 'session',
  alertsArranging: false,
  timersArranging: false,
  meterDetachedFromPanel: false,
  ...hotkeysAvailable((name) => (HOTKEYS[name].byDefault === null ? null : true)),
  panelToggleCommand: null,
};

/**
 * Stands in for the main process of an overlay's page. What a test doesn't answer itself can be
 * asked all the same, and answers nothing.
 */
export function openOverlayBridge(answers: Partial<OverlayBridge> = {}) {
  const listeners = new Map<string, Set<(...payload: unknown[]) => void>>();
  const members: Record<string, unknown> = {
    platform: 'win32',
    compositorPlacement: null,
    getStatus: vi.fn(async () => SHOWN_STATUS),
    getViewport: vi.fn(async () => ({ x: 0, y: 0, width: 1920, height: 1080 })),
    getKnownSession: vi.fn(async () => SIGNED_OUT),
    // Asked again and again while the pointer is over something.
    pointerInside: vi.fn(async () => true),
    ...answers,
  };

  function member(name: string) {
    // As to the main process: whatever can't be copied is refused.
    if (!name.startsWith('on')) return vi.fn(async (...given) => structuredClone(given) && null);
    const followers = new Set<(...payload: unknown[]) => void>();
    listeners.set(name, followers);
    return (listener: (...payload: unknown[]) => void) => {
      followers.add(listener);
      return () => void followers.delete(listener);
    };
  }

  const bridge = new Proxy(members, {
    get(known, name: string) {
      if (!(name in known)) known[name] = member(name);
      return known[name];
    },
  }) as unknown as OverlayBridge;
  window.bvOverlay = bridge;

  return {
    bridge,
    push<Name extends PushName>(name: Name, ...payload: Pushed<Name>) {
      for (const follower of listeners.get(name) ?? []) follower(...payload);
    },
  };
}
