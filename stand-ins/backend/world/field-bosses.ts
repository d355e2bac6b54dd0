import { AION_SERVER } from './characters';
import { defineTable, type Entry } from './store';
import { MINUTE } from './time';

/** What players of a server saw of a field boss: its death, or the respawn time on the map. */
export interface BossSighting extends Entry {
  serverId: number;
  bossCode: number;
  killedAt: number | null;
  respawnAt: number | null;
  seenAt: number;
}

export const bossSightings = defineTable<BossSighting>('bossSightings', ({ now }) => {
  const killed = (bossCode: number, minutesAgo: number): BossSighting => ({
    id: `${AION_SERVER}-${bossCode}`,
    serverId: AION_SERVER,
    bossCode,
    killedAt: now - minutesAgo * MINUTE,
    respawnAt: null,
    seenAt: now - minutesAgo * MINUTE,
  });
  return [killed(2100050, 22), killed(2100003, 4), killed(2100141, 41), killed(2100079, 70)];
});
