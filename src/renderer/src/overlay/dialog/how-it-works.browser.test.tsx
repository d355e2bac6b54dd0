import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Credits, Licenses } from './how-it-works';
import { mitLicense, type OpenSourceCredit } from './open-source-credits';

const credit: OpenSourceCredit = {
  name: 'Old abacus',
  license: 'MIT',
  used: 'How it carries',
  linkId: 'credit-quillon',
  source: 'By its maker.',
  revisions: ['a1', 'b2'],
};

test('credits tell which revisions were read, and lead to the source', async () => {
  const bridge = { openLink: vi.fn(async () => {}), openInApp: vi.fn() };
  const single: OpenSourceCredit = {
    ...credit,
    name: 'New abacus',
    linkId: 'credit-corvel',
    revisions: ['c3'],
  };
  await render(<Credits credits={[credit, single]} bridge={bridge} />);
  const link = (name: string) =>
    page.getByRole('link', { name: `${name} on GitHub (opens in your browser)` });
  await expect.element(link('Old abacus')).toHaveAccessibleDescription(/Revisions a1, b2$/);
  await expect.element(link('New abacus')).toHaveAccessibleDescription(/Revision c3$/);
  await link('New abacus').click();
  expect(bridge.openLink).toHaveBeenCalledExactlyOnceWith('credit-corvel');
});

test('license texts show on demand', async () => {
  const notices = ['Ada', 'Blaise'].map((holder) => ({
    holder,
    covers: 'Covers an abacus.',
    text: mitLicense(holder),
  }));
  await render(<Licenses notices={notices} />);
  const texts = page.getByRole('region', { name: 'License texts' });
  await expect.element(texts).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Licenses 2 MIT notices', expanded: false }).click();
  await expect.element(texts).toHaveTextContent(/Copyright \(c\) 2026 Ada.*MIT License · Blaise/);
});
