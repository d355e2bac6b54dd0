import { rm } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { json, named, only, or } from '@/shared/readers';
import { isRecord } from '@/shared/value-rules';
import { readSideFile } from './fight-side-files';
import { interruptedFight } from './stored-fight';

const CHECKPOINT_AFTER_MS = 15_000;
const CHECKPOINT_EVERY_MS = 30_000;

const keptCheckpoints = named('running fights', json(or(only(isRecord), {})));

export type Scope = StoredCombat['scope'];
type CheckpointMark = Pick<EncounterSnapshot, 'firstHitAt' | 'elapsedMs'>;

interface RunningFightsOptions {
  path: string;
  /** Saves the fights that the last process didn't see the end of. */
  save(fights: StoredCombat[]): Promise<void>;
  /** The source keys of all saved fights. */
  savedKeys(): Promise<string[]>;
  notice(text: string): void;
}

/** Notes running fights from time to time, in case the app doesn't live to see their end. */
export function runningFights({ path, save, savedKeys, notice }: RunningFightsOptions) {
  const marks = new Map<Scope, CheckpointMark>();
  /** As the file has them. */
  const noted = new Map<Scope, { sourceKey: string; text: string }>();
  let restored = false;

  function isDue(scope: Scope, { state, inspection, elapsedMs, firstHitAt }: EncounterSnapshot) {
    if (state !== 'active' || inspection || !(elapsedMs >= CHECKPOINT_AFTER_MS)) return false;
    const last = marks.get(scope);
    return last?.firstHitAt !== firstHitAt || elapsedMs - last.elapsedMs >= CHECKPOINT_EVERY_MS;
  }

  async function write() {
    if (noted.size === 0) return rm(path, { force: true });
    await replaceFile(path, `{${[...noted].map(([scope, { text }]) => `"${scope}":${text}`)}}`);
  }

  async function saveInterrupted(checkpoints: unknown[]) {
    const keys: unknown[] = await savedKeys();
    const unsaved = checkpoints.filter((one) => isRecord(one) && !keys.includes(one.sourceKey));
    await save(unsaved.flatMap((checkpoint) => interruptedFight(checkpoint) ?? []));
  }

  /** Saves what the last process left of its running fights; true once that is done. */
  async function restore(): Promise<boolean> {
    if (restored) return true;
    try {
      const { own, party } = keptCheckpoints(await readSideFile(path));
      if (own !== undefined || party !== undefined) {
        await saveInterrupted([own, party]);
        await rm(path, { force: true });
      }
      restored = true;
    } catch (error) {
      console.warn('[aion2-history] could not restore a fight', error);
      notice(
        'A fight cut short when the app closed could not be restored. It is tried again later.',
      );
    }
    return restored;
  }

  /** Forgets the note of a fight that is over. */
  async function drop(scope: Scope) {
    if (!(await restore()) || !noted.delete(scope)) return;
    // The next start recognises a note that stays behind by its fight.
    await write().catch((error) => {
      console.warn('[aion2-history] could not drop a checkpoint', error);
    });
  }

  return {
    restore,

    /**
     * The fight that a reading makes, when it is time to note it. Nothing else is due before it is
     * written, or `missed`.
     */
    due(
      scope: Scope,
      reading: EncounterSnapshot | PartyEncounter,
      build: () => StoredCombat | null,
    ) {
      const fight = isDue(scope, reading) ? build() : null;
      if (!fight || !isDue(scope, fight.snapshot)) return null;
      const { firstHitAt, elapsedMs } = fight.snapshot;
      const mark = { firstHitAt, elapsedMs };
      marks.set(scope, mark);
      return {
        async write() {
          if (!(await restore())) return this.missed();
          noted.set(scope, { sourceKey: fight.sourceKey, text: JSON.stringify(fight) });
          await write();
        },
        missed() {
          if (marks.get(scope) === mark) marks.delete(scope);
        },
      };
    },

    /** The next reading of this scope is another fight's. */
    ended: (scope: Scope) => void marks.delete(scope),

    drop,

    /** A note outlives a fight that could not be saved, and the next start would bring it back. */
    async dropDeleted(keys: readonly string[]) {
      for (const [scope, { sourceKey }] of noted) if (keys.includes(sourceKey)) await drop(scope);
    },
  };
}
