import { expect, test } from 'vitest';
import type { RunningGame } from '@/main/games/running-games';
import { DEFAULT_OVERLAY_SETTINGS } from '@/shared/overlay/overlay';
import { createFacts, type Facts, type Noticed } from './facts';
import { type Plan, screenPlan } from './screen-plan';

const game = (id: RunningGame['id'], label: string): RunningGame => ({
  id,
  label,
  pids: [1],
  source: 'known',
});
const settings = { ...DEFAULT_OVERLAY_SETTINGS };
const front = (kind: Facts['front']['kind']) => ({ front: { kind, window: null } });

/** Mira plays Aion 2, and her fights are on screen. */
const PLAYING: Partial<Noticed> = {
  settings,
  user: 'mira',
  presentGame: game('aion2', 'Aion 2'),
  meterEnabled: true,
  drawn: ['toolbar', 'meter', 'farming', 'fights', 'tools', 'hps', 'buffs'],
  stageContent: true,
};

const HUD: Plan['shown'] = ['stage', 'toolbar', 'meter'];
const map = { toolPath: '/tools/aion-2/map', toolOpen: true };
const inGame = { toolbarInGame: true, inGamePanel: { focused: true } as Facts['inGamePanel'] };

test.each<[string, Partial<Noticed>, Plan['shown'], Plan['keyboard']?]>([
  ['a game is played', {}, HUD],
  ['its pages draw nothing', { drawn: [], stageContent: false }, []],
  ['another program is in front', front('other'), []],
  [
    'and the overlay may stay',
    { ...front('other'), settings: { ...settings, onlyAboveGame: false } },
    HUD,
  ],
  ['the game starts', { startingUp: true }, []],
  ['nobody is signed in', { user: null, meterEnabled: false }, []],
  ['the overlay is off', { settings: { ...settings, mode: 'off' }, dialogOpen: true }, []],
  ['no game runs', { presentGame: null }, []],
  [
    'and the overlay always shows',
    { ...front('other'), presentGame: null, settings: { ...settings, mode: 'always' } },
    ['stage', 'toolbar'],
  ],
  [
    'a game without figures',
    { presentGame: game('tl', 'Throne and Liberty'), farmingOpen: true },
    ['stage', 'toolbar'],
  ],
  ['the toolbar holds the meter', { meterDocked: true }, ['stage', 'toolbar']],
  [
    'the pages ask for more windows',
    { healingWindow: true, timerWindows: ['buffs', 'cooldowns'] },
    [...HUD, 'hps', 'buffs'],
  ],

  [
    'the dialog opens over the desktop',
    { presentGame: null, dialogOpen: true, asked: 'fights' },
    ['fights'],
    'fights',
  ],
  ['the dialog opens by itself', { dialogOpen: true }, [...HUD, 'fights']],
  ['farming is opened', { farmingOpen: true, asked: 'farming' }, [...HUD, 'farming'], 'farming'],
  ['farming comes back with the next loot', { farmingOpen: true }, [...HUD, 'farming']],
  [
    'the panel opens before its window shows',
    { panelOpen: true, asked: 'toolbar', drawn: ['meter'] },
    ['stage', 'meter'],
  ],
  ['and after', { panelOpen: true, asked: 'toolbar' }, HUD, 'toolbar'],
  [
    'the panel is wanted without a game',
    { presentGame: null, panelAsked: true },
    ['stage', 'toolbar'],
  ],

  ['a tool of this game', { ...map, asked: 'tools' }, [...HUD, 'tools'], 'tools'],
  ['a tool of another game', { ...map, toolPath: '/tools/wow-forever/talents' }, HUD],
  ['a tool of the chosen game', { ...map, presentGame: null, toolsGame: 'aion-2' }, ['tools']],

  ['the toolbar lives in the game', inGame, ['stage', 'meter']],
  ['with the meter in it', { ...inGame, meterDocked: true }, ['stage', 'meter']],
  ['and its panel open', { ...inGame, meterDocked: true, panelOpen: true }, ['stage', 'toolbar']],
])('%s', (_name, change, shown, keyboard = null) => {
  const facts = createFacts(settings);
  facts.change({ ...PLAYING, ...change });
  const plan = screenPlan(facts.now());
  expect([...plan.shown].sort()).toEqual([...shown].sort());
  expect(plan.keyboard).toBe(keyboard);
});

test('what is open ends with what it needs', () => {
  const facts = createFacts(settings);
  const open = {
    farmingOpen: true,
    dialogOpen: true,
    timersArranging: true,
    alertsArranging: true,
  };
  const left = (change: Partial<Noticed>) => {
    facts.change({ ...PLAYING, ...open });
    facts.change(change);
    const now = facts.now();
    return (Object.keys(open) as (keyof typeof open)[]).filter((name) => now[name]);
  };
  expect(left({})).toEqual(Object.keys(open));
  expect(left({ presentGame: null })).toEqual(['dialogOpen', 'alertsArranging']);
  expect(left({ user: null })).toEqual(['dialogOpen', 'timersArranging']);
  expect(left({ settings: { ...settings, mode: 'off' } })).toEqual([]);
});
