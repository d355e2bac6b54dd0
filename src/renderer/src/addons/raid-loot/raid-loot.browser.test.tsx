import { ConvexError } from 'convex/values';
import { activities, signUps } from 'stand-ins/backend/world/activities';
import { characters } from 'stand-ins/backend/world/characters';
import { raidReports } from 'stand-ins/backend/world/raid-logs';
import {
  raidAwards,
  raidLootCopies,
  raidReservations,
} from 'stand-ins/backend/world/raid-reservations';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { SAVED_SNAPSHOT_QUERY_KEY } from '../../player/addon/use-saved-game-snapshot';
import { managedLootAttempt } from './loot-exchange-lines';
import { RaidLootPreflight } from './raid-loot-preflight';
import { RaidReportReviewPage } from './raid-report-review-page';

const bridge = {
  getSavedSnapshot: vi.fn<() => Promise<Partial<AddonSavedSnapshot>>>(),
  readLootClipboard: vi.fn<() => Promise<string>>(),
};
window.bvVantor = bridge as unknown as VantorBridge;

const officer = { guildId: 'longway', characterId: 'wow0' };
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const PROPOSAL = '0a1b2c3d-4e5f-4a6b-8c7d-0123456789ab';
const refusal = new ConvexError({ code: 'CONFLICT', message: "It violates the raid's reserves." });

beforeEach(() => {
  vi.clearAllMocks();
  bridge.getSavedSnapshot.mockResolvedValue({ found: true, db: {} });
});

/** A raid that is going on, with one of its drops. */
function openRaid({ inControl = true } = {}) {
  const backend = openPageBackend();
  const session = backend.table(raidReservations).find({ managed: true })!;
  const control = { characterId: inControl ? 'wow0' : 'wow1', epoch: 1 };
  backend.table(raidReservations).update(session.id, { control });
  const [copy, ...others] = backend.table(raidLootCopies).all();
  for (const { id } of others) backend.table(raidLootCopies).remove(id);
  const { id: copyId, ...state } = copy!;
  const context = managedLootAttempt(session.raidToken, 1, {
    ...state,
    copyId,
    requiresStagedEligibility: true,
  });
  const holder = session.participants.find(({ itemIds }) => itemIds.includes(state.itemId))!;
  const { name } = backend.table(characters).get(holder.characterId)!;
  const result = (outcome: string) => `BVLP1;${PROPOSAL};${context};${outcome}`;
  const decisions = () => backend.sent.filter(({ path }) => path.endsWith(':decide'));
  const show = () =>
    render(backend.around(<RaidLootPreflight {...officer} activityId={session.activityId} />));
  return { backend, copyId, name, result, decisions, show };
}

test('a takeover whose outcome is unknown is repeated as the same request', async () => {
  const { backend, show } = openRaid({ inControl: false });
  await show();
  await expect.element(page.getByText('Controlled by Grumbold')).toBeVisible();
  await expect.element(page.getByText('Loading loot decisions…')).not.toBeInTheDocument();
  expect(button('Assign winner').query()).toBeNull();

  const reconnect = backend.disconnect();
  await button('Take control').click();
  await button('Confirm takeover').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('You were offline');
  await button('Cancel').click();
  reconnect();
  expect(backend.sent).toEqual([]);

  const recover = backend.fail('raidReservations/managedLoot:takeControl');
  await button('Take control').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await button('Confirm takeover').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent("Couldn't take control of managed loot. Retry sends the same request");
  await button('Close').click();
  recover();
  await button('Take control').click();
  await button('Retry').click();
  await expect.element(page.getByText('In control')).toBeVisible();
  const [first, second] = backend.sent;
  expect(second).toEqual(first);
});

test('the winner that the game saved gets the item', async () => {
  const { backend, copyId, name, result, decisions, show } = openRaid();
  bridge.getSavedSnapshot.mockResolvedValue({
    found: true,
    db: {},
    raidLootProposals: [result(`winner;${name.toUpperCase()}`)],
  });
  await show();
  await button('Review WoW result').click();
  await expect.element(page.getByRole('combobox')).toHaveValue(name);
  const allow = backend.fail('raidReservations/managedLoot:decide', refusal);
  await button('Confirm winner').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(refusal.data.message);
  allow();
  await button('Confirm winner').click();
  await expect.element(page.getByText('Pending delivery')).toBeVisible();
  expect(decisions()[0]?.args).toMatchObject({ operationId: PROPOSAL });

  await button('Mark delivered').click();
  const deliver = backend.fail('raidReservations/managedLoot:decide', refusal);
  await button('Confirm delivered').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(refusal.data.message);
  deliver();
  await button('Confirm delivered').click();
  await expect.element(page.getByText('Delivered', { exact: true })).toBeVisible();
  expect(backend.table(raidAwards).find({ sourceId: copyId })).toMatchObject({
    recipientName: name,
  });

  await button('Reverse delivery').click();
  await expect.element(button('Confirm reversal')).toBeDisabled();
  await page.getByLabelText('Reason').fill('  Wrong player ');
  await button('Confirm reversal').click();
  await expect.element(page.getByText('Pending delivery')).toBeVisible();
  expect(backend.table(raidAwards).find({ sourceId: copyId })).toBeUndefined();
});

