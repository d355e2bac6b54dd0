import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/ui.css';
import type { VantorBridge } from '@/bridge/api';
import { openCombatBridge, savedCombat } from '../../../../../tests/support/combat-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { CombatPage } from './combat-page';

test('shows the fights on this PC until the account is asked for', async () => {
  const backend = openPageBackend();
  window.bvVantor = {
    ...openCombatBridge(backend, [savedCombat(1)]).bridge,
    getMeterSetup: async () => ({
      access: 'npcap',
      supported: true,
      tracking: true,
      npcap: 'missing',
    }),
    onMeterSetup: () => () => {},
    getNpcapInstall: async () => ({ phase: 'idle' }),
    onNpcapInstall: () => () => {},
    getOverlayStatus: async () => null,
    onOverlayStatus: () => () => {},
  } as unknown as VantorBridge;
  const onOpenSetup = vi.fn();
  await render(backend.around(<CombatPage onOpenSetup={onOpenSetup} />));
  await page.getByRole('button', { name: 'Set up' }).click();
  expect(onOpenSetup).toHaveBeenCalled();
  await expect.element(page.getByRole('list', { name: 'Fights on this PC' })).toBeInTheDocument();
  await page.getByRole('tab', { name: 'Account backups' }).click();
  const backups = page.getByRole('list', { name: 'Fights in your account' });
  await expect.element(backups).toBeInTheDocument();
});
