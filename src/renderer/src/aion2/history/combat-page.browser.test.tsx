import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { MeterStatus } from '@/shared/aion2-meter-status';
import { playedBridge, recordStatuses } from '../../../../../tests/support/live-meter';
import { CombatPage } from './combat-page';

const onOpenSetup = vi.fn();

async function show(status: MeterStatus) {
  const { bridge, push } = playedBridge(status);
  window.bvVantor = {
    ...bridge,
    platform: 'win32',
    setAion2MeterPresent: async () => {},
    getAion2CombatCatalog: async () => ({ catalog: null, error: 'offline' }),
  } as unknown as VantorBridge;
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <CombatPage onOpenSetup={onOpenSetup} />
    </QueryClientProvider>,
  );
  return push;
}

function names() {
  const rows = page.getByRole('list', { name: 'Party ranking' }).getByRole('listitem').elements();
  return rows.map((row) => row.textContent);
}

test('ranks the party by damage, and by healing when asked to', async () => {
  const [status] = recordStatuses({ from: 60_000, until: 60_100 });
  await show(status!);
  await expect.poll(names).toHaveLength(status!.party!.members.length);
  const [best] = status!.party!.members.toSorted((a, b) => (b.damage ?? 0) - (a.damage ?? 0));
  expect(names()[0]).toContain(best!.name);
  await page.getByRole('button', { name: 'HPS' }).click();
  const [healer] = status!.party!.members.toSorted((a, b) => (b.healing ?? 0) - (a.healing ?? 0));
  await expect.poll(() => names()[0]).toContain(healer!.name);
});

test('without a fight it says what is missing and leads there', async () => {
  const [status] = recordStatuses({ until: 100 });
  const reason = 'npcap-not-running';
  const push = await show({
    ...status!,
    party: null,
    encounter: { ...status!.encounter!, state: 'unavailable', reason },
  });
  await expect.element(page.getByText('Npcap needed')).toBeVisible();
  await page.getByRole('button', { name: 'Set up' }).click();
  expect(onOpenSetup).toHaveBeenCalledOnce();
  push({ ...status!, party: null, encounter: null });
  await expect.element(page.getByText('Waiting for AION 2')).toBeVisible();
});
