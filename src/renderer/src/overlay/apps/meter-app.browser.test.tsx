import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { meterHudStatus } from '@/shared/fights/meter-hud-status';
import type { AccountSession } from '@/shared/sign-in';
import { recordStatuses } from '../../../../../tests/support/live-meter';
import { openOverlayBridge, SHOWN_STATUS } from '../../../../../tests/support/overlay-bridge';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import '../overlay.css';
import { backendClient } from '../../backend/page-clients';
import { MeterWidgetApp } from './meter-app';
import { ToolbarWidgetApp } from './toolbar-app';

const DETACHED = { ...SHOWN_STATUS, meterDetachedFromPanel: true };
const MIRA = { signedIn: true, userId: 'mira' } as AccountSession;

test('a docked meter shows by itself while the toolbar can’t hold it', async () => {
  localStorage.setItem('bv-overlay:toolbar-appearance', '{"meterDock":"docked"}');
  vi.spyOn(backendClient, 'setAuth').mockReturnValue();
  const [fight] = recordStatuses({ from: 60_000, until: 60_001 });
  const { push } = openOverlayBridge({
    getKnownSession: async () => MIRA,
    getAuthSession: async () => MIRA,
    getAion2Meter: async () => meterHudStatus(fight!),
    getStatus: async () => DETACHED,
  });
  const { around } = openPageBackend();
  const meter = page.getByRole('region', { name: 'AION 2 damage meter' });
  const own = await render(around(<MeterWidgetApp />));
  await expect.element(meter).toBeVisible();
  push('onStatus', SHOWN_STATUS);
  await expect.element(meter).not.toBeInTheDocument();
  await own.unmount();
  await render(around(<ToolbarWidgetApp />));
  await expect.element(page.getByRole('button', { name: 'Expand' })).toBeVisible();
  expect(meter.query()).toBeNull();
  push('onStatus', SHOWN_STATUS);
  await expect.element(meter).toBeVisible();
});
