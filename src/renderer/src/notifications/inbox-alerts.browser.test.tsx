import { notifications } from 'stand-ins/backend/world/notifications';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { openPageBackend } from '../../../../tests/support/page-backend';
import { ask } from '../backend/door';
import { inbox } from '../backend/functions/notifications';
import { InboxAlerts } from './inbox-alerts';

const played = vi.hoisted(() => vi.fn());
vi.mock('../ui/alert-sound', () => ({ playAlertSound: played }));

test('the system tells of what comes in, and a click on that marks it read', async () => {
  let click = (_id: string) => {};
  const bridge = {
    showSystemAlert: vi.fn(async ({ title }: { title: string }) => title !== 'Refused'),
    getOverlayStatus: async () => ({ settings: { alertSound: 'bell', alertVolume: 30 } }),
    onAlertOpened(listener: typeof click) {
      click = listener;
      return () => {};
    },
  };
  window.bvVantor = bridge as unknown as VantorBridge;
  const backend = openPageBackend();
  const table = backend.table(notifications);
  const add = (title: string, auctionId: string) =>
    table.insert({
      id: title,
      accountId: 'mira',
      category: 'loot',
      kind: 'auction_opened',
      title,
      body: 'Come along.',
      createdAt: Date.now(),
      readAt: null,
      destination: { kind: 'auction', auctionId, guildId: 'lanterns' },
      scope: { characterId: 'aion0' },
    });
  await render(backend.around(<InboxAlerts followedCharacterId="aion0" />));
  await ask(inbox.list, { paginationOpts: { numItems: 50, cursor: null } });

  add('Refused', 'a1');
  await expect.poll(() => bridge.showSystemAlert).toHaveBeenCalledOnce();
  expect(played).not.toHaveBeenCalled();
  add('Shown', 'a2');
  await expect.poll(() => played).toHaveBeenCalledWith('bell', 30);
  expect(bridge.showSystemAlert).toHaveBeenCalledTimes(2);
  expect(bridge.showSystemAlert).toHaveBeenLastCalledWith({
    notificationId: 'Shown',
    title: 'Shown',
    body: 'Come along.',
    destination: { kind: 'loot', lootKind: 'auction', id: 'a2', guildId: 'lanterns' },
  });
  click('Shown');
  await expect.poll(() => table.get('Shown')?.readAt).toEqual(expect.any(Number));
});
