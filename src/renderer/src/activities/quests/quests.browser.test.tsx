import { metricChanges } from 'stand-ins/backend/world/loot';
import { questCompletions, questEvidence, quests } from 'stand-ins/backend/world/quests';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openGuildPage } from '../../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import type { PageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { QuestsPage } from './quests-page';

async function openQuests(prepare?: (backend: PageBackend) => void) {
  const { backend } = await openGuildPage(<QuestsPage />, { gameSlug: 'aion-2', prepare });
  return backend;
}

const row = (title: string) =>
  page.getByRole('article').filter({ has: page.getByRole('heading', { name: title }) });
const toggle = (title: string) => row(title).getByRole('button').first();
const submit = (title: string) => row(title).getByRole('button', { name: 'Submit', exact: true });
const picture = (name = 'group.png', type = 'image/png') => new File(['pixels'], name, { type });
const period = page.getByRole('combobox', { name: 'Quest period' });

test('a finished quest is counted, rewarded and confirmed, and its form starts over', async () => {
  const backend = await openQuests(({ table }) => {
    for (const { id } of table(questCompletions).all()) table(questCompletions).remove(id);
  });
  await expect.element(row('Lend a hand')).toHaveTextContent('0/3 today');
  const before = backend.table(metricChanges).where({ characterId: 'aion0' }).length;
  await toggle('Lend a hand').click();
  await expect
    .element(row('Lend a hand'))
    .toHaveTextContent('As Miravel · Approves right away · May post to Discord');
  await userEvent.dblClick(submit('Lend a hand'));
  await expect
    .element(page.getByText('Lend a hand · Approved, rewards granted'))
    .toBeInTheDocument();
  await expect.element(row('Lend a hand')).toHaveTextContent('1/3 today');
  await expect.element(toggle('Lend a hand')).toHaveFocus();
  await expect.element(toggle('Lend a hand')).toHaveAttribute('aria-expanded', 'false');
  expect(backend.table(metricChanges).where({ characterId: 'aion0' })).toHaveLength(before + 1);
});

test('a repeated submission is the same one, and a changed one is new', async () => {
  const backend = await openQuests();
  const title = 'Bring someone along';
  await period.selectOptions('2 periods ago');
  await expect.element(page.getByRole('combobox', { name: 'Quest type' })).toHaveValue('');
  await toggle(title).click();
  await expect.element(row(title)).toHaveTextContent('For 2 periods ago · As Miravel');
  await expect.element(submit(title)).toBeDisabled();
  const file = row(title).getByLabelText('Screenshot', { exact: true });
  await userEvent.upload(file, picture('moving.gif', 'image/gif'));
  await submit(title).click();
  const alert = row(title).getByRole('alert');
  await expect
    .element(alert)
    .toHaveTextContent("Couldn't submit. Choose a PNG, JPEG, or WebP screenshot. Try again");

  await userEvent.upload(file, picture());
  const reconnect = backend.fail(
    'quests/evidence:uploadEvidence',
    new Error('[CONVEX A(quests/evidence:uploadEvidence)] Connection lost\n  Called by client'),
  );
  await submit(title).click();
  await expect
    .element(alert)
    .toHaveTextContent("Couldn't submit. The screenshot didn't arrive. Try again");
  reconnect();
  backend.sent.length = 0;

  await userEvent.fill(row(title).getByLabelText(/Notes/), 'Pip came along');
  const mend = backend.fail('quests/lifecycle:completeQuest', new Error('The line went dead.'));
  await submit(title).click();
  await expect.element(alert).toHaveTextContent('The line went dead.');
  await submit(title).click();
  await expect.poll(() => backend.sent.length).toBe(3);
  await expect.element(alert).toHaveTextContent('The line went dead.');
  mend();
  await userEvent.fill(row(title).getByLabelText(/Notes/), 'Pip and Dorn came along');
  await submit(title).click();
  await expect.element(page.getByText(`${title} · Sent for approval`)).toBeInTheDocument();
  await expect.element(row(title)).toHaveTextContent('1 pending');

  const [upload, first, second, again, last] = backend.sent;
  expect([upload, again].map((call) => call?.path)).toEqual([
    'quests/evidence:uploadEvidence',
    'quests/evidence:uploadEvidence',
  ]);
  expect(second).toEqual(first);
  expect(first?.args).toMatchObject({ notes: 'Pip came along', periodOffset: 2 });
  expect(last?.args.requestId).not.toBe(first?.args.requestId);
  expect(backend.table(questEvidence).all()).toHaveLength(2);
});

