import axe from 'axe-core';
import { type ComponentType, StrictMode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { watchListeners } from '../support/listeners';
import './style.css';

const demos = import.meta.glob<{ default: ComponentType }>('./demos/*.tsx');

const options: axe.RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
};

async function violations() {
  const { violations: found } = await axe.run(document.body, options);
  return found.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html} ${failureSummary}`),
  );
}

const still = () =>
  document.getAnimations().every(({ playState }) => playState !== 'running') || 'moving';

/** Shows each popup of a demo in turn, by keyboard. */
async function openEach(container: Element, look: () => Promise<void>) {
  const triggers = container.querySelectorAll<HTMLElement>('[aria-haspopup], [role=combobox]');
  for (const trigger of triggers) {
    if (trigger.matches('[aria-disabled=true], :disabled, [data-disabled]')) continue;
    trigger.focus();
    await userEvent.keyboard(trigger.matches('[role=combobox]') ? '{ArrowDown}' : '{Enter}');
    await expect.poll(still).toBe(true);
    await look();
    await userEvent.keyboard('{Escape}');
    await expect.poll(still).toBe(true);
  }
}

test.each(Object.entries(demos))('%s can be used by everyone', async (_path, read) => {
  await page.viewport(1000, 700);
  const { default: Demo } = await read();
  const { container } = await render(<Demo />, { wrapper: StrictMode });
  await userEvent.keyboard('{Escape}');
  await expect.poll(still).toBe(true);
  const check = async () => expect(await violations()).toEqual([]);
  await check();
  await openEach(container, check);
});

test('what is taken out of the page leaves nothing behind', async () => {
  const all = await Promise.all(Object.values(demos).map((read) => read()));
  const everything = all.map(({ default: Demo }, at) => <Demo key={at} />);
  const html = document.documentElement;
  const styles = () => [
    html.getAttribute('style') ?? '',
    document.body.getAttribute('style') ?? '',
  ];
  const before = styles();

  // The first time starts what the page keeps, like the watch over its input.
  const first = await render(everything, { wrapper: StrictMode });
  await openEach(first.container, async () => {});
  await first.unmount();

  const listeners = watchListeners();
  const second = await render(everything, { wrapper: StrictMode });
  await openEach(second.container, async () => {});
  const last = second.container.querySelector<HTMLElement>('[aria-haspopup=dialog]');
  last?.focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => document.querySelectorAll('[inert]').length).toBeGreaterThan(0);
  await second.unmount();
  expect(document.querySelectorAll('[inert], [popover], [data-slot]')).toHaveLength(0);
  expect(styles()).toEqual(before);
  expect(document.getAnimations()).toEqual([]);
  await expect.poll(listeners.left).toEqual([]);
  listeners.stop();
});
