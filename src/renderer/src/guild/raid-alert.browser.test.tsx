import { raidAlerts, sentRaidAlerts } from 'stand-ins/backend/world/alerts';
import { memberships, ranks } from 'stand-ins/backend/world/guilds';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openPageBackend } from '../../../../tests/support/page-backend';
import '../ui/ui.css';
import { GuildRaidAlert } from './raid-alert-button';

const GUILD = 'lanterns';

async function show(settings: object = {}) {
  const backend = openPageBackend();
  backend.table(raidAlerts).update(GUILD, settings);
  await render(backend.around(<GuildRaidAlert guildId={GUILD} viewerId="mira" />));
  return backend;
}

const button = page.getByRole('button', { name: /^Raid alert/ });
const dialog = page.getByRole('dialog');
const send = dialog.getByRole('button', { name: 'Send raid alert' });

test('an alert goes out once, with what was typed', async () => {
  const backend = await show({ roleNames: ['Raiders', 'Tanks'] });
  await button.click();
  await expect
    .element(dialog)
    .toHaveTextContent('Posts in #raid-calls · Pings @Raiders and @Tanks · DMs 39 members');
  const mend = backend.fail('raidAlerts/alerts:send');
  await userEvent.fill(dialog.getByRole('textbox', { name: /Location/ }), '  North base ');
  await userEvent.keyboard('{Enter}');
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent("Couldn't send the raid alert.");
  mend();
  await send.click();
  await expect.element(dialog).toHaveTextContent('Sending raid alert.');
  await dialog.getByRole('button', { name: 'Close' }).last().click();
  await expect.element(button).toHaveTextContent('Raid alert · 15m left');

  const [first, second] = backend.sent.map(({ args }) => args);
  expect(second).toEqual(first);
  expect(backend.table(sentRaidAlerts).all()).toMatchObject([
    { location: 'North base', note: null },
  ]);

  await button.click();
  await expect
    .element(dialog)
    .toHaveTextContent('You sent one just now. Wait 15m to send another.');
  await expect.element(send).toBeDisabled();
});

test('an alert without a connection goes out neither now nor later', async () => {
  const backend = await show();
  await button.click();
  await expect.element(send).toBeEnabled();
  const reconnect = backend.disconnect();
  await send.click();
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent("Couldn't send the raid alert. Try again.");
  reconnect();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(button).toHaveTextContent(/^Raid alert$/);
  expect(backend.sent).toEqual([]);
});

test('changed settings have to be reviewed first', async () => {
  const backend = await show();
  await button.click();
  await expect.element(send).toBeEnabled();
  backend.table(raidAlerts).update(GUILD, { version: '2', channelName: 'elsewhere' });
  await expect.element(dialog).toHaveTextContent('Raid alert settings changed.');
  await expect.element(send).toBeDisabled();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await button.click();
  await expect.element(dialog).toHaveTextContent('Posts in #elsewhere');
});

test('a delivery that went wrong is marked', async () => {
  const channel = { status: 'failed' };
  const lastAlert = {
    sentAt: Date.now(),
    sentBy: 'x',
    senderName: 'Pip',
    outcome: '',
    version: '1',
    channel,
  };
  await show({ lastAlert });
  await expect.element(button).toHaveTextContent('The last raid alert had a delivery problem');
  await button.click();
  await expect
    .element(dialog)
    .toHaveTextContent("Couldn't post the last raid alert in #raid-calls.");
  await expect.element(send).toBeEnabled();
});

test('an alert that would reach nobody stays here, unless nobody can tell any more', async () => {
  const backend = await show({ channelName: null });
  const guild = backend.table(memberships);
  for (const { id } of guild.where({ guildId: GUILD })) {
    if (id !== 'lanterns-aion0') guild.remove(id);
  }
  await button.click();
  await expect.element(dialog).toHaveTextContent('No members to DM');
  await expect.element(send).toBeDisabled();
  backend.fail('raidAlerts/alerts:audience');
  await expect.element(dialog).toHaveTextContent('DMs eligible members');
  await expect.element(send).toBeEnabled();
});

test('the button goes with the right to send alerts', async () => {
  const backend = await show();
  await expect.element(button).toBeVisible();
  for (const { id, permissions } of backend.table(ranks).all()) {
    const rest = permissions.filter((permission) => permission !== 'send_raid_alerts');
    backend.table(ranks).update(id, { permissions: rest });
  }
  await expect.element(button).not.toBeInTheDocument();
});
