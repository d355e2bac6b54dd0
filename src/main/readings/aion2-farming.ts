import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { accountFile } from '@/main/system/sha256';
import { stopwatch } from '@/shared/clock';
import { isSameCharacter } from '@/shared/fights/aion2-party-meter';
import { list, named } from '@/shared/readers';
import {
  endedFarmingSession,
  type FarmingCharacter,
  type FarmingCommand,
  type FarmingSession,
  farmingSession,
  farmingSessionAfterGains,
  type LootGain,
  pausedFarmingSession,
  resumedFarmingSession,
  startedFarmingSession,
} from '@/shared/readings/farming';

const KEPT_SESSIONS = 50;
const CHECKPOINT_MS = 5000;

export type FarmingHistory = ReturnType<typeof farmingHistory>;

/** An account's sessions, newest first. The one under way is in there as if it had ended by now. */
export function farmingHistory(directory: string, owner: string) {
  const { current, change } = keptFile(
    () => join(directory, accountFile('aion2-farming', owner)),
    named('farming sessions', list<FarmingSession>(farmingSession, KEPT_SESSIONS)),
    { failure: '[aion2-farming] could not save', gapMs: CHECKPOINT_MS },
  );
  const without = (sessions: FarmingSession[], startedAt: number) =>
    sessions.filter((session) => session.startedAt !== startedAt);

  return {
    sessions: current,
    remember(session: FarmingSession, atOnce = false) {
      change(
        (sessions) => [session, ...without(sessions, session.startedAt)].slice(0, KEPT_SESSIONS),
        atOnce,
      );
    },
    forget(startedAt: number) {
      change((sessions) => without(sessions, startedAt), true);
    },
  };
}

/** The farming session under way, of which there is one at most. */
export function farmingTracker() {
  let session: FarmingSession | null = null;
  let history: FarmingHistory | null = null;
  /** Runs since the session was started or resumed last. */
  let running = stopwatch();

  /** The session by the system's clock as it is now, which may have been set meanwhile. */
  function current() {
    if (session?.clock.state === 'running') {
      const since = Math.floor(Date.now() - running());
      session = { ...session, clock: { ...session.clock, since } };
    }
    return session;
  }

  /** Keeps what there is so far: the app may not live to see the session's end. */
  function remember(atOnce = false) {
    const farming = current();
    if (farming && farming.items.length > 0)
      history?.remember(endedFarmingSession(farming, Date.now()), atOnce);
  }

  function end() {
    remember(true);
    session = null;
  }

  const endedSessions = () =>
    (history?.sessions() ?? []).filter(({ startedAt }) => startedAt !== session?.startedAt);

  return {
    end,
    session: current,
    history: endedSessions,
    forget(startedAt: number) {
      history?.forget(startedAt);
      return endedSessions();
    },
    keepHistory(next: FarmingHistory | null) {
      end();
      history = next;
    },

    command(command: FarmingCommand, character: FarmingCharacter | null): FarmingSession | null {
      if (command === 'start' || command === 'end') end();
      else current();
      if (command === 'start') {
        const { name, serverId } = character ?? {};
        const farmer = name === undefined ? null : { name, serverId: serverId ?? null };
        running = stopwatch();
        session = startedFarmingSession(farmer, Date.now());
      } else if (command === 'pause') {
        session &&= pausedFarmingSession(session, Date.now());
      } else if (command === 'resume' && session?.clock.state === 'paused') {
        running = stopwatch();
        session = resumedFarmingSession(session, Date.now());
      }
      return session;
    },

    loot(gains: LootGain[]) {
      const farming = current();
      session = farming && farmingSessionAfterGains(farming, gains);
      if (session !== farming) remember();
    },

    characterSeen({ name, serverId }: FarmingCharacter) {
      if (!session) return;
      const { character, items } = session;
      if (character && isSameCharacter(character, { name, serverId })) return;
      // Without loot it was started for whoever enters the world next.
      if (character && items.length > 0) end();
      else session = { ...session, character: { name, serverId } };
    },
  };
}
