import { join } from 'node:path';
import { type PvpSession, pvpSession } from '@/shared/readings/aion2-pvp';
import { isRecord } from '@/shared/value-rules';
import { accountFile, readingFile } from './reading-file';

const KEPT_SESSIONS = 50;
const CHECKPOINT_MS = 5000;

export type PvpHistory = ReturnType<typeof pvpHistory>;

function withFirst(session: PvpSession, others: PvpSession[]) {
  return [session, ...others.filter(({ id }) => id !== session.id)].slice(0, KEPT_SESSIONS);
}

/** An account's finished sessions, newest first, with the open one as it stood last. */
export function pvpHistory(directory: string, owner: string, now = () => performance.now()) {
  const path = join(directory, accountFile('aion2-pvp', owner));
  const file = readingFile(path, { tag: 'aion2-pvp', what: 'session history' });
  let written: { current: PvpSession | null; at: number } = {
    current: null,
    at: Number.NEGATIVE_INFINITY,
  };

  function write(current: PvpSession | null) {
    if (file.save({ sessions, current })) written = { current, at: now() };
  }

  const loaded = file.load();
  const stored = isRecord(loaded) ? loaded : {};
  let sessions = (Array.isArray(stored.sessions) ? stored.sessions : [])
    .slice(0, KEPT_SESSIONS)
    .map(pvpSession)
    .filter((session): session is PvpSession => session !== null && session.endedAt !== null);

  const interrupted = pvpSession(stored.current);
  if (interrupted && interrupted.endedAt === null) {
    // The app went down in the middle of it.
    const endedAt = interrupted.lastObservedAt;
    const finished = {
      ...interrupted,
      endedAt,
      endReason: 'capture-ended',
      partial: true,
    } as const;
    sessions = withFirst(finished, sessions);
    write(null);
  }

  return {
    sessions: () => sessions,
    remember(session: PvpSession) {
      sessions = withFirst(session, sessions);
      write(null);
    },
    /** Keeps the open session for the case that the app goes down. */
    checkpoint(current: PvpSession | null, force: boolean) {
      if (written.current === current) return;
      if (force || now() - written.at >= CHECKPOINT_MS) write(current);
    },
  };
}
