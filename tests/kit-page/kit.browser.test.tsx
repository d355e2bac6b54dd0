import axe from 'axe-core';
import { type ComponentType, StrictMode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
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

test.each(Object.entries(demos))(
  '%s can be used by everyone, open and closed',
  async (_path, read) => {
    await page.viewport(1000, 700);
    const { default: Demo } = await read();
    const { container } = await render(<Demo />, { wrapper: StrictMode });
    await userEvent.keyboard('{Escape}');
    await expect.poll(still).toBe(true);
    expect(await violations()).toEqual([]);

    const triggers = [
      ...container.querySelectorAll<HTMLElement>('[aria-haspopup], [role=combobox]'),
    ];
    for (const trigger of triggers) {
      if (trigger.matches('[aria-disabled=true], :disabled, [data-disabled]')) continue;
      trigger.focus();
      await userEvent.keyboard(trigger.matches('[role=combobox]') ? '{ArrowDown}' : '{Enter}');
      await expect.poll(still).toBe(true);
      expect(await violations()).toEqual([]);
      await userEvent.keyboard('{Escape}');
      await expect.poll(still).toBe(true);
    }
  },
);
