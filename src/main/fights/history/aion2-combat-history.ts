import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { accountFile } from '@/main/system/sha256';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { stopwatch } from '@/shared/clock';
import {
  type FightPublication,
  isCombatSummary,
  isSourceKey,
  type ListedCombat,
  LOCAL_FAVORITES,
  LOCAL_FIGHTS,
  listedCombat,
  newestFirst,
  type StoredCombat,
} from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { fightSideFiles } from './fight-side-files';
import { historyQueue } from './history-queue';
import { runningFights, type Scope } from './running-fights';
import { type FinishedFight, savedFights } from './saved-fights';
import { type OwnFigures, ownFight, partyFight } from './stored-fight';

/** A reading is on screen by then. Writing it down takes longer, and nobody waits for that. */
const AFTER_SHOWN_MS = 25;

/** Handing over a whole list would hold up the live meter, and the page that asked. */
const LISTED_AT_ONCE = 50;

/** Time to read a notice, in whichever window the history is open. */
const NOTICE_MS = 60_000;

const MERGE_CHECK_MS = 60_000;

/** By then a virus scanner has let go of the file. A full disk takes as many tries as it takes. */
const SAVE_AGAIN_MS = 10_000;

const NOT_SAVED = 'Combat history could not be saved. Your existing file has been kept.';
const NOT_READ = 'Your fight history could not be read. Nothing was changed.';

/** Asks the support log what it knows about the time of a fight. */
export type SupportContext = (firstHitAt: number | null) => DiagnosticContext | null | undefined;

export interface CombatHistoryOptions {
  directory: string;
  appVersion: string;
  userId: string;
  supportContext?: SupportContext;
  /** Whether a finished fight is saved at all. */
  keeps?(combat: StoredCombat): boolean;
  /** Hears of every fight that was saved. */
  kept?(combat: StoredCombat): void;
  /** A game that runs is not to wait for a long file to be written. */
  gameRuns?(): boolean;
}

/** Puts a sentence for the player in the place of a system's failure. */
async function failingAs<Result>(sentence: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (cause) {
    throw new Error(sentence, { cause });
  }
}

/** The saved fights of one account on this machine. Nobody else touches their files. */
export class Aion2CombatHistory {
  private readonly options;
  private readonly queue;
  private readonly fights;
  private readonly running;
  private readonly sideFiles;

  private error: string | null = null;
  private notice: { text: string; toldFor?(): number } | null = null;
  private mergeTimer: NodeJS.Timeout | undefined;
  private saveTimer: NodeJS.Timeout | undefined;
  /** Fights that could not be written yet. */
  private waiting: FinishedFight[] = [];

  constructor(options: CombatHistoryOptions) {
    const { directory, appVersion, userId, supportContext = () => null } = options;
    const { keeps = () => true, kept = () => {}, gameRuns = () => false } = options;
    if (!userId) throw new Error('Combat history requires a Brevane account.');
    this.options = { appVersion, supportContext, keeps, kept, gameRuns };
    const path = join(directory, accountFile('aion2-combats', userId));
    const notice = (text: string) => {
      this.notice = { text };
    };
    this.queue = historyQueue(path);
    this.sideFiles = fightSideFiles(path, this.queue.changed);
    this.fights = savedFights({
      path,
      appVersion,
      favorites: () => this.sideFiles.readFavorites(),
      notice,
      changed: this.queue.changed,
    });
    this.running = runningFights({
      path: `${path}.checkpoint`,
      savedKeys: () => this.keys(),
      save: (fights) =>
        this.fights.add(fights.filter(keeps).map((combat) => ({ combat, context: null }))),
      notice,
    });
    void this.queue.run(async () => {
      await this.running.restore();
      await this.merge();
    });
  }

  /** Saves a fight of the own meter once its reading is the last one. */
  async remember(reading: EncounterSnapshot, identity?: OwnIdentity | null): Promise<void> {
    if (reading.state !== 'finalized') return;
    await this.finish('own', ownFight(reading, identity, this.options.appVersion));
  }

  async rememberParty(
    reading: PartyEncounter,
    own?: OwnFigures | null,
    identity?: OwnIdentity | null,
  ): Promise<void> {
    if (reading.state !== 'finalized') return;
    await this.finish('party', partyFight(reading, own, identity, this.options.appVersion));
  }

  /** Notes a running fight from time to time, in case the app doesn't live to see its end. */
  checkpoint(reading: EncounterSnapshot, identity?: OwnIdentity | null): Promise<void> {
    return this.note('own', reading, () => ownFight(reading, identity, this.options.appVersion));
  }

  checkpointParty(
    reading: PartyEncounter,
    own?: OwnFigures | null,
    identity?: OwnIdentity | null,
  ): Promise<void> {
    return this.note('party', reading, () =>
      partyFight(reading, own, identity, this.options.appVersion),
    );
  }

