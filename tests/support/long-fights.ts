import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { partyFight } from '@/main/fights/history/stored-fight';
import { accountFile, sha256 } from '@/main/system/sha256';
import { LOCAL_FIGHTS } from '@/shared/fights/aion2-combat-summary';

/** The text of a history with this many fights of the same length, the newest first. */
export function historyOf(count: number, durationMs: number, startedAt = Date.now()): string {
  const reading = sampleFight({ durationMs }).party();
  const { snapshot, ...fight } = partyFight(reading, null, null, '1.0.0')!;
  const text = JSON.stringify({ ...fight, sourceKey: 'KEY', snapshot: { ...snapshot, ...TIMES } });
  const fights = Array.from({ length: count }, (_, i) => {
    const firstHitAt = startedAt - (i + 1) * (durationMs + 60_000);
    return text
      .replace('KEY', sha256(`${i}`))
      .replace(`${TIMES.firstHitAt}`, `${firstHitAt}`)
      .replace(`${TIMES.lastHitAt}`, `${firstHitAt + reading.elapsedMs}`);
  });
  return `[${fights}]`;
}

/** Stand out in a text, to be replaced there. */
const TIMES = { firstHitAt: 111_111_111_111, lastHitAt: 222_222_222_222 };

/** As many fights as fit, each of ten minutes: the longest history that a player can have. */
export function saveLongFights(folder: string, userId: string): string {
  const path = join(folder, accountFile('aion2-combats', userId));
  writeFileSync(path, historyOf(LOCAL_FIGHTS, 600_000));
  return path;
}
