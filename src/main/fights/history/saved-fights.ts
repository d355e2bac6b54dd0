import { access, rename } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import {
  combatSummary,
  type DatedFight,
  type ListedCombat,
  LOCAL_FIGHTS,
  listedCombat,
  newestFirst,
  retainedCombats,
  type StoredCombat,
} from '@/shared/fights/aion2-combat-summary';
import { type Piece, pieceFile } from './piece-file';
import { contextLine, fightLine, recentFights, removalLine } from './recent-fights';
import { readContext, supportContexts } from './support-contexts';

/** A file of changes with more lines has outgrown the history that it spares. */
const MOST_LINES = 3 * LOCAL_FIGHTS;

/** How many fights there are, and the size that their file has or will have; null until read. */
interface HistoryFootprint {
  savedFights: number | null;
  historyBytes: number | null;
}

export interface FinishedFight {
  combat: StoredCombat;
  context: DiagnosticContext | null;
}

export type SavedFight = DatedFight & Piece<ListedCombat>;

interface SavedFightsOptions {
  path: string;
  appVersion: string;
  favorites(): Promise<string[]>;
  /** Hears of damage that the player should know of. */
  notice(text: string): void;
  /** Called when the list has become another one. */
  changed(): void;
}

/** The file of a whole history, as every version of the app has written it. */
export function fightFile(
  options: Pick<Parameters<typeof pieceFile<ListedCombat>>[0], 'path' | 'setAside' | 'index'>,
  most = LOCAL_FIGHTS,
) {
  return pieceFile<ListedCombat>({
    ...options,
    form: { brackets: '[]', marker: '{"version":1,"scope":"', lead: 0 },
    most,
    label(entry) {
      const combat = combatSummary(entry);
      return combat && listedCombat(combat);
    },
    key: ({ sourceKey }) => sourceKey,
  });
}

function dated(piece: Piece<ListedCombat>): SavedFight {
  const { sourceKey, snapshot } = piece.label;
  return { ...piece, sourceKey, snapshot };
}

/**
 * All fights of one history. It lies in two files: the history itself, which every version of the
 * app reads, and what has changed since it was written.
 */
export function savedFights({ path, appVersion, favorites, notice, changed }: SavedFightsOptions) {
  const history = fightFile({
    path,
    setAside,
    index: { path: `${path}.listed`, version: appVersion },
  });
  const recent = recentFights(`${path}.recent`, setAside);
  const contexts = supportContexts(`${path}.diagnostics`);
  let footprint: HistoryFootprint = { savedFights: null, historyBytes: null };

  async function copyPath(): Promise<string> {
    for (let at = Date.now(); ; at++) {
      const copy = `${path}.corrupt-${at}`;
      if (!(await access(copy).then(() => true, unlessMissing))) return copy;
    }
  }

  async function setAside(bytes: Buffer, refused: number | 'all') {
    if (refused === 'all') {
      await rename(path, await copyPath());
      notice(
        'Your saved fight history was damaged. A copy was kept and new fights will be saved again.',
      );
    } else {
      await replaceFile(await copyPath(), [bytes]);
      const [fights, were] = refused === 1 ? ['fight', 'was'] : ['fights', 'were'];
      notice(
        `${refused} damaged ${fights} could not be read and ${were} set aside. A copy was kept.`,
      );
    }
    changed();
  }

  /** The newest first. */
  async function all(): Promise<SavedFight[]> {
    const pieces = await history.pieces();
    const { fights, removed } = await recent.changes();
    const stays = ({ label: { sourceKey } }: Piece<ListedCombat>) =>
      !removed.has(sourceKey) && !fights.has(sourceKey);
    const saved = newestFirst([...pieces.filter(stays), ...fights.values()].map(dated));
    const bytes = saved.reduce((size, { length }) => size + length + 1, 1);
    footprint = { savedFights: saved.length, historyBytes: saved.length > 0 ? bytes : 0 };
    return saved;
  }

  async function retained<Fight extends DatedFight>(fights: readonly Fight[]) {
    return fights.length > LOCAL_FIGHTS ? retainedCombats(fights, await favorites()) : fights;
  }

  async function read(sourceKey: string): Promise<StoredCombat | null | undefined> {
    const fight = (await all()).find((one) => one.sourceKey === sourceKey);
    return fight && combatSummary(JSON.parse((await fight.text()).toString()));
  }

  return {
    all,
    footprint: () => footprint,

    /** One whole fight; null when it is not here. */
    async whole(sourceKey: string): Promise<StoredCombat | null> {
      const combat = await read(sourceKey).catch((error) => {
        if (error.code) throw error;
        return null;
      });
      if (combat !== null) return combat ?? null;
      // Reading the whole file sets aside what is damaged in it.
      history.forget();
      return (await read(sourceKey)) ?? null;
    },

    async add(finished: readonly FinishedFight[]): Promise<void> {
      const saved = await all();
      const keys = new Set(saved.map(({ sourceKey }) => sourceKey));
      const added = finished.filter(
        ({ combat: { sourceKey } }) => !keys.has(sourceKey) && keys.add(sourceKey),
      );
      if (added.length === 0) return;
      const fights = [...saved, ...added.map(({ combat }) => combat)];
      const kept = new Set(await retained(newestFirst<DatedFight>(fights)));
      const lines = added.flatMap(({ combat, context }) => {
        if (!kept.has(combat)) return [];
        const fight = fightLine(combat);
        return context ? [fight, contextLine(combat.sourceKey, context)] : [fight];
      });
      const gone = saved.filter((fight) => !kept.has(fight));
      if (gone.length > 0) lines.push(removalLine(gone.map(({ sourceKey }) => sourceKey)));
      await recent.append(lines);
      changed();
    },

    async remove(fights: readonly DatedFight[]): Promise<void> {
      await recent.append([removalLine(fights.map(({ sourceKey }) => sourceKey))]);
      changed();
    },

    /** What the support log knew about the time of a fight. */
    async context(sourceKey: string): Promise<DiagnosticContext | null> {
      const { contexts: added } = await recent.changes();
      const stored = added.get(sourceKey) ?? (await contexts.find(sourceKey));
      return stored ? readContext(stored) : null;
    },

    /** Whether there is anything to merge, and so much that it can't wait. */
    async unmerged() {
      const { lines } = await recent.changes();
      return { some: lines > 0, many: lines > MOST_LINES };
    },

    /** Brings everything into the history itself. Nothing is lost if that is broken off. */
    async merge(): Promise<void> {
      const { contexts: added } = await recent.changes();
      const fights = await retained(await all());
      await contexts.write(fights, added);
      await history.write(fights);
      await recent.clear();
    },
  };
}
