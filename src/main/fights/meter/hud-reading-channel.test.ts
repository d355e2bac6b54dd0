/*
 * Sends readings from several windows through a fake channel with a hand-set clock, then compares
 * what reached the log with the three that should pass. The times are chosen around the one-second
 * gap, which is counted for each window separately.
 */
import { expect, test } from 'vitest';
import type { SenderName } from '@/shared/channels/channel';
import { testChannels } from '../../../../tests/support/channel-tester';
import { registerHudReadingChannel } from './hud-reading-channel';

const figures = { ownDamage: 1, ownDps: 1, partyDamage: 1, partyDps: 1 };
const reading = {
  meterScope: 'segment',
  shown: true,
  ...figures,
  ownElapsedMs: 5,
  partyElapsedMs: 5,
};

test('each overlay window may report one reading a second while somebody is signed in', () => {
  const channels = testChannels();
  const logged: unknown[] = [];
  let user: string | null = 'user';
  let now = 0;
  registerHudReadingChannel(channels, {
    signedIn: () => user !== null,
    log: (event, fields) => logged.push([event, now, fields.ownDamage]),
    now: () => now,
  });
  const report = (at: number, window: SenderName, ownDamage: number | string) => {
    now = at;
    channels.send(window, 'aion2:hud-reading', { ...reading, ownDamage });
  };
  report(0, 'meter', 1);
  report(300, 'hps', 2);
  report(600, 'meter', 3);
  // The handler itself never looks at a window's name, so this report has to be refused before it
  // gets there.
  report(700, 'main', 4);
  // Exactly 1000 ms after the last accepted report passes; the dropped one at 600 did not restart
  // the gap.
  report(1000, 'meter', 5);
  report(2500, 'meter', 'much');
  user = null;
  report(4000, 'meter', 6);
  expect(logged).toEqual([
    ['hud-reading', 0, 1],
    ['hud-reading', 300, 2],
    ['hud-reading', 1000, 5],
  ]);
});
