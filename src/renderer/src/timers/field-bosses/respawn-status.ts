import { formatTimerDuration, localClockTime, localDayLabel } from '../event-timer-texts';
import type { FieldBossRespawn } from './field-bosses';

export interface RespawnStatus {
  text: string;
  tone: 'unknown' | 'coming' | 'up';
  /** How it is known. */
  tip?: string;
}

export function respawnStatus(
  { respawnAt, killedAt, seenAt }: FieldBossRespawn,
  now: number,
): RespawnStatus {
  if (respawnAt === null) return { text: 'not seen yet', tone: 'unknown' };
  const coming = respawnAt > now;
  const time = localClockTime(respawnAt);
  const back = `back in ${formatTimerDuration(respawnAt - now)}`;

  if (killedAt === null) {
    const map =
      seenAt === null ? 'by the in-game map' : `by your in-game map at ${localClockTime(seenAt)}`;
    return coming
      ? { text: back, tone: 'coming', tip: `Back at ${time} your time, ${map}.` }
      : { text: 'up', tone: 'up', tip: `Up since ${time}, ${map}.` };
  }
  const kill = `Killed ${localDayLabel(killedAt, now).toLowerCase()} at ${localClockTime(killedAt)}`;
  return coming
    ? { text: back, tone: 'coming', tip: `${kill}. Back around ${time} your time.` }
    : {
        text: 'should be up',
        tone: 'up',
        tip: `${kill}. Due since ${time}; nobody has reported a kill since.`,
      };
}
