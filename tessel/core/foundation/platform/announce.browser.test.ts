import { expect, test } from 'vitest';
import { announce } from './announce';

test('a native modal dialog hears what is announced while it is open', async () => {
  const dialog = document.body.appendChild(document.createElement('dialog'));
  const spoken = (parent: Element) =>
    parent.querySelector(':scope > [data-tessel-announcer]')?.textContent;
  announce('before');
  await expect.poll(() => spoken(document.body)).toBe('before');
  dialog.showModal();
  announce('within');
  await expect.poll(() => spoken(dialog)).toBe('within');
  dialog.close();
  announce('after');
  await expect.poll(() => spoken(document.body)).toBe('after');
  dialog.remove();
});
