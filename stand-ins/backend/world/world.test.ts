import { expect, test } from 'vitest';
import { encounterSnapshot } from '@/shared/fights/aion2-encounter';
import { capturePartyEncounter } from '@/shared/fights/aion2-party-meter';
import { startWorld } from '../start-world';
import { activities, signUps } from './activities';
import { fightBackups } from './fights';
import { memberships } from './guilds';
import { notifications } from './notifications';
import { createStore, defineTable } from './store';
import { DAY, onDay } from './time';

const TABLES = [
  'characters',
  'memberships',
  'activities',
  'signUps',
  'lootSessions',
  'fightBackups',
];

async function world(now: number) {
  const { world, stop } = await startWorld({ clock: () => now });
  await stop();
  return world;
}

test('the world begins the same every time, only placed at another moment', async () => {
  const now = onDay(Date.now(), 0, 12, 10);
  const [one, same, later] = [await world(now), await world(now), await world(now + 14 * DAY)];
  for (const name of TABLES) expect(one.named(name)?.all()).toEqual(same.named(name)?.all());
  const names = (from: typeof one) =>
    from
      .table(activities)
      .all()
      .map(({ name }) => name);
  expect(names(later)).toEqual(names(one));
});

test.each([0, 5, 13, 23])(
  'at %i o’clock each guild has a past, a today and a future',
  async (hour) => {
    const now = onDay(Date.now(), 0, hour, 59);
    const begun = await world(now);
    for (const guildId of ['lanterns', 'longway']) {
      const times = begun
        .table(activities)
        .where({ guildId })
        .map(({ scheduledAt }) => scheduledAt);
      expect(times.filter((at) => at < now - DAY).length).toBeGreaterThan(20);
      expect(times.filter((at) => at > now && at < now + DAY / 2).length).toBeGreaterThan(0);
      expect(times.filter((at) => at > now + 7 * DAY).length).toBeGreaterThan(2);
      expect(begun.table(memberships).where({ guildId }).length).toBeGreaterThanOrEqual(40);
    }
    expect(
      begun
        .table(signUps)
        .all()
        .some(({ status }) => status === 'no_show'),
    ).toBe(true);
    expect(begun.table(notifications).where({ readAt: null }).length).toBeGreaterThan(0);
  },
);

test('the sample fights pass the checks of the app', async () => {
  const begun = await world(Date.now());
  for (const { fight } of begun.table(fightBackups).all()) {
    const { scope, snapshot } = fight;
    const rebuilt = (scope === 'own' ? encounterSnapshot : capturePartyEncounter)(snapshot);
    expect(rebuilt).toEqual(snapshot);
    expect(rebuilt?.detail?.targets[0]?.hpLast).toBe(0);
  }
});

test('a transaction is all or nothing, and rows are changed through their table only', () => {
  const notes = defineTable<{ id: string; text: string; marks: string[] }>('notes', () => [
    { id: 'one', text: 'first', marks: [] },
  ]);
  const store = createStore(0);
  const table = store.table(notes);
  let changes = 0;
  store.onChange(() => {
    changes += 1;
  });
  const since = store.version();

  expect(() =>
    store.transact(() => {
      table.insert({ text: 'second', marks: [] });
      table.update('one', { text: 'changed' });
      table.update('missing', { text: 'x' });
    }),
  ).toThrow('has no row "missing"');
  expect(table.all()).toEqual([{ id: 'one', text: 'first', marks: [] }]);
  expect(() => store.transact(async () => table.remove('one'))).toThrow('has to end at once');
  expect(table.get('one')).toBeDefined();
  expect(changes).toBe(0);

  expect(() => table.get('one')?.marks.push('x')).toThrow(TypeError);
  const { reads } = store.observe(() => table.all());
  expect(store.changedSince(reads, since)).toBe(false);
  table.insert({ text: 'second', marks: [] });
  expect([changes, store.changedSince(reads, since)]).toEqual([1, true]);
});
