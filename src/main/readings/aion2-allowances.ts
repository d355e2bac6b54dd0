import { makeFunctionReference } from 'convex/server';
import { signedInClient } from '@/main/fights/backups/aion2-fight-publishing';
import {
  type AllowanceProfile,
  type AllowanceReadings,
  allowanceRereadOnly,
  mergeAllowanceReadings,
  type OwnAllowances,
} from '@/shared/readings/aion2-allowances';

const RECORD_DELAY_MS = 5000;
const RECORD_SPACING_MS = 30_000;
const CHARACTERS_MAX = 8;
/** How far ahead of this process's clock the collector's may be. */
const CLOCK_SLACK_MS = 1000;
const READING_PARTS = ['kinahToday', 'abyssPointsWeek', 'dailyMissions', 'membership'] as const;

interface Writes {
  recordCharacter: OwnAllowances;
  recordRoster: { characters: AllowanceProfile[] };
}

type Send = <Name extends keyof Writes>(
  mutation: Name,
  args: Writes[Name],
  user: string,
) => Promise<unknown>;

export interface AllowanceRecordingOptions {
  user(): string | null;
  enabled(): boolean;
  log(event: string, fields: object): void;
  url?: string;
  token?(): Promise<string | null>;
  delayMs?: number;
  spacingMs?: number;
  now?(): number;
  send?: Send;
}

interface HeldCharacter {
  user: string;
  allowances: OwnAllowances;
  /** What the backend has. */
  recorded: OwnAllowances | null;
}

const signature = (value: unknown) => JSON.stringify(value);

/** Only what was read at or after a moment, and not after another. */
export function readingsSince(
  readings: AllowanceReadings,
  since: number,
  until = Number.POSITIVE_INFINITY,
): AllowanceReadings {
  const recent = ({ readAt }: { readAt: number }) => readAt >= since && readAt <= until;
  const tickets = readings.tickets?.filter(recent);
  const daevaPass = readings.daevaPass?.filter(recent);
  const shopPurchases = readings.shopPurchases?.filter(recent);
  const parts = READING_PARTS.filter((part) => readings[part] && recent(readings[part]));
  return {
    ...(tickets?.length && { tickets }),
    ...(daevaPass?.length && { daevaPass }),
    ...(shopPurchases?.length && { shopPurchases }),
    ...Object.fromEntries(parts.map((part) => [part, readings[part]])),
  };
}

function isUnrecorded({ allowances, recorded }: HeldCharacter, now: number) {
  return (
    !recorded ||
    signature(allowances.profile) !== signature(recorded.profile) ||
    !allowanceRereadOnly(recorded.readings, allowances.readings, now)
  );
}

function sendingTo({ url = '', token, user, enabled }: AllowanceRecordingOptions): Send {
  return async (mutation, args, reader) => {
    const client = await signedInClient({
      url,
      token: token ?? (async () => null),
      current: () => user() === reader && enabled(),
    });
    const path = `aion2Allowances/board:${mutation}`;
    await client.mutation(makeFunctionReference<'mutation'>(path), args);
  };
}

