import type { Account } from '@/main/account/account-session';
import { accountAccess } from '@/main/fights/backups/backup-client';
import type { Channels } from '@/main/system/handle';
import { petMap } from './aion2-pet-map';
import { pvpSharing } from './aion2-pvp-sharing';
import type { ReadingCollector, Readings } from './aion2-reading-followers';

export interface ReadingChannelServices {
  account: Account;
  collector: ReadingCollector;
  readings: Readings;
  captureSupported: boolean;
}

export function registerReadingChannels(
  { handle }: Channels,
  services: ReadingChannelServices,
): void {
  const { account, readings, captureSupported } = services;
  const { meterUser, requireSession } = account;
  const collector = captureSupported ? services.collector : null;
  function requireAccount(refusal: string) {
    if (meterUser() === null) throw new Error(refusal);
  }
  const requirePetHunting = () => requireAccount('Sign in to use pet hunting.');

  handle('aion2:own-pets', () => {
    requirePetHunting();
    return collector?.ownPets() ?? null;
  });
  handle('aion2:nearby-monsters', () => {
    requirePetHunting();
    return collector?.nearbyMonsters() ?? [];
  });
  handle('aion2:pet-map', () => {
    requirePetHunting();
    return petMap();
  });
  handle('aion2:own-timers', () => {
    requireAccount('Sign in to use buffs and cooldowns.');
    return collector?.ownTimers() ?? null;
  });
  handle('aion2:own-daevanion', () => collector?.ownDaevanion() ?? null);
  handle('aion2:field-boss-map', () => (meterUser() === null ? null : readings.fieldBossMap()));

  const { farming } = readings;
  const requireFarming = () => requireAccount('Sign in to use the farming tracker.');
  handle('aion2:farming', () => {
    requireFarming();
    return farming.session();
  });
  handle('aion2:farming-command', (_event, command) => {
    requireFarming();
    return farming.command(command, services.collector.knownIdentity());
  });
  handle('aion2:farming-history', () => {
    requireFarming();
    return farming.history();
  });
  handle('aion2:farming-forget', (_event, startedAt) => {
    requireFarming();
    return farming.forget(startedAt);
  });

  function openSharing() {
    requireSession();
    return pvpSharing(accountAccess(account));
  }

  handle('aion2:pvp', () => {
    requireSession();
    return readings.pvpStatus();
  });
  handle('aion2:pvp-command', (_event, command) => {
    requireSession();
    if (command === 'start') readings.pvp.start();
    else readings.pvp.finish('stopped');
    readings.checkpointPvp();
    readings.publishPvpStatus();
    return readings.pvpStatus();
  });
  handle('aion2:pvp-share', async (_event, sessionId, characterId) => {
    requireSession();
    const session = readings.pvpSessions().find(({ id }) => id === sessionId);
    if (!session) throw new Error('This session is no longer in local history.');
    return (await openSharing()).share(characterId, session);
  });
  handle('aion2:pvp-revoke', async (_event, sharedSessionId) => {
    await (await openSharing()).revoke(sharedSessionId);
  });
}