  /** The saved fights as lists show them, the newest first. */
  listed(): Promise<ListedCombat[]> {
    return this.read(() => this.known());
  }

  /** The next few that a reader doesn't hold yet, and the source keys of all. */
  async listedBeyond(held: ReadonlySet<unknown>) {
    const fights = await this.listed();
    const lacking = fights.filter(({ sourceKey }) => !held.has(sourceKey));
    return {
      combats: lacking.slice(0, LISTED_AT_ONCE),
      order: fights.map(({ sourceKey }) => sourceKey),
    };
  }

  /** One whole fight; null when it is no longer here. */
  combat(sourceKey: string): Promise<StoredCombat | null> {
    return this.read(async () => this.unwritten(sourceKey)?.combat ?? this.fights.whole(sourceKey));
  }

  /** All of them whole, which can be a hundred megabytes. */
  async combats(): Promise<StoredCombat[]> {
    const combats: StoredCombat[] = [];
    for (const { sourceKey } of await this.listed()) {
      const combat = await this.combat(sourceKey);
      if (combat) combats.push(combat);
    }
    return combats;
  }

  revision(): Promise<number> {
    return this.queue.run(async () => this.queue.revision());
  }

  publications(): Promise<Record<string, FightPublication>> {
    return this.read(async () => this.sideFiles.readPublications(await this.keys()));
  }

  /**
   * Notes the account's copy of a fight, if the fight is still here. Who has only made the copy can't
   * say whether it is listed: that stays as it was.
   */
  recordPublication(
    sourceKey: string,
    { uploadId, published }: Pick<FightPublication, 'uploadId'> & Partial<FightPublication>,
  ): Promise<void> {
    return this.change(async () => {
      const keys = await this.keys();
      if (!keys.includes(sourceKey)) return;
      const stored = await this.sideFiles.readPublications(keys);
      const known = stored[sourceKey];
      const listed = known?.uploadId === uploadId && known.published;
      const publication = { uploadId, published: published ?? listed };
      await this.sideFiles.writePublications(keys, { ...stored, [sourceKey]: publication });
    });
  }

  favorites(): Promise<string[]> {
    return this.read(async () => this.sideFiles.readFavorites(await this.keys()));
  }

  async setFavorite(sourceKey: string, favorite: boolean): Promise<void> {
    if (!isSourceKey(sourceKey)) throw new Error('Invalid combat key');
    await this.queue.run(async () => {
      const keys = await failingAs(NOT_READ, () => this.keys());
      if (!keys.includes(sourceKey)) throw new Error('This fight is no longer on this PC.');
      const current = await failingAs(NOT_READ, () => this.sideFiles.readFavorites(keys));
      if (current.includes(sourceKey) === favorite) return;
      if (favorite && current.length >= LOCAL_FAVORITES) {
        throw new Error(
          `Up to ${LOCAL_FAVORITES} fights on this PC can be favorites. Unfavorite one first.`,
        );
      }
      const others = current.filter((key) => key !== sourceKey);
      await failingAs(NOT_SAVED, () =>
        this.sideFiles.writeFavorites(favorite ? [...others, sourceKey] : others),
      );
    });
  }

  async remove(sourceKey: string): Promise<void> {
    if (!isSourceKey(sourceKey)) throw new Error('Invalid combat key');
    await this.leaveOnly((key) => key !== sourceKey);
  }

  /** Deletes every fight that is no favorite. */
  clear(): Promise<{ removed: number; kept: number }> {
    return this.leaveOnly((key, favorites) => favorites.includes(key));
  }

  /** What the support log knew about the time of a fight. */
  diagnostics(sourceKey: string): Promise<DiagnosticContext | null> {
    return this.queue.run(async () => {
      const keys = await failingAs(NOT_READ, () => this.keys());
      if (!keys.includes(sourceKey)) return null;
      const unwritten = this.unwritten(sourceKey);
      return unwritten ? unwritten.context : this.fights.context(sourceKey).catch(() => null);
    });
  }

  /** What to show with the history. The pages ask every few seconds. */
  status(): string | null {
    if (this.error || !this.notice) return this.error;
    this.notice.toldFor ??= stopwatch();
    return this.notice.toldFor() < NOTICE_MS ? this.notice.text : null;
  }

  /** Whether something would be lost by ending the process now. */
  saving(): boolean {
    return this.queue.busy() || this.waiting.length > 0;
  }

  /** Settles, never failing, when everything asked for so far is done. */
  flush(): Promise<void> {
    if (this.waiting.length > 0) this.queue.run(() => this.saveWaiting()).catch(() => {});
    return this.queue.settled();
  }

  /** Whether the one long file, which is all that other versions of the app know, lacks something. */
  unmerged(): boolean {
    return this.mergeTimer !== undefined;
  }

  /** Leaves everything to whichever version of the app is started next. Never fails. */
  async leave(): Promise<void> {
    await this.flush();
    if (this.unmerged()) await this.queue.run(() => this.merge());
  }

