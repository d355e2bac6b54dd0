import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ContentRow } from './content-row';
import { Section } from './section';
import './ui.css';

const top = (name: string) => page.getByText(name).element().getBoundingClientRect().top;

test.each([
  ['a wide column has two entries beside each other', 900, false, true],
  ['a narrow one has them below each other', 700, false, false],
  ['what is more than a list stays in its order', 900, true, false],
])('%s', async (_, width, remark, abreast) => {
  await render(
    <div style={{ width }}>
      <Section title="Members">
        <ContentRow icon={null} title="Ashgrove" />
        <ContentRow icon={null} title="Brannoch" />
        {remark && <p>Two of many</p>}
      </Section>
    </div>,
  );
  expect(top('Brannoch') === top('Ashgrove')).toBe(abreast);
});
