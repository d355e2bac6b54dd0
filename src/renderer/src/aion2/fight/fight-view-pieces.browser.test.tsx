import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CodeIcon } from './code-icon';
import { Rail } from './fight-view-pieces';

const OPTIONS = ['one', 'two', 'three'].map((value) => ({ value, label: value }));

function ThreeOptions() {
  const [value, setValue] = useState('one');
  return <Rail label="Ranking" value={value} options={OPTIONS} onChange={setValue} />;
}

test('the keyboard enters a rail at its choice and goes round', async () => {
  await render(
    <>
      <button type="button">Before</button>
      <ThreeOptions />
    </>,
  );
  await userEvent.click(page.getByRole('button'));
  await userEvent.tab();
  for (const [key, chosen] of [
    ['ArrowLeft', 'three'],
    ['ArrowDown', 'one'],
    ['End', 'three'],
    ['Home', 'one'],
    ['ArrowRight', 'two'],
  ]) {
    await userEvent.keyboard(`{${key}}`);
    const radio = page.getByRole('radio', { name: chosen });
    await expect.element(radio).toBeChecked();
    await expect.element(radio).toHaveFocus();
  }
  await userEvent.tab({ shift: true });
  await userEvent.tab();
  await expect.element(page.getByRole('radio', { name: 'two' })).toHaveFocus();
});

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

test('a picture that fails gives way until there is another', async () => {
  const icon = (address: string) => <CodeIcon label={{ icon: address, basicAttack: true }} />;
  const { container, rerender } = await render(icon('data:image/png,broken'));
  await expect.poll(() => container.querySelector('svg')).not.toBeNull();
  await rerender(icon(PIXEL));
  expect(container.querySelector('img')?.src).toBe(PIXEL);
});