/** Keeps the account's allowance board up to date with what the game shows of its characters. */
export function installAllowanceRecording(options: AllowanceRecordingOptions) {
  const { user, enabled, log, send = sendingTo(options), now = Date.now } = options;
  const { delayMs = RECORD_DELAY_MS, spacingMs = RECORD_SPACING_MS } = options;
  /** The one that was updated longest ago comes first. */
  const characters = new Map<string, HeldCharacter>();
  let roster: { user: string; characters: AllowanceProfile[] } | null = null;
  let sentRoster: string | null = null;
  let session: { user: string; since: number } | null = null;
  let timer: NodeJS.Timeout | null = null;
  let lastWriteAt = Number.NEGATIVE_INFINITY;
  let writing = false;
  let changedMeanwhile = false;

  function tracking() {
    if (enabled()) return true;
    characters.clear();
    roster = null;
    return false;
  }

  function forgetOthers(reader: string) {
    for (const [key, held] of characters) if (held.user !== reader) characters.delete(key);
    if (roster?.user !== reader) roster = null;
  }

  /** What was read before the sign-in may belong to whoever played then. */
  function sessionOf(reader: string) {
    const since = now();
    // A clock that is set right after the sign-in would leave out hours of readings.
    if (session?.user === reader && session.since <= since) return session;
    session = { user: reader, since };
    for (const held of characters.values()) {
      if (held.user !== reader) continue;
      const readings = readingsSince(held.allowances.readings, since);
      held.allowances = { ...held.allowances, readings };
    }
    return session;
  }

  const rosterUnsent = () => roster !== null && signature(roster) !== sentRoster;

  function schedule() {
    if (writing) {
      changedMeanwhile = true;
      return;
    }
    const time = now();
    const unrecorded =
      rosterUnsent() || [...characters.values()].some((held) => isUnrecorded(held, time));
    if (timer || !unrecorded) return;
    timer = setTimeout(
      () => {
        timer = null;
        void record();
      },
      // A clock that was set back since must not hold up the next write for hours.
      Math.max(delayMs, Math.min(spacingMs, lastWriteAt + spacingMs - time)),
    );
    timer.unref();
  }

  async function record() {
    const reader = user();
    if (reader === null || !tracking()) return;
    writing = true;
    let written = 0;
    try {
      for (const key of [...characters.keys()]) {
        const held = characters.get(key);
        if (held?.user !== reader || !isUnrecorded(held, now())) continue;
        const { allowances } = held;
        lastWriteAt = now();
        await send('recordCharacter', allowances, reader);
        const latest = characters.get(key);
        if (latest) latest.recorded = allowances;
        written += 1;
      }
      if (roster?.user === reader && rosterUnsent()) {
        const sending = signature(roster);
        lastWriteAt = now();
        await send('recordRoster', { characters: roster.characters }, reader);
        sentRoster = sending;
        written += 1;
      }
      if (written > 0) log('aion2-allowances', { written });
    } catch (error) {
      log('aion2-allowances', { written, failed: true });
      const name = error instanceof Error ? error.name : 'unknown';
      console.warn('[aion2-allowances] could not record', name);
    } finally {
      writing = false;
      if (changedMeanwhile) {
        changedMeanwhile = false;
        schedule();
      }
    }
  }

  return {
    character({ profile, readings }: OwnAllowances) {
      const reader = tracking() ? user() : null;
      if (reader === null) return;
      forgetOthers(reader);
      const { since } = sessionOf(reader);
      const fresh = readingsSince(readings, since);
      const key = signature([reader, profile.serverId, profile.name]);
      const held = characters.get(key);
      // What was read before the clock was set back would pass for newer.
      const known = held && readingsSince(held.allowances.readings, since, now() + CLOCK_SLACK_MS);
      if (!held && Object.keys(fresh).length === 0) return;
      characters.delete(key);
      characters.set(key, {
        user: reader,
        allowances: {
          profile: { ...held?.allowances.profile, ...profile },
          readings: known ? mergeAllowanceReadings(known, fresh) : fresh,
        },
        recorded: held?.recorded ?? null,
      });
      for (const oldest of characters.keys()) {
        if (characters.size <= CHARACTERS_MAX) break;
        characters.delete(oldest);
      }
      schedule();
    },

    roster(profiles: AllowanceProfile[]) {
      const reader = tracking() ? user() : null;
      if (reader === null) return;
      forgetOthers(reader);
      sessionOf(reader);
      roster = { user: reader, characters: profiles };
      schedule();
    },

    sessionChanged() {
      const reader = user();
      if (reader === null) {
        session = null;
      } else {
        sessionOf(reader);
        forgetOthers(reader);
      }
      schedule();
    },

    dispose() {
      if (timer) clearTimeout(timer);
      timer = null;
    },
  };
}
