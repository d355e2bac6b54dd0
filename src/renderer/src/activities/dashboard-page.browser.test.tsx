import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { dashboardActivity, EMPTY_DASHBOARD } from '../../../../tests/support/dashboard';
import { MIRAVEL } from '../../../../tests/support/guild-page';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { FollowedCharacterProvider } from '../player/followed-character';
import type { PlayerDashboard } from '../player/use-player-dashboard';
import '../ui/ui.css';
import type { DashboardActivity } from '../player/dashboard-utils';
import { DashboardPage } from './dashboard-page';

const MINUTE = 60_000;
const NOW = new Date(2027, 2, 1, 12).getTime();

const activity = (name: string, startsIn: number, fields: Partial<DashboardActivity> = {}) =>
  dashboardActivity(name, NOW + startsIn * MINUTE, { myStatus: 'signed_up', ...fields });

async function open(fields: Partial<PlayerDashboard>) {
  const onOpenActivity = vi.fn();
  const onShowAllActivities = vi.fn();
  const backend = openPageBackend();
  const at = (now: number) =>
    backend.around(
      <FollowedCharacterProvider value={MIRAVEL}>
        <DashboardPage
          dashboard={{ ...EMPTY_DASHBOARD, ...fields }}
          now={now}
          onOpenActivity={onOpenActivity}
          onShowAllActivities={onShowAllActivities}
        />
      </FollowedCharacterProvider>,
    );
  const { rerender } = await render(at(NOW));
  return {
    backend,
    onOpenActivity,
    onShowAllActivities,
    moveTo: (now: number) => rerender(at(now)),
  };
}

const section = (name: string) => page.getByRole('region', { name });

function titles(name: string) {
  const rows = section(name).getByRole('button', { name: /going/ }).elements();
  return rows.map((row) => row.querySelector('.font-semibold.text-sm')?.textContent);
}

test('what needs the player comes first, each activity once', async () => {
  const { onShowAllActivities, onOpenActivity } = await open({
    activities: [
      activity('Runs', -10),
      activity('Soon', 20, { myStatus: null }),
      activity('Owed', 300, { myStatus: null }),
      activity('Later', 400),
      activity('Last', 500),
      activity('Too many', 600),
    ],
    pendingRolls: [{ id: 'ring', itemName: 'Ring', closesAt: NOW + 60 * MINUTE }],
    pendingWishlistApprovals: 1,
    leave: { pending: 1, active: 0 },
  });
  expect(titles('Needs attention')).toEqual(['Soon', 'Owed']);
  expect(titles('Coming up')).toEqual(['Runs', 'Later', 'Last']);
  await expect
    .element(section('Needs attention'))
    .toHaveTextContent(/Closes Today · 1:00 PM.*Ring.*1 request waiting.*Leave request/);
  await page.getByRole('button', { name: 'See all' }).click();
  expect(onShowAllActivities).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: /Later/ }).click();
  expect(onOpenActivity).toHaveBeenCalledWith('Later');
});

test('an activity that needs no answer is still shown as long as it runs', async () => {
  const cancelled = activity('Off', -5, { status: 'cancelled', partyNames: ['Party 1'] });
  await open({ activities: [activity('Runs', -10), activity('Later', 400), cancelled] });
  expect(titles('Needs attention')).toEqual(['Runs']);
  expect(titles('Coming up')).toEqual(['Later', 'Off']);
  await expect.element(section('Coming up')).toHaveTextContent(/Cancelled\s*Off/);
  await expect.element(page.getByText('Your party')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'See all' })).not.toBeInTheDocument();
});

test('a failed answer is told of the activity that it was for', async () => {
  const activities = [activity('Soon', 20), activity('Next', 90)];
  const { backend, moveTo } = await open({ activities });
  backend.fail('activities/lifecycle:updateActivityResponse');
  await page.getByRole('button', { name: 'Decline' }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await moveTo(NOW + 60 * MINUTE);
  expect(titles('Needs attention')).toEqual(['Next']);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('with nothing to do, it says so', async () => {
  await open({});
  await expect.element(page.getByText('All caught up')).toBeVisible();
});