test('results that disagree leave the choice to the officer', async () => {
  const { name, result, decisions, show } = openRaid();
  bridge.getSavedSnapshot.mockResolvedValue({
    found: true,
    db: {},
    raidLootProposals: [result('no_winner'), result(`winner;${name}`)],
  });
  await show();
  await expect.element(page.getByText('Results disagree')).toBeVisible();
  const drop = page.getByRole('group', { name: 'Signet of the Sunken Court' });
  await drop.getByRole('button', { name: 'Assign winner' }).click();
  await expect.element(drop.getByRole('group', { name: 'Assign winner' })).toHaveFocus();
  await expect.element(page.getByText(/^WoW saved different outcomes/)).toBeVisible();

  bridge.readLootClipboard.mockResolvedValueOnce('').mockResolvedValueOnce(result('no_winner'));
  await button('Read copied result').click();
  await expect.element(page.getByText("Copy this roll's result from WoW first.")).toBeVisible();
  await button('Read copied result').click();
  await expect.element(button('Confirm no winner')).toBeEnabled();
  await button('Pick manually').click();

  const roster = page.getByRole('combobox');
  await expect.element(button('Confirm winner')).toBeDisabled();
  await userEvent.type(roster, name.slice(0, 3).toLowerCase());
  await userEvent.keyboard('{Enter}');
  await expect.element(roster).toHaveValue(name);
  await userEvent.type(roster, 'x');
  await expect.element(button('Confirm winner')).toBeDisabled();
  await userEvent.keyboard('{Backspace}{Enter}');
  await button('Confirm winner').click();
  await expect.element(page.getByText('Pending delivery')).toBeVisible();
  expect(decisions()[0]?.args.operationId).not.toBe(PROPOSAL);
});

test('a winner whose confirmation is uncertain can be sent again, whatever is saved since', async () => {
  const { backend, name, result, decisions, show } = openRaid();
  const save = (...raidLootProposals: string[]) =>
    bridge.getSavedSnapshot.mockResolvedValue({ found: true, db: {}, raidLootProposals });
  save(result(`winner;${name}`));
  await show();
  await button('Review WoW result').click();
  const recover = backend.fail('raidReservations/managedLoot:decide');
  await button('Confirm winner').click();
  await expect.element(button('Retry')).toBeEnabled();

  save(result('no_winner'), result(`winner;${name}`));
  await backend.cache.invalidateQueries({ queryKey: SAVED_SNAPSHOT_QUERY_KEY });
  await expect.element(page.getByText('Results disagree')).toBeVisible();
  recover();
  await button('Retry').click();
  await expect.element(page.getByText('Pending delivery')).toBeVisible();
  const [first, second] = decisions();
  expect(second).toEqual(first);
});

test('what could not be recorded stays as the officer chose it', async () => {
  const backend = openPageBackend();
  const review = backend.around(<RaidReportReviewPage reportId="raidreport1" {...officer} />);
  const view = await render(review);
  const attendance = (name: string) =>
    page.getByLabelText(`Attendance for ${name}`, { exact: true });
  const first = page.getByLabelText(/^Attendance for /).first();
  await expect.element(first).toBeVisible();
  const [late, skipped] = page
    .getByLabelText(/^Attendance for /)
    .elements()
    .map((row) => row.getAttribute('aria-label')!.slice('Attendance for '.length));
  await attendance(late!).selectOptions('Late');
  await attendance(skipped!).selectOptions("Don't record");
  const { startedAt: scheduledAt } = backend.table(raidReports).get('raidreport1')!;
  const { id: _, ...raid } = backend.table(activities).find({ guildId: 'longway' })!;
  backend.table(activities).insert({ ...raid, name: 'Made meanwhile', scheduledAt });
  await expect.element(page.getByText(/^Made meanwhile/)).toBeInTheDocument();

  const recover = backend.fail('activities:bulkUpdateParticipantStatus', refusal);
  await button(/^Record \d+ attendances and 3 loot results$/).click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(
      /^Saved attendance for 0 characters and 3 loot results\. Not saved: .*Late: It violates/,
    );
  await expect.element(attendance(late!)).toHaveValue('late');
  await expect.element(attendance(skipped!)).toHaveValue('skip');
  expect(page.getByText(/already recorded/).elements()).toHaveLength(3);

  recover();
  const mend = backend.fail('raidLogs/reports:recordRaidReport', new Error('Too busy.'));
  await button(/^Record \d+ attendances$/).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not saved: Report: Too busy.');
  await expect.element(attendance(late!)).toHaveValue('late');
  mend();
  await button(/^Record \d+ attendances$/).click();
  const saved = page.getByRole('status').filter({ hasText: /^Saved attendance for \d+ char/ });
  await expect.element(saved).toBeVisible();
  await expect.element(button('Record nothing')).toBeDisabled();
  const person = backend.table(characters).find({ name: late! })!;
  const reviewed = backend.sent.at(-1)!.args.activityId as string;
  expect(
    backend.table(signUps).find({ activityId: reviewed, characterId: person.id })?.status,
  ).toBe('late');

  // Nothing of it is proposed anew to whoever comes back.
  await view.unmount();
  await render(review);
  await expect.element(attendance(late!)).toHaveValue('skip');
});

