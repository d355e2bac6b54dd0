import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { MeterSetup } from '@/shared/capture/meter-setup';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import '../../ui/ui.css';

const setup: MeterSetup = { access: 'helper', supported: true, tracking: true, npcap: 'missing' };

/** Whatever else the workspace asks is never answered. */
window.bvVantor = new Proxy({} as VantorBridge, {
  get(_bridge, name: string) {
    if (name === 'platform') return 'linux';
    if (name === 'getMeterSetup') return async () => setup;
    return name.startsWith('on') ? () => () => {} : () => new Promise(() => {});
  },
});

const { PlayerWorkspace } = await import('../player-workspace');

test('the first home page has its notices from the start, and stays where it is', async () => {
  const waiting = page.getByRole('region', { name: 'Needs your response' });
  const top = () => waiting.element().getBoundingClientRect().top;
  const firstTop = new Promise<number>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!waiting.query()) return;
      observer.disconnect();
      resolve(top());
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
  const auth = { signedIn: true, userId: 'mira', displayName: 'Mira', email: null } as const;
  await render(
    openPageBackend().around(
      <PlayerWorkspace
        auth={{ ...auth, imageUrl: null, admin: false }}
        version="1.0.0"
        onSignedOut={() => {}}
      />,
    ),
  );
  const before = await firstTop;
  await expect.element(page.getByText('Brevane shares how the app is used')).toBeVisible();
  await expect.element(page.getByText('New in Brevane 1.0.0')).toBeVisible();
  await expect.element(page.getByText(/^Damage tracking needs/).first()).toBeVisible();
  expect(top()).toBe(before);
});
