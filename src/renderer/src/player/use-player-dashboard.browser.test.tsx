import { accounts } from 'stand-ins/backend/world/accounts';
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

test('a character without a guild has a dashboard', async () => {
  const backend = openPageBackend();
  backend.table(accounts).update('mira', { followedCharacterId: 'aionalt' });
  const { result } = await follow(backend);
  await vi.waitFor(() => expect(result.current).toMatchObject(ready));
  expect(result.current.dashboard).toMatchObject({
    character: { guildId: null, guildName: '' },
    activities: [],
    pendingRolls: [],
  });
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
});
