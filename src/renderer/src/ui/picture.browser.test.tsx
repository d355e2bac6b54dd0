import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import './ui.css';
import { Picture } from './picture';

const UNREACHABLE = 'data:image/png;base64,';
const REACHABLE = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';

test('a picture that can’t be loaded keeps its place or gives it up, and never shows as broken', async () => {
  const view = (src: string) => (
    <>
      <Picture src={src} data-testid="alone" className="size-9" />
      <Picture src={src} otherwise="A chest" />
    </>
  );
  const alone = page.getByTestId('alone');
  const { rerender } = await render(view(UNREACHABLE));
  await expect.element(page.getByText('A chest')).toBeVisible();
  await expect.element(alone).not.toBeVisible();
  // `size-9` is 9 × 4 = 36 px: the hidden image still takes its room.
  expect(alone.element().clientWidth).toBe(36);
  // The failure is remembered by its source, so another source is tried afresh.
  await rerender(view(REACHABLE));
  await expect.element(alone).toBeVisible();
  await expect.element(page.getByText('A chest')).not.toBeInTheDocument();
});
