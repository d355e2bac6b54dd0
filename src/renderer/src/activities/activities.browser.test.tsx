import { ConvexError } from 'convex/values';
import { activities, signUps } from 'stand-ins/backend/world/activities';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { EMPTY_DASHBOARD } from '../../../../tests/support/dashboard';
import { MIRAVEL } from '../../../../tests/support/guild-page';
import { openPageBackend, type PageBackend } from '../../../../tests/support/page-backend';
import { FollowedCharacterProvider } from '../player/followed-character';
import { type PlayerDashboard, usePlayerDashboard } from '../player/use-player-dashboard';
import { keepFocus } from '../ui/keep-focus';
import '../ui/ui.css';
import type { ActivityDetails, ActivityPartyMember } from '../backend/functions/activities';
import { ActivitiesPage } from './activities-page';
import { ActivityDetail, checkInValue } from './activity-detail';
import { DashboardFacts } from './dashboard-facts';
import { PartyMemberRow } from './party-card';

const HOUR = 3_600_000;

const recordFeatureUse = vi.fn();
window.bvVantor = { recordFeatureUse } as unknown as VantorBridge;

/** The list with the details of one activity beside it, as the app's window shows them. */
function Activities({
  shown,
  character = MIRAVEL,
}: {
  shown?: string;
  character?: typeof MIRAVEL;
}) {
  const { dashboard } = usePlayerDashboard(true);
  if (!dashboard) return null;
  const activity = dashboard.activities.find(({ id }) => id === shown);
  const now = Date.now();
  return (
    <FollowedCharacterProvider value={character}>
      <section aria-label="List">
        <ActivitiesPage
          dashboard={dashboard}
          now={now}
          selectedActivityId={shown ?? null}
          onOpenActivity={() => {}}
        />
      </section>
      {activity && <ActivityDetail activity={activity} now={now} />}
    </FollowedCharacterProvider>
  );
}

/** The guild's next activities in the order of the list: the first one runs. */
function upcoming(backend: PageBackend) {
  return backend
    .table(activities)
    .where((row) => row.guildId === 'lanterns' && row.scheduledAt > Date.now() - HOUR)
    .sort((one, other) => one.scheduledAt - other.scheduledAt);
}

test('an answer given in the list counts in the list, the filter and the details', async () => {
  const backend = openPageBackend();
  const next = upcoming(backend)[1]!;
  await render(backend.around(<Activities shown={next.id} />));
  const list = page.getByRole('region', { name: 'List' });
  const details = page.getByRole('article', { name: next.name });
  await expect.element(page.getByRole('radio', { name: 'Respond · 2' })).toBeVisible();
  await expect.element(details).toHaveTextContent('Response needed');
  await expect.element(details).toHaveTextContent("You're not in a party yet.");

  await list.getByRole('group', { name: next.name }).getByText('Sign up').click();
  await expect
    .element(details.getByRole('button', { name: 'Sign up', pressed: true, disabled: true }))
    .toBeVisible();
  await expect.element(details).toHaveTextContent(/Your party · Party \d.*Miravel.*You/);
  await expect.element(list.getByRole('group', { name: next.name })).not.toBeInTheDocument();

  await page.getByRole('radio', { name: 'Respond · 1' }).click();
  await expect.element(list.getByText(next.name)).not.toBeInTheDocument();
  await details.getByRole('button', { name: 'Decline' }).click();
  await expect.element(details).toHaveTextContent("You're not in a party yet.");
});

