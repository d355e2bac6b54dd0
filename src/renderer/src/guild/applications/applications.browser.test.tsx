import { ConvexError } from 'convex/values';
import {
  applicationMessages,
  applications,
  recruitment,
} from 'stand-ins/backend/world/applications';
import { characters } from 'stand-ins/backend/world/characters';
import { memberships } from 'stand-ins/backend/world/guilds';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openGuildPage } from '../../../../../tests/support/guild-page';
import { pressUnanswered } from '../../../../../tests/support/late-answers';
import type { PageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';
import { ApplicationsPage } from './applications-page';

const PAGE = 'applications:guildApplicationsPage';

async function openInbox(prepare?: (backend: PageBackend) => void) {
  await page.viewport(1280, 800);
  const { backend } = await openGuildPage(<ApplicationsPage />, { gameSlug: 'aion-2', prepare });
  return backend;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const filter = (name: string) => page.getByRole('radio', { name, exact: true });
const list = (name: string) => page.getByRole('region', { name, exact: true });
const detail = page.getByRole('region', { name: 'Application', exact: true });
const dialog = page.getByRole('dialog');

test('an approved applicant is in the guild, and the inbox goes on', async () => {
  const backend = await openInbox();
  const pending = list('Pending');
  await expect.element(pending).toHaveTextContent('Pending31');
  await pending.getByRole('button', { name: /šárka/ }).click();
  await detail.getByRole('button', { name: 'Approve' }).click();
  await expect.element(dialog).toHaveTextContent('Adds šárka to the guild');
  await userEvent.fill(dialog.getByRole('textbox', { name: /Note for officers/ }), '  ');
  await userEvent.dblClick(dialog.getByRole('button', { name: 'Approve' }));
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.element(detail).toHaveTextContent('Approved by Mira');
  await expect.element(detail.getByRole('status')).toHaveTextContent('Approved');
  await expect.element(pending).toHaveTextContent('Pending30');
  expect(backend.sent.map(({ args }) => args)).toEqual([
    { guildId: 'lanterns', applicationId: expect.any(String), action: 'approve' },
  ]);
  const { id: characterId } = backend.table(characters).find({ name: 'Šárka' })!;
  expect(backend.table(memberships).find({ characterId })?.guildId).toBe('lanterns');
});

test('what is being written stays, also when a colleague decides the last one meanwhile', async () => {
  const backend = await openInbox(({ table }) => {
    const pending = table(applications).where({ guildId: 'lanterns', status: 'pending' });
    for (const { id } of pending.slice(1)) table(applications).update(id, { status: 'rejected' });
  });
  await detail.getByRole('button', { name: 'Reject' }).click();
  await userEvent.fill(dialog.getByRole('textbox'), 'No room for a third bard');
  const last = backend.table(applications).find({ guildId: 'lanterns', status: 'pending' })!;
  backend.table(applications).update(last.id, { status: 'approved' });
  await expect.element(page.getByText('No pending applications')).toBeInTheDocument();
  await dialog.getByRole('button', { name: 'Reject' }).click();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Somebody decided');
  await expect.element(dialog.getByRole('textbox')).toHaveValue('No room for a third bard');
  expect(backend.table(applications).get(last.id)?.status).toBe('approved');
});

test('a refused decision says why, and keeps the note', async () => {
  await openInbox();
  await list('Pending')
    .getByRole('button', { name: /maximilian/ })
    .click();
  await expect.element(detail).toHaveTextContent('This character is in another guild.');
  await detail.getByRole('button', { name: 'Approve' }).click();
  const note = dialog.getByRole('textbox');
  await userEvent.fill(note, 'Knows Pip');
  await dialog.getByRole('button', { name: 'Approve' }).click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('This character has to leave its other guild first.');
  await expect.element(note).toHaveValue('Knows Pip');
});

test('a half-written message stays with its applicant when another one applies', async () => {
  const backend = await openInbox();
  await expect.element(detail).toHaveTextContent('лисавета');
  const box = detail.getByRole('textbox', { name: 'Internal note' });
  await userEvent.fill(box, 'Ask Pip about ');
  const { id: _, ...first } = backend.table(applications).get('lanterns-application0')!;
  backend
    .table(applications)
    .insert({ ...first, applicantName: 'newest', submittedAt: Date.now() });
  await expect.element(list('Pending').getByRole('button').first()).toHaveTextContent('newest');
  const failing = [PAGE, 'applications:applicationDetails'].map((path) => backend.fail(path));
  await backend.cache.invalidateQueries();
  for (const mend of failing) mend();
  await expect.element(box).toHaveValue('Ask Pip about ');

  await filter('Message to applicant').click();
  await userEvent.fill(detail.getByRole('textbox', { name: 'Message to the applicant' }), ' Hi! ');
  await detail.getByRole('button', { name: 'Send' }).click();
  await expect.element(detail.getByRole('listitem').last()).toHaveTextContent(/^Mira.*Hi!$/);
  const message = backend.table(applicationMessages).find({ message: 'Hi!' });
  expect(message).toMatchObject({ applicationId: 'lanterns-application0', isInternal: false });
});

test('a message is gone once it is sent, and not the one written since', async () => {
  const backend = await openInbox();
  const box = detail.getByRole('textbox', { name: 'Internal note' });
  await userEvent.fill(box, 'Ask Pip');
  const answer = backend.hold('applications:addMessage');
  pressUnanswered(detail.getByRole('button', { name: 'Add note' }));
  await expect.element(detail.getByRole('alert')).toHaveTextContent('It may have worked');
  await userEvent.fill(box, 'Pip says yes');
  answer();
  await expect.element(detail.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(detail.getByRole('listitem').last()).toHaveTextContent('Ask Pip');
  await expect.element(box).toHaveValue('Pip says yes');
  await detail.getByRole('button', { name: 'Add note' }).click();
  await expect.element(box).toHaveValue('');
});

test('older applications come on demand, also after a failure', async () => {
  const backend = await openInbox();
  const rows = list('Pending').getByRole('button');
  await expect.element(rows.nth(24)).toBeInTheDocument();
  expect(rows.all()).toHaveLength(25);
  const { query } = backend.client;
  backend.client.query = (async () => {
    throw new Error('The line went dead.');
  }) as never;
  await button('Show more').click();
  await expect.element(button('Show more')).toBeEnabled();
  expect(rows.all()).toHaveLength(25);
  backend.client.query = query;
  await button('Show more').click();
  await expect.element(rows.nth(30)).toBeInTheDocument();
  await expect.element(button('Show more')).not.toBeInTheDocument();
});

test('without a connection, pending applications do not pass for approved ones', async () => {
  const backend = await openInbox();
  await expect.element(list('Pending')).toBeVisible();
  const reconnect = backend.disconnect();
  await filter('Approved').click();
  await expect.element(page.getByText("Couldn't load applications")).toBeVisible();
  reconnect();
  await expect.element(list('Approved')).toBeVisible();
});

test('older applications that were decided meanwhile are gone when they are shown again', async () => {
  const backend = await openInbox();
  const rows = list('Pending').getByRole('button');
  await button('Show more').click();
  await expect.element(rows.nth(30)).toBeInTheDocument();
  await filter('All').click();
  await expect.element(list('Applications')).toBeVisible();
  const pending = backend.table(applications).where({ guildId: 'lanterns', status: 'pending' });
  const oldest = pending.reduce((one, other) =>
    one.submittedAt < other.submittedAt ? one : other,
  );
  backend.table(applications).update(oldest.id, { status: 'rejected' });
  await filter('Pending').click();
  await expect.element(rows.nth(29)).toBeInTheDocument();
  await expect.element(rows.nth(30)).not.toBeInTheDocument();
});

test('filter and search find, and tell what they found nothing with', async () => {
  await openInbox();
  const search = page.getByRole('searchbox', { name: 'Search applicants' });
  await filter('Waitlisted').click();
  await expect.element(list('Waitlisted').getByRole('button').first()).toHaveTextContent('#4');
  await expect.element(detail.getByRole('button', { name: 'Promote' })).toBeVisible();
  await userEvent.fill(search, 'nobody');
  await expect.element(page.getByText('No applicants match "nobody"')).toBeVisible();
  await button('Clear search').last().click();
  await userEvent.fill(search, 'šárka');
  await filter('All').click();
  await expect.element(detail).toHaveTextContent('šárka');
  await button('Clear search').click();
  await expect.element(list('Applications')).toHaveTextContent('Applications56');
  await expect.element(detail).toHaveTextContent('лисавета');
});

test('a deleted application is gone, and the newest takes its place', async () => {
  const backend = await openInbox();
  await list('Pending').getByRole('button', { name: /šárka/ }).click();
  await detail.getByRole('button', { name: 'Delete' }).click();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await expect.element(detail).toHaveTextContent('лисавета');
  expect(backend.table(applications).get('lanterns-application4')).toBeUndefined();

  const release = backend.hold('applications:hardDeleteApplication');
  await detail.getByRole('button', { name: 'Delete' }).click();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await userEvent.keyboard('{Escape}');
  await list('Pending')
    .getByRole('button', { name: /maximilian/ })
    .click();
  release();
  await expect.element(list('Pending')).not.toHaveTextContent('лисавета');
  await expect.element(detail).toHaveTextContent('maximilian');
});

test('recruitment is opened and closed, and a failure leaves it as it was', async () => {
  const backend = await openInbox();
  const toggle = page.getByRole('switch', { name: 'Accept applications' });
  await toggle.click();
  await expect.element(page.getByText('Not accepting applications')).toBeVisible();
  await expect.element(toggle).toBeEnabled();
  expect(backend.table(recruitment).get('lanterns')?.enabled).toBe(false);
  const mend = backend.fail('guilds:getSettings');
  await expect.element(page.getByText("Couldn't load the recruitment switch")).toBeVisible();
  await expect.element(toggle).not.toBeInTheDocument();
  mend();
  backend.fail('guilds:setRecruitmentEnabled', new ConvexError({ message: 'Not today.' }));
  await toggle.click();
  await expect.element(page.getByText('Not today.')).toBeVisible();
  await expect.element(toggle).not.toBeChecked();

  backend.table(recruitment).update('lanterns', { module: false });
  await expect.element(page.getByText('Recruitment is turned off')).toBeVisible();
  await expect.element(detail.getByRole('button', { name: 'Approve' })).not.toBeInTheDocument();
  await expect.element(detail.getByRole('textbox')).not.toBeInTheDocument();
});

test('whoever is no officer is told so, and nothing else', async () => {
  const refusal = new ConvexError({ code: 'FORBIDDEN', message: 'Ask an officer.' });
  await openInbox((backend) => void backend.fail(PAGE, refusal));
  await expect.element(page.getByText('Applications are for officers')).toBeVisible();
  await expect.element(page.getByText('Ask an officer.')).toBeVisible();
  await expect.element(filter('All')).not.toBeInTheDocument();
});
