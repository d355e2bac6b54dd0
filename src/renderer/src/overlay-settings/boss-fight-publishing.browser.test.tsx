import { ConvexProvider, type ConvexReactClient } from 'convex/react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BossFightPublishingSetting } from './boss-fight-publishing';

/** A backend client that answers the preferences with what `read` gives. */
function show(read: () => object | undefined, mutation = vi.fn()) {
  const watchQuery = () => ({
    onUpdate: () => () => {},
    localQueryResult: read,
    journal: () => undefined,
  });
  const client = { watchQuery, mutation } as unknown as ConvexReactClient;
  return render(
    <ConvexProvider client={client}>
      <BossFightPublishingSetting />
    </ConvexProvider>,
  );
}

test('one change at a time is sent, and a failed one says so', async () => {
  let fail = (_error: Error) => {};
  const mutation = vi.fn(
    () =>
      new Promise((_resolve, reject) => {
        fail = reject;
      }),
  );
  await show(() => ({ publishBossFights: true }), mutation);
  const control = page.getByRole('switch', { name: 'Publish boss fights' });
  await control.click();
  await control.click();
  expect(mutation).toHaveBeenCalledOnce();
  expect(mutation).toHaveBeenCalledWith(
    expect.anything(),
    { publishBossFights: false },
    expect.anything(),
  );
  fail(new Error('offline'));
  await expect.element(page.getByText('Could not change this setting. Try again.')).toBeVisible();
  await expect.element(control).toBeChecked();
  await control.click();
  expect(mutation).toHaveBeenCalledTimes(2);
});

test.each([
  ['not known yet', () => undefined],
  ['without the field', () => ({})],
  [
    'refused',
    () => {
      throw new Error('no session');
    },
  ],
])('preferences that are %s hide the setting', async (_state, read) => {
  const { container } = await show(read);
  expect(container.innerHTML).toBe('');
});
