import { either, list, number, type Read, record } from '@/shared/readers';
import { question } from '../door';

/** What players of a server have reported: the time that the game's map shows, or a kill. */
const report = either(
  record({ bossCode: number, respawnAt: number }),
  record({ bossCode: number, killedAt: number }),
);
export type SharedFieldBossReport = Read<typeof report>;

export const fieldBosses = {
  reports: question<{ serverId: number; bossCodes: number[] }>(
    'aion2FieldBosses/respawns:serverRespawns',
  ).answers(list(report)),
};