test('a report of which only the loot got through can still be marked as recorded', async () => {
  const backend = openPageBackend();
  await render(backend.around(<RaidReportReviewPage reportId="raidreport1" {...officer} />));
  const attendance = page.getByLabelText(/^Attendance for /);
  await expect.element(attendance.first()).toBeVisible();
  for (const choice of attendance.all()) await choice.selectOptions("Don't record");
  const mend = backend.fail('raidLogs/reports:recordRaidReport', new Error('Too busy.'));
  await button('Record 3 loot results').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not saved: Report: Too busy.');
  expect(page.getByText(/already recorded/).elements()).toHaveLength(3);

  mend();
  await button('Record 3 loot results').click();
  await expect.element(button('Record nothing')).toBeDisabled();
  expect(backend.sent.at(-1)?.args).toMatchObject({ attendanceCount: 0, lootCount: 3 });
});

test('what a colleague records meanwhile is not proposed again', async () => {
  const backend = openPageBackend();
  await render(backend.around(<RaidReportReviewPage reportId="raidreport1" {...officer} />));
  const late = page.getByLabelText(/^Attendance for /).first();
  const missing = page.getByLabelText(/^Attendance for /).nth(1);
  await late.selectOptions('Late');
  await expect.element(button(/^Record \d+ attendances and 3 loot results$/)).toBeVisible();

  const activity = page.getByRole('combobox', { name: 'Activity' });
  const shown = activity.element() as HTMLSelectElement;
  const record = (activityId: string) =>
    backend.table(raidReports).update('raidreport1', { activityId, recordedAt: Date.now() });
  record(shown.value);
  await expect.element(button('Record 1 attendance and 3 loot results')).toBeVisible();
  await expect.element(late).toHaveValue('late');

  // A colleague whose log ended early took somebody for missing.
  const name = missing.element().getAttribute('aria-label')!.slice('Attendance for '.length);
  const { id: characterId } = backend.table(characters).find({ name })!;
  const signUp = backend.table(signUps).find({ activityId: shown.value, characterId })!;
  backend.table(signUps).update(signUp.id, { status: 'no_show' });
  await expect.element(missing).toHaveValue('attended');

  const { id } = backend
    .table(activities)
    .find((other) => other.guildId === 'longway' && other.id !== shown.value)!;
  record(id);
  await expect.element(activity).toHaveValue(id);
});

test('drops that cannot be loaded are not taken for the ones before them', async () => {
  const { backend, copyId, show } = openRaid();
  const { id: _, ...copy } = backend.table(raidLootCopies).get(copyId)!;
  for (let count = 0; count < 30; count += 1) backend.table(raidLootCopies).insert(copy);
  await show();
  await expect.element(button('Next')).toBeEnabled();
  const decisions = 'raidReservations/managedLoot:decisions';
  backend.hold(decisions);
  await button('Next').click();
  backend.fail(decisions);
  await expect.element(page.getByText("Couldn't load loot decisions.")).toBeVisible();
});

test('a report whose logs are gone says so', async () => {
  const backend = openPageBackend();
  await render(backend.around(<RaidReportReviewPage reportId="raidreport0" {...officer} />));
  await expect.element(page.getByText("This raid report's logs have expired")).toBeVisible();
});

test('no other activity looks like the one that a report was recorded on', async () => {
  const backend = openPageBackend();
  const activityId = backend.table(activities).find({ guildId: 'longway' })!.id;
  const { scheduledAt } = backend.table(activities).get(activityId)!;
  const { startedAt } = backend.table(raidReports).get('raidreport1')!;
  expect(Math.abs(scheduledAt - startedAt)).toBeGreaterThan(7 * 86_400_000);
  backend.table(raidReports).update('raidreport1', { activityId });
  await render(backend.around(<RaidReportReviewPage reportId="raidreport1" {...officer} />));
  await expect.element(button(/^Record /)).toBeVisible();
  await expect.element(page.getByRole('combobox', { name: 'Activity' })).toHaveValue(activityId);
});