test.each(['before', 'after'])(
  'what was changed is not submitted when its screenshot arrives %s the next',
  async (moment) => {
    const backend = await openQuests();
    const title = 'Fill the siege stores';
    await toggle(title).click();
    const amount = row(title).getByRole('spinbutton');
    await userEvent.fill(amount, '100');
    await userEvent.upload(
      row(title)
        .getByLabelText(/^Screenshot/)
        .first(),
      picture(),
    );
    const late = backend.hold('quests/evidence:uploadEvidence');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    (submit(title).element() as HTMLElement).click();
    while (backend.sent.length === 0) await new Promise(requestAnimationFrame);
    vi.advanceTimersByTime(120_000);
    vi.useRealTimers();
    await expect.element(row(title).getByRole('alert')).toHaveTextContent('No answer came.');

    await userEvent.fill(amount, '50');
    if (moment === 'before') {
      late();
      await expect.element(row(title).getByRole('alert')).not.toBeInTheDocument();
      await expect.element(submit(title)).toBeEnabled();
    }
    backend.hold('quests/evidence:uploadEvidence')();
    await submit(title).click();
    await expect.element(page.getByText(`${title} · Sent for approval`)).toBeInTheDocument();
    late();
    await expect.poll(() => backend.table(questEvidence).all()).toHaveLength(2);
    await new Promise(requestAnimationFrame);
    const contributed = backend.sent.flatMap(({ args }) => args.amount ?? []);
    expect(contributed).toEqual([50]);
  },
);

test('a contribution that is known late leaves the next one in the form', async () => {
  const backend = await openQuests();
  const title = 'Fill the siege stores';
  await toggle(title).click();
  const amount = row(title).getByRole('spinbutton');
  await userEvent.fill(amount, '100');
  const answer = backend.hold('quests/lifecycle:contributeToQuest');
  pressUnanswered(submit(title));
  await expect.element(row(title).getByRole('alert')).toHaveTextContent('It may have worked');
  await userEvent.fill(amount, '50');
  answer();
  await expect.element(page.getByText(`${title} · Sent for approval`)).toBeInTheDocument();
  await expect.element(amount).toHaveValue(50);
  await submit(title).click();
  await expect.element(toggle(title)).toHaveAttribute('aria-expanded', 'false');
  expect(backend.sent.map(({ args }) => args.amount)).toEqual([100, 50]);
});

test('a contribution goes to a goal that is still open', async () => {
  const backend = await openQuests(({ table }) => {
    table(quests).update('lanterns-quest0', { autoApprove: true });
  });
  const title = 'Fill the siege stores';
  const goals = row(title).getByRole('list', { name: 'Co-op progress' });
  await expect.element(goals).toHaveTextContent('3,400/5,000 ore');
  // All of these buttons have the same name.
  await expect.element(toggle(title)).toHaveAccessibleDescription(title);
  await toggle(title).click();
  const goal = row(title).getByRole('combobox', { name: 'Goal' });
  await expect.element(goal).toHaveTextContent("Traveller's Healing Draught · Complete");
  const amount = row(title).getByRole('spinbutton', { name: 'Amount (ore)' });
  for (const [text, valid] of [
    ['2.5', false],
    ['0', false],
    ['1000000001', false],
    ['2000', true],
  ] as const) {
    await userEvent.fill(amount, text);
    if (valid) await expect.element(submit(title)).toBeEnabled();
    else await expect.element(submit(title)).toBeDisabled();
  }
  await userEvent.keyboard('{Enter}');
  await expect.element(goals).toHaveTextContent('5,000/5,000 ore');
  expect(backend.sent).toHaveLength(1);

  await page.getByRole('radio', { name: 'Co-op' }).click();
  await expect.element(page.getByText('2,000 ore · Orichalcum Ore · 1,600 credited')).toBeVisible();
  await expect.element(page.getByText('Nothing of it arrived in the stores.')).toBeVisible();
});

