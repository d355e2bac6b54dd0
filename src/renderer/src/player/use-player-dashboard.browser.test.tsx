import { accounts } from 'stand-ins/backend/world/accounts';
import { activities } from 'stand-ins/backend/world/activities';
import { lootSessions } from 'stand-ins/backend/world/loot';
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { usePlayerDashboard } from './use-player-dashboard';

afterEach(() => {
  vi.restoreAllMocks();
});

async function follow(backend = openPageBackend(), signedIn = true) {
  const { result, rerender } = await renderHook(() => usePlayerDashboard(signedIn), {
    wrapper: ({ children }) => backend.around(children),
  });
  return { backend, result, rerender };
}

const ready = { loading: false, noCharacter: false, error: null };

test('everything about the followed character comes together and stays live', async () => {
  const { backend, result } = await follow();
  expect(result.current).toMatchObject({ dashboard: null, loading: true });
  await vi.waitFor(() => expect(result.current).toMatchObject(ready));
  expect(result.current.dashboard).toMatchObject({
    character: {
      id: 'aion0',
      name: 'Miravel',
      guildId: 'lanterns',
      guildName: 'Ashen Lanterns',
      gameSlug: 'aion-2',
    },
    pendingRolls: [{ itemName: 'Ring of Borrowed Hours' }, {}],
    pendingWishlistApprovals: 1,
    leave: { pending: 1, active: 0 },
    attendance: { attendanceTargetPercentage: 75 },
    metricBalance: { displayName: 'DKP', decimalPlaces: 0 },
  });
  expect(result.current.dashboard?.activities).toHaveLength(5);

  for (const { id } of backend.table(lootSessions).all()) {
    backend.table(lootSessions).remove(id);
  }
  await vi.waitFor(() => expect(result.current.dashboard?.pendingRolls).toEqual([]));
});

test('an answer is the backend’s to show, and each one has its own request', async () => {
  const { backend, result } = await follow();
  await vi.waitFor(() => expect(result.current.dashboard).not.toBeNull());
  const open = result.current.dashboard!.activities.find(({ myStatus }) => myStatus === null)!;
  const shown = () => result.current.dashboard?.activities.find(({ id }) => id === open.id);

  await result.current.respondToActivity(open.id, 'tentative');
  await vi.waitFor(() => expect(shown()?.myStatus).toBe('tentative'));
  await result.current.respondToActivity(open.id, 'tentative');
  expect(backend.sent[0]?.args).toEqual({
    guildId: 'lanterns',
    activityId: open.id,
    targetCharacterId: 'aion0',
    input: '{"responseType":"tentative"}',
    requestId: expect.stringMatching(new RegExp(`^${open.id}-tentative-[0-9a-z]+$`)),
  });
  expect(backend.sent[1]?.args.requestId).not.toBe(backend.sent[0]?.args.requestId);

  backend.table(activities).update(open.id, { status: 'cancelled' });
  await expect(result.current.respondToActivity(open.id, 'declined')).rejects.toMatchObject({
    data: { message: 'This activity is closed.' },
  });
});

test('the dashboard waits for its first answers, and not for what failed beside it', async () => {
  const backend = openPageBackend();
  const release = backend.hold('playerDashboard:attendanceAt');
  backend.fail('lootRolls:getPendingRolls');
  const { result } = await follow(backend);
  await vi.waitFor(() =>
    expect(backend.cache.isFetching({ predicate: ({ state }) => !state.data })).toBe(1),
  );
  expect(result.current).toMatchObject({ dashboard: null, loading: true });
  release();
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ ...ready, dashboard: { pendingRolls: [] } }),
  );
});

test('a failure is told until the backend answers again', async () => {
  const backend = openPageBackend();
  const release = backend.hold('playerDashboard:dashboardShell');
  const recover = backend.fail('playerDashboard:guildActivitiesAt');
  const { result } = await follow(backend);
  const error = "Couldn't load your dashboard. Check your connection.";
  await vi.waitFor(() => expect(result.current).toMatchObject({ loading: false, error }));
  recover();
  release();
  await vi.waitFor(() => expect(result.current).toMatchObject(ready));
  expect(result.current.dashboard).not.toBeNull();
});

test.each([
  ['an account without a character', 'newcomer', { noCharacter: true, error: null }],
  ['a session that ended', 'nobody', { error: 'Session expired. Sign in again.' }],
])('%s has no dashboard', async (_, account, state) => {
  const { result } = await follow(openPageBackend(account));
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ dashboard: null, loading: false, ...state }),
  );
});

test('a character without a guild has a dashboard but can answer nothing', async () => {
  const backend = openPageBackend();
  backend.table(accounts).update('mira', { followedCharacterId: 'aionalt' });
  const { result } = await follow(backend);
  await vi.waitFor(() => expect(result.current).toMatchObject(ready));
  expect(result.current.dashboard).toMatchObject({
    character: { guildId: null, guildName: '' },
    activities: [],
    pendingRolls: [],
  });
  await expect(result.current.respondToActivity('any', 'declined')).rejects.toThrow(
    "Your character isn't ready yet. Try again.",
  );
  expect(backend.sent).toEqual([]);
});

test('after a whole hour the list stays until the new one is there', async () => {
  const { backend, result, rerender } = await follow();
  await vi.waitFor(() => expect(result.current.dashboard).not.toBeNull());
  backend.hold('playerDashboard:guildActivitiesAt');
  backend.hold('playerDashboard:attendanceAt');
  const later = Date.now() + 3_600_000;
  vi.spyOn(Date, 'now').mockReturnValue(later);
  await rerender();
  expect(result.current).toMatchObject(ready);
  expect(result.current.dashboard?.attendance).not.toBeNull();
  expect(result.current.dashboard?.activities.length).toBeGreaterThan(0);
});

test('nothing is asked for somebody who is not signed in', async () => {
  const { backend, result } = await follow(openPageBackend(), false);
  expect(result.current).toMatchObject({ dashboard: null, loading: true });
  expect(backend.cache.isFetching()).toBe(0);
  await expect(result.current.respondToActivity('any', 'declined')).rejects.toThrow();
});
