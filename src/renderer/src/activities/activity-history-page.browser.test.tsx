import { activities, signUps } from 'stand-ins/backend/world/activities';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MIRAVEL } from '../../../../tests/support/guild-page';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { type FollowedCharacter, FollowedCharacterProvider } from '../player/followed-character';
import '../ui/ui.css';
import { ActivityHistoryPage } from './activity-history-page';

const LIST_HISTORY = 'activities/participation:listHistory';
const HOUR = 3_600_000;

const history = (character: FollowedCharacter | null) => (
  <FollowedCharacterProvider value={character}>
    <ActivityHistoryPage />
  </FollowedCharacterProvider>
);

test('lists what lies behind the character, and follows it live', async () => {
  const backend = openPageBackend();
  const { rerender } = await render(backend.around(history(null)));
  await expect.element(page.getByText('No guild history yet')).toBeVisible();

  const answer = backend.hold(LIST_HISTORY);
  await rerender(backend.around(history(MIRAVEL)));
  const loading = page.getByRole('status', { name: 'Loading activity history' });
  await expect.element(loading).toBeVisible();
  answer();
  const recent = page.getByRole('region', { name: 'Recent' });
  await expect.element(recent).toBeVisible();
  await expect.element(page.getByText('Showing the 100 most recent.')).not.toBeInTheDocument();

  const [known] = backend.table(activities).where({ guildId: 'lanterns' });
  const past = backend.table(activities).insert({
    ...known!,
    id: 'past',
    name: 'The long way home',
    type: 'boss_raid',
    scheduledAt: Date.now() - HOUR,
  });
  await expect.element(recent).toHaveTextContent('No responseThe long way homeBoss raid');
  backend.table(signUps).insert({
    activityId: past.id,
    characterId: 'aion0',
    status: 'left_early',
    respondedAt: 0,
    checkedInAt: null,
  });
  await expect.element(recent).toHaveTextContent('Left earlyThe long way homeBoss raid');
});

test('a failure shows until the backend answers again', async () => {
  const backend = openPageBackend();
  const mend = backend.fail(LIST_HISTORY);
  await render(backend.around(history(MIRAVEL)));
  const warning = page.getByText("Couldn't load activity history");
  await expect.element(warning).toBeVisible();
  mend();
  await expect.element(page.getByRole('region', { name: 'Recent' })).toBeVisible();
  await expect.element(warning).not.toBeInTheDocument();
});