  footprint() {
    return this.fights.footprint();
  }

  private read<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.queue.run(() => failingAs(NOT_READ, work));
  }

  private change<Result>(work: () => Promise<Result>): Promise<Result> {
    return this.queue.run(() => failingAs(NOT_SAVED, work));
  }

  private unwritten(key: string): FinishedFight | undefined {
    return this.waiting.find(({ combat }) => combat.sourceKey === key);
  }

  /** The saved fights and those that are still to be written, the newest first. */
  private async known(): Promise<ListedCombat[]> {
    const saved = (await this.fights.all()).map(({ label }) => label);
    if (this.waiting.length === 0) return saved;
    const waiting = this.waiting.map(({ combat }) => listedCombat(combat));
    const fights = new Map([...waiting, ...saved].map((fight) => [fight.sourceKey, fight]));
    return newestFirst([...fights.values()]);
  }

  private async keys(): Promise<string[]> {
    return (await this.known()).map(({ sourceKey }) => sourceKey);
  }

  private async finish(scope: Scope, combat: StoredCombat | null) {
    if (!combat) return;
    this.running.ended(scope);
    if (!isCombatSummary(combat)) throw new Error('Invalid combat summary');
    const context = this.options.supportContext(combat.snapshot.firstHitAt) ?? null;
    const kept = this.options.keeps(combat);
    await this.queue.run(async () => {
      await wait(AFTER_SHOWN_MS);
      if (kept) {
        this.waiting = [...this.waiting, { combat, context }].slice(-LOCAL_FIGHTS);
        this.queue.changed();
        await this.saveWaiting();
      }
      await this.running.drop(scope);
    });
  }

  private async saveWaiting() {
    const fights = this.waiting;
    try {
      await this.fights.add(fights);
    } catch (cause) {
      this.error = NOT_SAVED;
      // The next fight may be hours away, and the app gone by then.
      this.saveTimer ??= setTimeout(() => {
        this.saveTimer = undefined;
        void this.flush();
      }, SAVE_AGAIN_MS).unref();
      throw new Error(NOT_SAVED, { cause });
    }
    this.waiting = [];
    this.error = null;
    this.mergeLater();
    for (const { combat } of fights) this.options.kept(combat);
  }

  private async note(
    scope: Scope,
    reading: EncounterSnapshot | PartyEncounter,
    build: () => StoredCombat | null,
  ) {
    let note: ReturnType<typeof this.running.due> = null;
    try {
      note = this.running.due(scope, reading, build);
      if (!note) return;
      const { write } = note;
      await this.queue.run(async () => {
        await wait(AFTER_SHOWN_MS);
        await write();
      });
    } catch (error) {
      note?.missed();
      console.warn('[aion2-history] could not note the running fight', error);
    }
  }

  /** Deletes the other fights, and what the side files have of them. */
  private leaveOnly(isKept: (key: string, favorites: readonly string[]) => boolean) {
    return this.change(async () => {
      const fights = await this.known();
      const favorites = await this.sideFiles.readFavorites();
      const publications = await this.sideFiles.readPublications();
      const gone = fights.filter(({ sourceKey }) => !isKept(sourceKey, favorites));
      const counts = { removed: gone.length, kept: fights.length - gone.length };
      if (gone.length === 0) return counts;
      await this.fights.remove(gone);
      this.waiting = this.waiting.filter(({ combat }) => isKept(combat.sourceKey, favorites));
      await this.running.dropDeleted(gone.map(({ sourceKey }) => sourceKey));
      if (this.waiting.length === 0) this.error = null;
      this.mergeLater();
      // What stays behind for a fight that is gone does no harm: nobody reads it.
      const keys = await this.keys();
      const isHere = (key: string) => keys.includes(key);
      try {
        if (!Object.keys(publications).every(isHere)) {
          await this.sideFiles.writePublications(keys, publications);
        }
        if (!favorites.every(isHere)) {
          await this.sideFiles.writeFavorites(favorites.filter(isHere));
        }
      } catch (error) {
        console.warn('[aion2-history] could not tidy up after a deleted fight', error);
      }
      return counts;
    });
  }

  /** Brings what has changed into the one long file, at the latest when the app starts again. */
  private async merge() {
    try {
      if ((await this.fights.unmerged()).some) await this.fights.merge();
      clearInterval(this.mergeTimer);
      this.mergeTimer = undefined;
    } catch (error) {
      console.warn('[aion2-history] could not put the history in order yet', error);
      this.mergeLater();
    }
  }

  private mergeLater() {
    this.mergeTimer ??= setInterval(() => {
      void this.queue.run(async () => {
        if (!this.options.gameRuns() || (await this.fights.unmerged()).many) await this.merge();
      });
    }, MERGE_CHECK_MS).unref();
  }
}
