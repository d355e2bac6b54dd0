import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { MeterSetup } from '@/shared/capture/meter-setup';
import { EMPTY_DASHBOARD } from '../../../../../tests/support/dashboard';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { HomePage } from './home-page';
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

const waiting = page.getByRole('region', { name: 'Needs your response' });
const top = () => waiting.element().getBoundingClientRect().top;

/** Where the page has it when it appears. */
function firstTop() {
  return new Promise<number>((resolve) => {
    const observer = new MutationObserver(() => {
      if (!waiting.query()) return;
      observer.disconnect();
      resolve(top());
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
}

test('the first home page has its notices from the start, and stays where it is', async () => {
  const before = firstTop();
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
  await expect.element(page.getByText('Brevane shares how the app is used')).toBeVisible();
  await expect.element(page.getByText('New in Brevane 1.0.0')).toBeVisible();
  await expect.element(page.getByText(/^Damage tracking needs/).first()).toBeVisible();
  expect(top()).toBe(await before);
});

test('a notice with buttons has its full height at once', async () => {
  const before = firstTop();
  const nothing = () => {};
  await render(
    <HomePage
      dashboard={{ ...EMPTY_DASHBOARD, pendingRolls: [{ id: '1', itemName: 'Ring', closesAt: 0 }] }}
      ahead={[]}
      features={{ damageMeter: false, allowances: false }}
      gamePresence={null}
      notices={
        <ContentRow icon="!" title="Find your game folder">
          <Button>Choose folder</Button>
        </ContentRow>
      }
      onOpenActivity={nothing}
      onOpenLoot={nothing}
      onOpenPlace={nothing}
      onOpenCharacterSheet={nothing}
    />,
  );
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect(top()).toBe(await before);
});
