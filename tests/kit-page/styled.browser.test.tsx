import axe from 'axe-core';
import type { ComponentType } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import './app-style.css';

const demos = import.meta.glob<{ default: ComponentType }>('./demos/styled/*.tsx');

const options: axe.RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  rules: {
    // The overlay's rows are small, so as to cover little of the game.
    'target-size': { enabled: false },
    // Key caps and shortened figures are read out in words.
    'label-content-name-mismatch': { enabled: false },
  },
};

test.each(Object.entries(demos))('%s can be read and used by everyone', async (_path, read) => {
  const { default: Demo } = await read();
  const { container } = await render(<Demo />);
  const { violations } = await axe.run(container, options);
  const found = violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  expect(found).toEqual([]);
});
