import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { accountFile } from '@/main/system/sha256';
import { forgiving, list, maybe, named, type Read, where } from '@/shared/readers';
import { type PvpSession, pvpVisit } from '@/shared/readings/aion2-pvp';

const KEPT_SESSIONS = 50;
const CHECKPOINT_MS = 5000;

function withFirst(session: PvpSession, others: PvpSession[]) {
  return [session, ...others.filter(({ id }) => id !== session.id)].slice(0, KEPT_SESSIONS);
}

const storedPvp = forgiving({
  sessions: list(
    where(pvpVisit, ({ endedAt }) => endedAt !== null),
    KEPT_SESSIONS,
  ),
  /** The one under way. */
  current: maybe(pvpVisit),
});
type StoredPvp = Read<typeof storedPvp>;

/** Ends the session that the app went down in the middle of. */
function withoutInterrupted(stored: StoredPvp): StoredPvp {
  const { sessions, current } = stored;
  if (!current) return stored;
  if (current.endedAt !== null) return { sessions, current: null };
  const endedAt = current.lastObservedAt;
  const finished = { ...current, endedAt, endReason: 'capture-ended', partial: true } as const;
  return { sessions: withFirst(finished, sessions), current: null };
}

/** An account's finished sessions, newest first, with the open one as it stood last. */
export function pvpHistory(directory: string, owner: string) {
  const file = keptFile(
    () => join(directory, accountFile('aion2-pvp', owner)),
    named('PvP sessions', storedPvp),
    { failure: '[aion2-pvp] could not save session history', gapMs: CHECKPOINT_MS },
  );
  file.change(withoutInterrupted);

  return {
    sessions: () => file.current().sessions,
    remember(session: PvpSession) {
      file.change(
        ({ sessions }) => ({ sessions: withFirst(session, sessions), current: null }),
        true,
      );
    },
    /** Keeps the open session for the case that the app goes down. */
    checkpoint(current: PvpSession | null, atOnce: boolean) {
      file.change(
        (kept) => (kept.current === current ? kept : { sessions: kept.sessions, current }),
        atOnce,
      );
    },
  };
}
