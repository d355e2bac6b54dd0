import { ConvexError } from 'convex/values';
import { guilds } from 'stand-ins/backend/world/guilds';
import { leaves } from 'stand-ins/backend/world/leaves';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MIRAVEL } from '../../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import { openPageBackend, type PageBackend } from '../../../../../tests/support/page-backend';
import type { LeaveOfAbsence, LeaveSettings } from '../../backend/functions/leave';
import { FollowedCharacterProvider } from '../../player/followed-character';
import '../../ui/ui.css';
import { localInputValue, nextHour } from '../../ui/field-time';
import { canReturnEarly, leaveProblems, leaveTiming } from './leave';
import { LeaveOfAbsencePage } from './leave-of-absence-page';
import { LeaveRequestPage } from './leave-request-page';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = new Date(2027, 2, 1, 9, 5).getTime();

const LEAVE: LeaveOfAbsence = {
  id: 'leave',
  guildId: 'lanterns',
  status: 'active',
  startDate: NOW - HOUR,
  endDate: NOW + 90 * MINUTE,
  earlyReturnDate: null,
  reason: null,
  cancellationReason: null,
};

test.each<[Partial<LeaveOfAbsence>, timing: string | null, canReturn: boolean]>([
  [{}, 'Ends in 1h 30m', true],
  [{ startDate: NOW + 30_000 }, 'Starts in 1m', false],
  [{ status: 'pending' }, 'Ends in 1h 30m', false],
  [{ status: 'cancelled' }, null, false],
  [{ status: 'completed' }, null, false],
  [{ status: 'completed', earlyReturnDate: NOW - 1 }, 'Back early', false],
  // The backend has yet to say that it is over.
  [{ endDate: NOW }, null, false],
  [{ earlyReturnDate: NOW - 1 }, null, false],
])('%o', (fields, timing, canReturn) => {
  const leave = { ...LEAVE, ...fields };
  expect(leaveTiming(leave, NOW)).toBe(timing);
  expect(canReturnEarly(leave, NOW)).toBe(canReturn);
});

const SETTINGS: LeaveSettings = { requireApproval: true, allowPastLoas: false, allowedReasons: [] };
const PAST = "Your time off can't start in the past.";

test.each<[start: string, end: string, string | null, Partial<LeaveSettings>?]>([
  ['', '', 'Choose when your time off starts.'],
  ['2027-03-01T09:04', '', PAST],
  ['2027-03-01T09:05', '', 'Choose when your time off ends.'],
  ['2027-03-01T09:05', '2027-03-01T09:05', 'Your time off must end after it starts.'],
  ['2027-03-01T09:05', '2027-03-01T09:06', null],
  ['2026-03-01T09:05', '2027-03-01T09:06', null, { allowPastLoas: true }],
  ['2027-03-01T09:05', '2027-03-01T09:06', 'Choose a reason.', { allowedReasons: ['Work'] }],
])('from %s to %s: %s', (start, end, problem, settings = {}) => {
  const draft = { start, end, reason: '' };
  expect(leaveProblems(draft, { ...SETTINGS, ...settings }, NOW).form).toBe(problem);
});

test('a new request starts at the next whole hour of the local clock', () => {
  expect(localInputValue(nextHour(NOW))).toBe('2027-03-01T10:00');
  expect(localInputValue(nextHour(nextHour(NOW)))).toBe('2027-03-01T11:00');
});

const around = (backend: PageBackend, content: React.ReactNode) =>
  backend.around(<FollowedCharacterProvider value={MIRAVEL}>{content}</FollowedCharacterProvider>);

test('who is back early says so twice, and is past', async () => {
  const backend = openPageBackend();
  const now = Date.now();
  backend.table(leaves).insert({
    guildId: 'lanterns',
    characterId: 'aion0',
    startDate: now - DAY,
    endDate: now + DAY,
    earlyReturnDate: null,
    reason: 'Moving house',
    state: 'approved',
    cancellationReason: null,
  });
  await render(around(backend, <LeaveOfAbsencePage onRequest={() => {}} />));
  const current = page.getByRole('region', { name: 'Current and upcoming' });
  await expect.element(current).toHaveTextContent('Moving house');
  const recover = backend.fail(
    'guildLeaveOfAbsence:endEarly',
    new ConvexError({ message: 'Required: an officer.' }),
  );
  await page.getByRole('button', { name: "I'm back" }).click();
  await page.getByRole('button', { name: 'Press again to end your time off' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Required: an officer.');
  recover();
  await page.getByRole('button', { name: "I'm back" }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Press again to end your time off' }).click();
  await expect
    .element(page.getByRole('region', { name: 'Past' }))
    .toHaveTextContent(/Back earlyEnded.*Moving house/);
  await expect.element(current).not.toHaveTextContent('Moving house');
});

test("a request follows the guild's rules and keeps what was filled in", async () => {
  const backend = openPageBackend();
  const onDone = vi.fn();
  await render(around(backend, <LeaveRequestPage onDone={onDone} />));
  const send = page.getByRole('button', { name: 'Request time off' });
  await expect.element(send).toBeDisabled();
  const start = nextHour(Date.now() + 30 * DAY);
  const ends = page.getByLabelText('Ends');
  await page.getByLabelText('Starts').fill(localInputValue(start));
  await ends.fill(localInputValue(start));
  await expect.element(page.getByText('Your time off must end after it starts.')).toBeVisible();
  await ends.fill(localInputValue(start + DAY));
  await expect.element(page.getByText('Choose a reason.')).toBeVisible();
  await page.getByLabelText('Reason').selectOptions('Work');

  const recover = backend.fail('guildLeaveOfAbsence:create', new Error('No connection'));
  await send.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No connection');
  recover();
  await send.click();
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce());
  expect(backend.table(leaves).find({ startDate: start })).toMatchObject({
    characterId: 'aion0',
    endDate: start + DAY,
    reason: 'Work',
    state: 'pending',
  });
});

/** Fills in a day off where members write their own reason, up to the reason. */
async function fillInFreely() {
  const backend = openPageBackend();
  const { leaveRules } = backend.table(guilds).get('lanterns')!;
  backend.table(guilds).update('lanterns', {
    leaveRules: { ...leaveRules, requireApproval: false, allowedReasons: [] },
  });
  const onDone = vi.fn();
  await render(around(backend, <LeaveRequestPage onDone={onDone} />));
  const start = nextHour(Date.now() + 60 * DAY);
  await page.getByLabelText('Starts').fill(localInputValue(start));
  await page.getByLabelText('Ends').fill(localInputValue(start + DAY));
  return { backend, onDone };
}

test('where members write their own reason, blanks are none', async () => {
  const { backend, onDone } = await fillInFreely();
  await page.getByLabelText('Reason (optional)').fill('  ');
  await page.getByRole('button', { name: 'Add time off' }).click();
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce());
  expect(backend.sent.at(-1)?.args).not.toHaveProperty('reason');
});

test('a request that was changed while its answer was late is still there', async () => {
  const { backend, onDone } = await fillInFreely();
  const answer = backend.hold('guildLeaveOfAbsence:create');
  pressUnanswered(page.getByRole('button', { name: 'Add time off' }));
  await expect.element(page.getByRole('alert')).toHaveTextContent('It may have worked');
  await page.getByLabelText('Reason (optional)').fill('Exams');
  answer();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(page.getByLabelText('Reason (optional)')).toHaveValue('Exams');
  expect(onDone).not.toHaveBeenCalled();
});
