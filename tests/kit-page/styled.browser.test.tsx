import axe from 'axe-core';
import type { ComponentType } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import './app-style.css';

const demos = import.meta.glob<{ default: ComponentType }>('./demos/styled/*.tsx');

const LEVELS = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];

test.each(Object.entries(demos))('%s can be read and used by everyone', async (_path, read) => {
  const { default: Demo } = await read();
  const { container } = await render(<Demo />);
  const { violations } = await axe.run(container, { runOnly: LEVELS });
  expect(violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))).toEqual(
    [],
  );
});