test('an answer that comes late disturbs nobody, and can’t be asked for twice', async () => {
  const backend = await openQuests(({ table }) => {
    for (const { id } of table(questCompletions).all()) table(questCompletions).remove(id);
  });
  const answer = backend.hold('quests/lifecycle:completeQuest');
  await toggle('Lend a hand').click();
  await submit('Lend a hand').click();
  await page.getByRole('radio', { name: 'Submitted' }).click();
  await page.getByRole('radio', { name: 'Available' }).click();
  await toggle('Lend a hand').click();
  await expect
    .element(row('Lend a hand').getByRole('button', { name: 'Submitting…' }))
    .toBeDisabled();
  answer();
  await expect.element(row('Lend a hand')).toHaveTextContent('1/3 today');

  const second = backend.hold('quests/lifecycle:completeQuest');
  await submit('Lend a hand').click();
  await page.getByRole('searchbox').click();
  second();
  await expect.element(row('Lend a hand')).toHaveTextContent('2/3 today');
  await expect.element(toggle('Lend a hand')).toHaveAttribute('aria-expanded', 'false');
  await expect.element(page.getByRole('searchbox')).toHaveFocus();
});

test('who leaves while the screenshot is on its way has submitted all the same', async () => {
  const backend = await openQuests();
  const title = 'Bring someone along';
  await period.selectOptions('2 periods ago');
  await toggle(title).click();
  await userEvent.upload(row(title).getByLabelText('Screenshot', { exact: true }), picture());
  const arrive = backend.hold('quests/evidence:uploadEvidence');
  await submit(title).click();
  await expect.poll(() => backend.sent.length).toBe(1);
  await page.getByRole('radio', { name: 'Submitted' }).click();
  await expect.element(period).not.toBeInTheDocument();
  arrive();
  await expect.element(row(title).first()).toHaveTextContent('Pending');
});

test('while another filter loads, the old rows stay but take nothing', async () => {
  const backend = await openQuests();
  await toggle('Lend a hand').click();
  await expect.element(submit('Lend a hand')).toBeEnabled();
  const release = backend.hold('quests:available');
  await period.selectOptions('Last period');
  await expect.element(submit('Lend a hand')).toBeDisabled();
  release();
  await expect.element(submit('Lend a hand')).toBeEnabled();

  await page.getByRole('combobox', { name: 'Quest type' }).selectOptions('Buy order');
  await expect.element(page.getByText('No matching quests')).toBeVisible();
  await page.getByRole('button', { name: 'Reset filters' }).click();
  await page.getByRole('button', { name: 'Show more' }).click();
  await expect.poll(() => page.getByRole('article').elements().length).toBe(22);
});

test('what could not be loaded is told, and leaves the other quests open', async () => {
  const backend = await openQuests();
  const failure = page.getByText("Couldn't load quests");
  const more = page.getByRole('button', { name: 'Show more' });
  await toggle('Lend a hand').click();
  vi.spyOn(backend.client, 'query').mockRejectedValueOnce(new Error('The line went dead.'));
  await more.click();
  await expect.element(failure).toBeVisible();
  await expect.element(submit('Lend a hand')).toBeEnabled();
  await more.click();
  await expect.element(failure).not.toBeInTheDocument();

  const mend = backend.fail('quests:available');
  await expect.element(failure).toBeVisible();
  mend();
  await expect.element(failure).not.toBeInTheDocument();
});

test('what was submitted shows what the guild said to it', async () => {
  const backend = await openQuests();
  await page.getByRole('radio', { name: 'Submitted' }).click();
  await expect.element(page.getByText(/^The screenshot shows another week/)).toBeVisible();
  await page.getByRole('combobox', { name: 'Approval status' }).selectOptions('Pending');
  await expect.element(page.getByRole('article')).toHaveTextContent('DKP on approval');
  backend.table(questCompletions).update('aion0-completion0', { status: 'approved' });
  await expect.element(page.getByText('No matching quests')).toBeVisible();
  const mend = backend.fail('quests:memberCoopActivity');
  await page.getByRole('radio', { name: 'Co-op' }).click();
  await expect.element(page.getByText("Couldn't load quests")).toBeVisible();
  mend();
  await expect.element(page.getByText("Couldn't load quests")).not.toBeInTheDocument();
});
