import { EventEmitter } from 'node:events';
import { beforeEach, expect, test, vi } from 'vitest';
import type { WowForeverSession } from '@/shared/addon/wow-forever-session';
import { followWowForeverSession, wowForeverSession } from './wow-forever-session';

vi.mock('electron', () => ({ app: {} }));

const GAME = 28_268;
const NOBODY = { characterName: null, level: null };

class Provider extends EventEmitter {
  setRequiredFeatures = vi.fn(async () => {});
  getInfo = vi.fn(async (): Promise<unknown> => ({}));
}

class Packages extends EventEmitter {
  gep?: Provider;
}

let packages: Packages;
let provider: Provider;
let told: (WowForeverSession | null)[];
const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
vi.spyOn(console, 'info').mockImplementation(() => {});

beforeEach(() => {
  vi.useFakeTimers();
  warn.mockClear();
  packages = new Packages();
  provider = new Provider();
  told = [];
  followWowForeverSession((session) => told.push(session), packages);
  packages.gep = provider;
  packages.emit('ready', {}, 'gep');
  packages.emit('ready', {}, 'gep');
});

const detect = (enable = () => {}) => provider.emit('game-detected', { enable }, GAME);
const update = (key: string, value: unknown, category = 'player_info') =>
  provider.emit('new-info-update', {}, GAME, { category, key, value });

test('follows who plays from the start of the game to its end', async () => {
  const enable = vi.fn();
  update('character_name', 'Early');
  provider.emit('game-detected', { enable: vi.fn() }, 1);
  provider.getInfo.mockResolvedValue({ res: { player_info: { character_name: ' Mira ' } } });
  detect(enable);
  await vi.advanceTimersByTimeAsync(0);
  for (const level of [0, -1, 1.5, 'x', true, '60', 60]) update('player_level', level);
  update('character_name', ' ');
  update('character_name', 'Else', 'match_info');
  expect(enable).toHaveBeenCalledOnce();
  expect(wowForeverSession()).toEqual({ characterName: 'Mira', level: 60 });
  provider.emit('game-exit', {}, GAME);
  expect(told).toEqual([
    NOBODY,
    { characterName: 'Mira', level: null },
    { characterName: 'Mira', level: 60 },
    null,
  ]);
});

test('asks again for a while, but never for a game that has ended', async () => {
  provider.setRequiredFeatures.mockRejectedValue(new Error('not yet'));
  detect();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(provider.setRequiredFeatures).toHaveBeenCalledTimes(10);
  expect(warn).toHaveBeenCalledOnce();

  detect();
  await vi.advanceTimersByTimeAsync(3000);
  provider.emit('game-exit', {}, GAME);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(provider.setRequiredFeatures).toHaveBeenCalledTimes(12);
  expect(wowForeverSession()).toBeNull();
});

test('without a host nobody is followed', () => {
  followWowForeverSession(() => told.push(NOBODY), undefined);
  expect(told).toEqual([]);
});
