import { join } from 'node:path';
import {
  endedFarmingSession,
  type FarmingCharacter,
  type FarmingCommand,
  type FarmingSession,
  farmingSessionAfterGains,
  type LootGain,
  pausedFarmingSession,
  resumedFarmingSession,
  startedFarmingSession,
  storedFarmingSession,
} from '@/shared/readings/farming';
import { accountFile, readingFile } from './reading-file';

const KEPT_SESSIONS = 50;

export type FarmingHistory = ReturnType<typeof farmingHistory>;

/** An account's ended sessions, newest first. */
export function farmingHistory(directory: string, owner: string) {
  const path = join(directory, accountFile('aion2-farming', owner));
  const file = readingFile(path, { tag: 'aion2-farming' });
  let held: FarmingSession[] | null = null;

  function sessions() {
    if (held) return held;
    const stored = file.load();
    const newest = Array.isArray(stored) ? stored.slice(0, KEPT_SESSIONS) : [];
    held = newest.map(storedFarmingSession).filter((session) => session !== null);
    return held;
  }

  function keep(next: FarmingSession[]) {
    held = next;
    file.save(next);
  }

  const without = (startedAt: number) =>
    sessions().filter((session) => session.startedAt !== startedAt);

  return {
    sessions,
    remember(session: FarmingSession) {
      keep([session, ...without(session.startedAt)].slice(0, KEPT_SESSIONS));
    },
    forget(startedAt: number) {
      keep(without(startedAt));
    },
  };
}

function isSameCharacter(one: FarmingCharacter, other: FarmingCharacter) {
  if (one.name !== other.name) return false;
  return one.serverId === null || other.serverId === null || one.serverId === other.serverId;
}

/** The farming session under way, of which there is one at most. */
export function farmingTracker(now = Date.now) {
  let session: FarmingSession | null = null;
  let history: FarmingHistory | null = null;

  function end() {
    if (!session) return;
    const ended = endedFarmingSession(session, now());
    session = null;
    if (ended.items.length > 0) history?.remember(ended);
  }

  return {
    end,
    session: () => session,
    history: () => history?.sessions() ?? [],
    forget(startedAt: number) {
      history?.forget(startedAt);
      return history?.sessions() ?? [];
    },
    keepHistory(next: FarmingHistory | null) {
      end();
      history = next;
    },

    command(command: FarmingCommand, character: FarmingCharacter | null): FarmingSession | null {
      if (command === 'start' || command === 'end') end();
      if (command === 'start') {
        const { name, serverId } = character ?? {};
        const farmer = name === undefined ? null : { name, serverId: serverId ?? null };
        session = startedFarmingSession(farmer, now());
      } else if (command === 'pause') {
        session &&= pausedFarmingSession(session, now());
      } else if (command === 'resume') {
        session &&= resumedFarmingSession(session, now());
      }
      return session;
    },

    loot(gains: LootGain[]) {
      if (!session) return;
      const { clock } = session;
      // After the system's clock was set back, nothing would count until it has caught up.
      if (clock.state === 'running' && clock.since > now()) {
        session = { ...session, clock: { ...clock, since: gains[0]?.gainedAt ?? now() } };
      }
      session = farmingSessionAfterGains(session, gains);
    },

    characterSeen({ name, serverId }: FarmingCharacter) {
      if (!session) return;
      if (!session.character) session = { ...session, character: { name, serverId } };
      else if (!isSameCharacter(session.character, { name, serverId })) end();
    },
  };
}
