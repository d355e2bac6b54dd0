import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFacts } from '@/main/overlay/facts';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import type { InGamePanel, PanelFollower } from './overwolf-panel';
import { createPanel, showsWarcraft } from './panel';

const { follower } = vi.hoisted(() => ({ follower: {} as { current: PanelFollower } }));
vi.mock('./overwolf-panel', () => ({
  followOverwolfPanel(current: PanelFollower) {
    follower.current = current;
    return () => {};
  },
}));

const warcraft = { id: 'wow', label: 'World of Warcraft', source: 'known' } as const;

/** A toolbar whose page hears what it is asked for. */
function open() {
  const facts = createFacts(DEFAULT_OVERLAY_SETTINGS);
  facts.change({ user: 'u1', panelReady: true });
  const toolbar = {
    drawn: vi.fn(() => true),
    restartPage: vi.fn(),
    sent: [] as string[],
    send: (channel: string, value?: string) => toolbar.sent.push(value ?? channel),
    presentInGame: vi.fn(async (panel: object | null) =>
      facts.change({ toolbarInGame: panel !== null }),
    ),
  };
  const recordFeatureUse = vi.fn();
  const windows = { widget: () => toolbar as unknown as WidgetWindow };
  const panel = createPanel(facts, windows, recordFeatureUse);
  const stops = [facts.follow(panel.follow), panel.start()];
  return { facts, toolbar, panel, recordFeatureUse, stops };
}

let overlay: ReturnType<typeof open>;

beforeEach(() => {
  vi.useFakeTimers();
  overlay = open();
});

afterEach(() => {
  for (const stop of overlay.stops) stop();
  vi.useRealTimers();
});

test('the panel may show from the request until its page has closed it', () => {
  const { facts, panel, toolbar, recordFeatureUse } = overlay;
  panel.toggle();
  expect(facts.now().panelAsked).toBe(true);
  expect(toolbar.sent).toEqual(['overlay:toggle-panel']);
  panel.setOpen(true);
  expect(facts.now()).toMatchObject({ panelAsked: true, panelOpen: true, asked: 'toolbar' });
  facts.change({ asked: null });
  panel.setOpen(true);
  expect(facts.now().asked).toBeNull();
  expect(recordFeatureUse).toHaveBeenCalledExactlyOnceWith({
    feature: 'overlay_panel',
    action: 'opened',
  });
  panel.setOpen(false);
  expect(facts.now()).toMatchObject({ panelAsked: false, panelOpen: false });
});

test('a page that is still loading is asked later, and a player who has left is not waited for', () => {
  const { facts, panel, toolbar } = overlay;
  facts.change({ panelReady: false });
  panel.toggle();
  panel.setOpen(false);
  expect(facts.now().panelAsked).toBe(true);
  expect(toolbar.sent).toEqual([]);
  facts.change({ panelReady: true });
  expect(toolbar.sent).toEqual(['overlay:toggle-panel']);

  facts.change({ panelReady: false });
  panel.toggle();
  facts.change({ user: null });
  facts.change({ user: 'u2', panelReady: true });
  expect(toolbar.sent).toEqual(['overlay:toggle-panel']);
});

test('a page that never answers keeps nothing on screen', () => {
  const { facts, panel, toolbar } = overlay;
  panel.toggle();
  panel.setOpen(true);
  vi.runAllTimers();
  expect(facts.now()).toMatchObject({ panelAsked: true, panelOpen: true });

  // It hangs with its panel open.
  panel.toggle();
  vi.runAllTimers();
  expect(toolbar.restartPage).toHaveBeenCalledOnce();
  expect(facts.now()).toMatchObject({ panelAsked: false, panelOpen: false });

  // It has no panel: nobody is signed in there.
  toolbar.drawn.mockReturnValue(false);
  facts.change({ presentGame: { ...warcraft, pids: [1] } });
  panel.openTradeBoard('BVM1:1');
  vi.runAllTimers();
  expect(toolbar.restartPage).toHaveBeenCalledOnce();
  expect(facts.now().panelAsked).toBe(false);
});

test('a trade code opens the trade board over a Warcraft game only', () => {
  const { facts, panel, toolbar } = overlay;
  panel.openTradeBoard('BVM1:1');
  expect(toolbar.sent).toEqual([]);
  facts.change({ presentGame: { ...warcraft, pids: [1] } });
  panel.openTradeBoard('BVM1:1');
  expect(toolbar.sent).toEqual(['BVM1:1']);
  expect(facts.now().panelAsked).toBe(true);
  const off: OverlaySettings = { ...DEFAULT_OVERLAY_SETTINGS, mode: 'off' };
  facts.change({ settings: off });
  expect(showsWarcraft(facts.now())).toBe(false);
});

test('inside a game the panel closes with the focus and stays closed', async () => {
  const { facts, panel, toolbar } = overlay;
  const inGame = { key: '1:7', focused: true } as InGamePanel;
  follower.current.changed(inGame);
  expect(facts.now().toolbarInGame).toBe(true);
  panel.toggle();
  panel.setOpen(true);

  toolbar.sent.length = 0;
  follower.current.changed({ ...inGame, focused: false });
  expect(toolbar.sent).toEqual(['overlay:close-panel']);
  expect(facts.now().panelOpen).toBe(false);
  panel.toggle();
  expect(facts.now().panelAsked).toBe(false);
  follower.current.changed(inGame);
  expect(facts.now().panelOpen).toBe(false);
  expect(toolbar.presentInGame).toHaveBeenCalledOnce();
});