test('a refused answer says why, and one that got lost asks to try again', async () => {
  const backend = openPageBackend();
  const next = upcoming(backend)[1]!;
  await render(backend.around(<Activities />));
  const choices = page.getByRole('group', { name: next.name });
  await expect.element(choices).toBeVisible();
  const recover = backend.fail('activities/lifecycle:updateActivityResponse');
  await choices.getByRole('button', { name: 'Maybe' }).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't save your response. Try again.");
  recover();

  // The backend closes the answers before the page hears of it.
  const release = backend.hold('playerDashboard:guildActivitiesAt');
  backend.table(activities).update(next.id, { status: 'cancelled' });
  await choices.getByRole('button', { name: 'Maybe' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('This activity is closed.');
  release();
  await expect.element(choices).not.toBeInTheDocument();
});

test('what is refused to one character is not told to an alt', async () => {
  const backend = openPageBackend();
  const next = upcoming(backend)[1]!;
  const recover = backend.fail(
    'activities/lifecycle:updateActivityResponse',
    new ConvexError({ code: 'GEAR_CHECK_REQUIRED', message: 'Required gear score: 900.' }),
  );
  const { rerender } = await render(backend.around(<Activities />));
  const choices = page.getByRole('group', { name: next.name });
  await choices.getByRole('button', { name: 'Maybe' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Required gear score: 900.');
  recover();
  const alt = { ...MIRAVEL, characterId: 'aionalt' };
  await rerender(backend.around(<Activities character={alt} />));
  await expect.element(choices).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('while an answer is on its way, no other can be given', async () => {
  const backend = openPageBackend();
  const next = upcoming(backend)[1]!;
  backend.table(signUps).insert({
    activityId: next.id,
    characterId: 'aion0',
    status: 'waitlisted',
    respondedAt: 0,
    checkedInAt: null,
  });
  const answer = backend.hold('activities/lifecycle:updateActivityResponse');
  await render(backend.around(<Activities shown={next.id} />));
  const choices = page.getByRole('article').getByRole('group', { name: next.name });
  await expect
    .element(choices.getByRole('button', { name: 'Waitlisted', disabled: true }))
    .toBeVisible();
  recordFeatureUse.mockClear();
  await choices.getByRole('button', { name: 'Maybe' }).click();
  await expect.element(choices).toHaveAttribute('aria-busy', 'true');
  await expect.element(choices.getByRole('button', { name: 'Decline' })).toBeDisabled();
  expect(recordFeatureUse).not.toHaveBeenCalled();
  answer();
  await expect.element(choices.getByRole('button', { name: 'Decline' })).toBeEnabled();
  const given = choices.getByRole('button', { name: 'Maybe', pressed: true });
  await expect.element(given).toBeVisible();
  await given.click({ force: true });
  expect(recordFeatureUse).toHaveBeenCalledOnce();
});

test('who answers with the keyboard stays on the answer', async () => {
  onTestFinished(keepFocus());
  const backend = openPageBackend();
  const next = upcoming(backend)[1]!;
  await render(backend.around(<Activities shown={next.id} />));
  const choices = page.getByRole('article').getByRole('group', { name: next.name });
  await expect.element(choices).toBeVisible();
  choices.getByRole('button', { name: 'Sign up' }).element().focus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(choices.getByRole('button', { name: 'Maybe', pressed: true })).toHaveFocus();
});

test('what runs shows its parties, and that answers are closed', async () => {
  const backend = openPageBackend();
  const running = upcoming(backend)[0]!;
  const release = backend.hold('activities/participation:activityDetails');
  await render(backend.around(<Activities shown={running.id} />));
  const details = page.getByRole('article', { name: running.name });
  await expect.element(details).toHaveTextContent('Going8 of 8');
  await expect.element(details).not.toHaveTextContent('Party ready');
  release();
  await expect.element(details).toHaveTextContent(/Party ready · 4 members/);
  await expect.element(details).toHaveTextContent(/Check-inChecked in/);
  await expect
    .element(details)
    .toHaveTextContent(
      'Responses closed when the activity started. Your response stays signed up.',
    );

  const others = details.getByRole('region', { name: 'Party 2' });
  await expect.element(others).not.toBeInTheDocument();
  await details.getByText('All parties · 1').click();
  await expect.element(others).toBeVisible();

  backend.table(activities).update(running.id, { status: 'cancelled' });
  const row = page
    .getByRole('region', { name: 'List' })
    .getByRole('button', { name: running.name });
  await expect.element(row).toHaveTextContent('Cancelled');
  await expect.element(row).not.toHaveTextContent('Live');
  await expect.element(details).toHaveTextContent('This activity was cancelled.');
  await expect.element(details).not.toHaveTextContent(/Live now|Ends in/);
});

test('details that could not load say so', async () => {
  const backend = openPageBackend();
  const running = upcoming(backend)[0]!;
  backend.fail('activities/participation:activityDetails');
  await render(backend.around(<Activities shown={running.id} />));
  const details = page.getByRole('article', { name: running.name });
  await expect.element(details).toHaveTextContent("Couldn't load the parties.");
  await expect.element(details).toHaveTextContent('Responses—Check-in—');
});

test('a party member whose picture is gone has its initials, in whole letters', async () => {
  const member = {
    characterId: 'a',
    characterName: 'e𝓜ber',
    avatarUrl: 'http://localhost:1/a',
  } as ActivityPartyMember;
  const { container } = await render(<PartyMemberRow member={member} />);
  await expect.poll(() => container.querySelector('[data-initials="E"]')).not.toBeNull();
});

test('a guild without plans has a list that says so', async () => {
  const backend = openPageBackend();
  for (const { id } of upcoming(backend)) backend.table(activities).remove(id);
  await render(backend.around(<Activities />));
  await expect
    .element(page.getByText('When Ashen Lanterns schedules something, it shows up here.'))
    .toBeVisible();
  // What is scheduled shows up there only for those who sign up.
  await page.getByRole('radio', { name: 'Attending' }).click();
  await expect.element(page.getByText('Activities you attend with a guild')).toBeVisible();
  await page.getByRole('radio', { name: 'Respond' }).click();
  await expect.element(page.getByText('All caught up')).toBeVisible();
});

test('the check-in tells what matters most', () => {
  const at = (hours: number) => new Date('2026-05-12T20:00').getTime() + hours * HOUR;
  const value = (checkIn: Partial<ActivityDetails['checkIn']>, checkedInAt: number | null = null) =>
    checkInValue(
      { checkIn: { isOpen: false, ...checkIn }, response: { checkedInAt } } as ActivityDetails,
      at(0),
    ).replace('\u202f', ' ');
  const open = { isOpen: true, windowStartsAt: at(-1), windowEndsAt: at(1) };
  expect([
    value(open, at(-1)),
    value(open),
    value({ ...open, windowEndsAt: null }),
    value({ windowStartsAt: at(2) }),
  ]).toEqual([
    'Checked in May 12, 7:00 PM',
    'Open until May 12, 9:00 PM',
    'Not open',
    'Opens May 12, 10:00 PM',
  ]);
});

const attendance = (reached: number, total: number) => ({
  attendancePercentage: reached,
  attendedCount: 2,
  totalActivities: total,
  attendanceTargetPercentage: 70,
});

test.each([
  [{ attendance: attendance(66, 3) }, 'Attendance66%2 of 3 · target 70%', true],
  [{ attendance: attendance(70, 3) }, 'Attendance70%2 of 3 · target 70%', false],
  [{ attendance: attendance(0, 2) }, 'Attendance0%2 of 2 · target 70%', false],
  [{ attendance: attendance(0, 0) }, 'Attendance—2 of 0 · target 70%', false],
  [
    { metricBalance: { displayName: 'DKP', currentValue: 1234.5, decimalPlaces: 2 } },
    'DKP1,234.5Reward balance',
    false,
  ],
  [{ leave: { pending: 0, active: 1 } }, 'LeaveActiveApproved leave in effect', false],
  [{ leave: { pending: 2, active: 0 } }, null, false],
] satisfies [Partial<PlayerDashboard>, string | null, boolean][])(
  'the progress of %j',
  async (fields, text, alarming) => {
    const { container } = await render(
      <DashboardFacts dashboard={{ ...EMPTY_DASHBOARD, ...fields }} />,
    );
    expect(container.querySelector('dl')?.textContent ?? null).toBe(text);
    expect(Boolean(container.querySelector('.text-destructive'))).toBe(alarming);
  },
);
