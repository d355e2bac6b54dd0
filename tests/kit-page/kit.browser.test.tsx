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

const TRIGGERS = ':is([aria-haspopup], [role=combobox]):not([aria-disabled=true], :disabled)';

async function open(trigger: HTMLElement) {
  trigger.focus();
  await userEvent.keyboard(trigger.matches('[role=combobox]') ? '{ArrowDown}' : '{Enter}');
  await expect.poll(still).toBe(true);
}

test.each(Object.entries(demos))('%s can be used by everyone', async (_path, read) => {
  await page.viewport(1000, 700);
  const { default: Demo } = await read();
  const { container } = await render(<Demo />, { wrapper: StrictMode });
  await userEvent.keyboard('{Escape}');
  await expect.poll(still).toBe(true);
  expect(await violations()).toEqual([]);
  for (const trigger of container.querySelectorAll<HTMLElement>(TRIGGERS)) {
    await open(trigger);
    expect(await violations()).toEqual([]);
    await userEvent.keyboard('{Escape}');
    await expect.poll(still).toBe(true);
  }
});

test.each(Object.entries(demos))('%s leaves nothing behind', async (_path, read) => {
  const { default: Demo } = await read();
  const styles = () =>
    [document.documentElement, document.body].map((el) => el.getAttribute('style') ?? '');
  const before = styles();

  async function use() {
    const { container, unmount } = await render(<Demo />, { wrapper: StrictMode });
    const trigger = container.querySelector<HTMLElement>(TRIGGERS);
    if (trigger) await open(trigger);
    await unmount();
  }

  // The first time starts what the page keeps, like the watch over its input.
  await use();
  const listenersLeft = watchListeners();
  await use();
  expect(document.querySelectorAll('[inert], [popover], [data-slot]')).toHaveLength(0);
  expect(styles()).toEqual(before);
  expect(document.getAnimations()).toEqual([]);
  await expect.poll(listenersLeft).toEqual([]);
});
