import { beforeEach, expect, test, vi } from 'vitest';
import {
  type InGamePanel,
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
} from '@/main/overlay/overlay-state';
import { readOverlaySettings } from '@/main/overlay/settings';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import type { PanelFollower } from './overwolf-panel';
import { createPanel } from './panel';

const { follower } = vi.hoisted(() => ({ follower: {} as { current: PanelFollower } }));
vi.mock('electron', () => ({ app: { getPath: () => '/nowhere' } }));
vi.mock('./overwolf-panel', () => ({
  followOverwolfPanel(current: PanelFollower) {
    follower.current = current;
    return () => {};
  },
}));

const warcraft = { id: 'wow', label: 'World of Warcraft', pids: [1], source: 'known' } as const;

function open() {
  const toolbar = {
    inGame: false,
    drawn: vi.fn(() => true),
    restartPage: vi.fn(),
    sent: [] as string[],
    send: (channel: string, value?: string) => toolbar.sent.push(value ?? channel),
    takeFocus: vi.fn(),
    releaseFocus: vi.fn(),
    holdKeyboard: vi.fn(),
    presentInGame: vi.fn(async (panel: object | null) => {
      toolbar.inGame = panel !== null;
    }),
  };
  const options = { recordFeatureUse: vi.fn() };
  const state = overlayState(options as unknown as OverlayOptions, readOverlaySettings());
  state.widgets.set('toolbar', toolbar as unknown as WidgetWindow);
  const operations = { apply: vi.fn(), fitDisplay: vi.fn(), forgetCountedTool: vi.fn() };
  const panel = createPanel(state, operations as unknown as OverlayOperations);
  panel.followInGamePanel();
  return { toolbar, state, operations, panel, recordFeatureUse: options.recordFeatureUse };
}

let overlay: ReturnType<typeof open>;

beforeEach(() => {
  overlay = open();
});

test('the panel may show from the request until its page has closed it', async () => {
  const { panel, state, toolbar, operations, recordFeatureUse } = overlay;
  panel.togglePanel();
  expect(state.panelHold).toBe(true);
  expect(toolbar.sent).toEqual(['overlay:toggle-panel']);
  panel.setPanelOpen(true);
  panel.setPanelOpen(true);
  expect(toolbar.takeFocus).toHaveBeenCalledOnce();
  expect(recordFeatureUse).toHaveBeenCalledExactlyOnceWith({
    feature: 'overlay_panel',
    action: 'opened',
  });
  operations.apply.mockClear();
  panel.setPanelOpen(false);
  expect(state).toMatchObject({ panelHold: false, panelOpen: false });
  expect(toolbar.releaseFocus).toHaveBeenCalledOnce();
  expect(operations.apply).not.toHaveBeenCalled();
  await Promise.resolve();
  expect(operations.apply).toHaveBeenCalledOnce();
});

test('a page that never answers keeps nothing on screen', () => {
  vi.useFakeTimers();
  const { panel, state, toolbar } = overlay;
  panel.togglePanel();
  panel.setPanelOpen(true);
  vi.runAllTimers();
  expect(state).toMatchObject({ panelHold: true, panelOpen: true });

  // It hangs with its panel open.
  panel.togglePanel();
  vi.runAllTimers();
  expect(toolbar.restartPage).toHaveBeenCalledOnce();
  expect(state).toMatchObject({ panelHold: false, panelOpen: false });

  // It has no panel: nobody is signed in there.
  toolbar.drawn.mockReturnValue(false);
  state.game = { ...warcraft, pids: [1] };
  panel.openTradeBoard('BVM1:1');
  vi.runAllTimers();
  expect(toolbar.restartPage).toHaveBeenCalledOnce();
  expect(state.panelHold).toBe(false);
  vi.useRealTimers();
});

test('a trade code opens the trade board over a Warcraft game only', () => {
  const { panel, state, toolbar } = overlay;
  panel.openTradeBoard('BVM1:1');
  expect(toolbar.sent).toEqual([]);
  state.game = { ...warcraft, pids: [1] };
  panel.openTradeBoard('BVM1:1');
  expect(toolbar.sent).toEqual(['BVM1:1']);
  expect(state.panelHold).toBe(true);
  state.settings = { ...state.settings, mode: 'off' };
  expect(panel.showsWarcraft()).toBe(false);
});

test('inside a game the panel closes with the focus and stays closed', async () => {
  const { panel, state, toolbar } = overlay;
  const inGame = { key: '1:7', focused: true } as InGamePanel;
  follower.current.changed(inGame);
  await vi.waitFor(() => expect(toolbar.inGame).toBe(true));
  panel.togglePanel();
  panel.setPanelOpen(true);
  expect(toolbar.holdKeyboard).toHaveBeenLastCalledWith(true);

  toolbar.sent.length = 0;
  follower.current.changed({ ...inGame, focused: false });
  expect(toolbar.sent).toEqual(['overlay:close-panel']);
  expect(toolbar.holdKeyboard).toHaveBeenLastCalledWith(false);
  panel.togglePanel();
  expect(state.panelHold).toBe(false);
  follower.current.changed(inGame);
  expect(state.panelOpen).toBe(false);
  expect(toolbar.presentInGame).toHaveBeenCalledOnce();
});
