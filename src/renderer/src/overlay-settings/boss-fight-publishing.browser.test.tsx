import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { BossFightPublishingSetting } from './boss-fight-publishing';

test('a lost connection says so, and one change at a time is sent', async () => {
  const backend = openPageBackend();
  await render(backend.around(<BossFightPublishingSetting />));
  const control = page.getByRole('switch', { name: 'Publish boss fights' });
  await expect.element(control).toBeChecked();

  const reconnect = backend.disconnect();
  await control.click();
  await expect.element(page.getByText(/^You were offline/)).toBeVisible();
  await expect.element(control).toBeChecked();
  reconnect();
  expect(backend.sent).toEqual([]);

  const save = backend.hold('userPreferences:update');
  await control.click();
  await expect.element(control).not.toBeChecked();
  await control.click();
  expect(backend.sent).toMatchObject([{ args: { publishBossFights: false } }]);
  save();
  await expect.element(page.getByText(/^Fights stay on this PC/)).toBeVisible();
});

test('without the preferences there is no setting', async () => {
  const backend = openPageBackend();
  backend.fail('userPreferences:preferences');
  const { container } = await render(backend.around(<BossFightPublishingSetting />));
  await expect.poll(() => container.innerHTML).toBe('');
});
