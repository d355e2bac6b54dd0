import { beforeEach, expect, test, vi } from 'vitest';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { DaevanionBoards } from '@/shared/readings/aion2-daevanion';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import { createOwnReadings } from './own-readings';

const MIRAVEL: OwnIdentity = { name: 'Miravel', serverId: 2101, classId: 'gladiator' };
const ODUYA: OwnIdentity = { name: 'Oduya', serverId: 2101, classId: 'cleric' };
const RESOURCES = { odyle: { base: 430, charged: 120 }, shugoKeys: null, readAt: 1 };
const PLACE = {
  mapId: 20,
  mapReadAt: 5,
  artifacts: [],
  occupations: [],
  artifactsReadAt: null,
  readAt: 5,
};
const TIMERS = { classId: 'gladiator', effects: [], cooldowns: [], updatedAt: 5 };

const pets = (serverId: number, changes: Partial<PetCollection> = {}): PetCollection => ({
  serverId,
  pets: [{ petId: 7, level: 1, points: 3, exact: true }],
  complete: true,
  source: 'saved',
  readAt: 1,
  lastSoul: null,
  ...changes,
});

function open() {
  const saved = new Map([2101, 2102].map((server) => [server, pets(server)]));
  const loadedBoards: string[] = [];
  const resourcesTold = vi.fn();
  const readings = createOwnReadings({ onIdentity: () => {}, onResources: resourcesTold });
  const { operations } = readings;
  operations.keepPets({
    load: (server) => saved.get(server) ?? null,
    save: (collection) => void saved.set(collection.serverId, collection),
  });
  operations.keepDaevanion({
    load({ name, serverId }) {
      loadedBoards.push(String(name));
      return { name, serverId, boards: [] } as unknown as DaevanionBoards;
    },
    save: () => {},
  });
  const take = (kind: string, fields: object) => readings.take({ protocol: 1, kind, ...fields });
  const enter = (identity: OwnIdentity) => take('own-identity', { identity, source: 'entry' });
  return { ...readings, ...operations, take, enter, saved, loadedBoards, resourcesTold };
}

let own: ReturnType<typeof open>;
beforeEach(() => {
  own = open();
});

test('knows the boards of the last character before the game shows one', () => {
  const { remember, operations } = createOwnReadings({
    onIdentity: () => {},
    onResources: () => {},
  });
  remember(MIRAVEL);
  const held = { name: 'Miravel', boards: [] } as unknown as DaevanionBoards;
  operations.keepDaevanion({ load: () => held, save: () => {} });
  expect(operations.ownDaevanion()).toBe(held);
});

test('a node taken after a sign-in is added to the boards of before', () => {
  const { take, forgetBoards, remember, operations } = createOwnReadings({
    onIdentity: () => {},
    onResources: () => {},
  });
  const board = (boardId: number, ...cells: number[]) => ({ boardId, cells, exact: true });
  let kept = { boards: [board(11, 113), board(12, 114)] } as DaevanionBoards;
  remember(MIRAVEL);
  operations.keepDaevanion({
    load: () => kept,
    save(next) {
      kept = next;
    },
  });
  forgetBoards();
  expect(operations.ownDaevanion()).toBe(kept);
  forgetBoards();
  const event = { kind: 'taken', boardId: 11, cells: [116] };
  take({ protocol: 1, kind: 'own-daevanion', event });
  expect(kept.boards).toEqual([board(11, 113, 116), board(12, 114)]);
});

test('forgets what belonged to another character', () => {
  const places = vi.fn();
  own.followPvp(places);
  own.enter(MIRAVEL);
  own.take('own-resources', { resources: RESOURCES });
  own.take('pvp-context', { context: PLACE });
  own.enter({ ...MIRAVEL, serverId: null });
  expect(own.loadedBoards).toEqual(['Miravel']);
  own.take('own-resources', { resources: RESOURCES });
  own.enter(ODUYA);
  expect([own.ownResources(), own.pvpContext()]).toEqual([null, null]);
  expect(places).toHaveBeenLastCalledWith(null);
  expect(own.loadedBoards).toEqual(['Miravel', 'Oduya']);
});

test('counts souls for the server that the character is on', () => {
  own.enter(MIRAVEL);
  const soul = { kind: 'soul', petId: 7, amount: 2 };
  own.take('own-pets', { reading: { serverId: null, event: soul } });
  expect(own.saved.get(2101)?.pets[0]?.points).toBe(5);
  expect(own.saved.get(2102)?.pets[0]?.points).toBe(3);

  own.take('own-pets', { reading: { serverId: 2102, event: null } });
  expect(own.ownPets()?.serverId).toBe(2102);
  own.take('own-pets', { reading: { serverId: null, event: soul } });
  expect(own.saved.get(2102)?.pets[0]?.points).toBe(5);
  own.take('own-pets', { reading: null });
  expect(own.ownPets()?.serverId).toBe(2101);
});

test.each([
  ['own-resources', 'resources', RESOURCES, 'ownResources'],
  ['ping', 'ping', { pingMs: 34, measuredAt: 5, source: 'game' }, 'ping'],
] as const)(
  'an unusable %s record clears the value, and says so once',
  (kind, field, value, read) => {
    own.take(kind, { [field]: { nonsense: true } });
    expect(own.resourcesTold).not.toHaveBeenCalled();
    own.take(kind, { [field]: value });
    expect(own[read]()).toMatchObject(value);
    own.take(kind, { [field]: { nonsense: true } });
    expect(own[read]()).toBeNull();
    expect(own.resourcesTold).toHaveBeenCalledTimes(2);
  },
);

test('keeps a place and timers until the capture ends, whatever nonsense comes', () => {
  const timers = vi.fn();
  own.followTimers(timers);
  own.take('own-timers', { timers: TIMERS });
  own.take('pvp-context', { context: PLACE });
  own.take('nearby-monsters', { templateCodes: [2000901] });
  for (const [kind, field] of [
    ['own-timers', 'timers'],
    ['pvp-context', 'context'],
    ['nearby-monsters', 'templateCodes'],
    ['own-daevanion', 'event'],
    ['own-loot', 'gains'],
    ['toString', 'valueOf'],
  ] as const) {
    own.take(kind, { [field]: [{ nonsense: true }] });
  }
  expect(own.ownTimers()).toEqual(TIMERS);
  expect(own.pvpContext()).toEqual(PLACE);
  expect(own.nearbyMonsters()).toEqual([2000901]);
  own.captureEnded();
  own.captureEnded();
  expect([own.ownTimers(), own.pvpContext(), own.nearbyMonsters()]).toEqual([null, null, []]);
  expect(timers.mock.calls).toEqual([[TIMERS], [null]]);
});
