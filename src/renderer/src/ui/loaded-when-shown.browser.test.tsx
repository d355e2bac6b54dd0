import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ScreenErrorBoundary } from '../main-window/screen-error-boundary';
import { loadedWhenShown, PlaceholderContext } from './loaded-when-shown';

function Greeting({ name }: { name: string }) {
  return <p>Hello {name}</p>;
}

test('a component that could not be loaded is loaded anew, and then there at once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const load = vi.fn(async () => Greeting).mockRejectedValueOnce(new Error('Not found'));
  const Late = loadedWhenShown(load);
  const shown = (
    <ScreenErrorBoundary>
      <PlaceholderContext value="On its way">
        <Late name="Mira" />
      </PlaceholderContext>
    </ScreenErrorBoundary>
  );
  const first = await render(shown);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(page.getByText('Hello Mira')).toBeVisible();

  await first.unmount();
  const { container } = await render(shown);
  expect(container.textContent).toBe('Hello Mira');
  expect(load).toHaveBeenCalledTimes(2);
});
