import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { UsageNotice } from './usage-notice';
import { headline, WhatsNewNotice } from './whats-new-notice';

vi.mock('./release-notes.md?raw', () => ({
  default:
    '### New in 2.1.3\n- A repair.\n### New in 2.1.0\n- Is it faster? Yes, `twice`.\n### New in 2.0.0',
}));

beforeEach(() => localStorage.clear());

const button = (name: string) => page.getByRole('button', { name });

test('what is new is told once to each account, for each release that is not a repair', async () => {
  const onOpenNotes = vi.fn();
  const notice = (userId: string | null, version: string) => (
    <WhatsNewNotice key={`${userId} ${version}`} {...{ userId, version, onOpenNotes }} />
  );
  const { rerender, container } = await render(notice('ada', '2.1.0'));
  await expect.element(page.getByText('New in Brevane 2.1.0')).toBeVisible();
  await expect.element(page.getByText('Is it faster?', { exact: true })).toBeVisible();
  await button("See what's new").click();
  expect(onOpenNotes).toHaveBeenCalledOnce();
  expect(container).toBeEmptyDOMElement();

  for (const [userId, version] of [
    ['ada', '2.1.0'],
    ['ben', '2.1.3'],
    ['ben', '2.0.0'],
    ['ben', '9.9.0'],
    [null, '2.1.0'],
  ] as const) {
    await rerender(notice(userId, version));
    expect(container).toBeEmptyDOMElement();
  }
  await rerender(notice('ben', '2.1.0'));
  await expect.element(page.getByText('New in Brevane 2.1.0')).toBeVisible();
});

test.each([
  ['Version 1.2 is here! Enjoy.', 'Version 1.2 is here!'],
  ['... and more', '...'],
  ['. A stray mark. More.', '. A stray mark.'],
  ['No mark at all', 'No mark at all'],
])('the headline of "%s"', (change, expected) => {
  expect(headline(change)).toBe(expected);
});

test('the usage notice is acknowledged before it leads to the settings', async () => {
  const getUsageSharing = vi.fn(async () => true);
  vi.stubGlobal('bvVantor', { getUsageSharing });
  const cache = new QueryClient();
  const notice = () => (
    <QueryClientProvider client={cache}>
      <UsageNotice userId="ada" onOpenSettings={onOpenSettings} />
    </QueryClientProvider>
  );
  const onOpenSettings = vi.fn(() => {
    expect(localStorage.getItem('bv-vantor:usage-notice:v1:ada')).toBe('done');
  });
  const first = await render(notice());
  await button('Turn it off in Settings').click();
  expect(onOpenSettings).toHaveReturned();
  expect(first.container).toBeEmptyDOMElement();
  const second = await render(notice());
  expect(second.container).toBeEmptyDOMElement();

  // Who has turned sharing off isn't told that it is on.
  localStorage.clear();
  getUsageSharing.mockResolvedValue(false);
  cache.clear();
  const third = await render(notice());
  await expect.element(third.container).toBeEmptyDOMElement();
});
