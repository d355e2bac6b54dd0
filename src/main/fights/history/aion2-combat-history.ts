import { access, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import type { OwnIdentity } from '@/shared/capture/aion2-collector-protocol';
import { type DiagnosticContext, diagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { stopwatch } from '@/shared/clock';
import {
  combatSummary,
  type DatedFight,
  type FightPublication,
  isCombatSummary,
  isSourceKey,
  LOCAL_FAVORITES,
  LOCAL_FIGHTS,
  newestFirst,
  retainedCombats,
  type StoredCombat,
} from '@/shared/fights/aion2-combat-summary';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { isRecord } from '@/shared/value-rules';
import { fightSideFiles, readSideFile } from './fight-side-files';
import type { Piece, Pieces } from './json-pieces';
import { pieceFile } from './piece-file';
import { digest, interruptedFight, type OwnFigures, ownFight, partyFight } from './stored-fight';

const CHECKPOINT_AFTER_MS = 15_000;
const CHECKPOINT_EVERY_MS = 30_000;

/** A reading is on screen by then. Writing it down takes longer, and nobody waits for that. */
const AFTER_SHOWN_MS = 25;

/** Handing over a whole history would hold up the live meter, and the page that asked. */
const BYTES_AT_ONCE = 500_000;

/** Time to read a notice, in whichever window the history is open. */
const NOTICE_MS = 60_000;

const NOT_SAVED = 'Combat history could not be saved. Your existing file has been kept.';
const NOT_READ = 'Your fight history could not be read. Nothing was changed.';

type Scope = StoredCombat['scope'];
/** Asks the support log what it knows about the time of a fight. */
export type SupportContext = (firstHitAt: number | null) => DiagnosticContext | null | undefined;
type SavedFight = DatedFight & { text: Buffer };
type CheckpointMark = Pick<EncounterSnapshot, 'firstHitAt' | 'elapsedMs'>;

interface FinishedFight extends SavedFight {
  combat: StoredCombat;
  context: DiagnosticContext | null;
}

/** The last operation on each history, over all stores: an account that returns gets a new one. */
const historyOperations = new Map<string, Promise<void>>();
const revisions = new Map<string, number>();
let revisionCounter = 0;

function historyChanged(path: string): number {
  revisionCounter++;
  revisions.set(path, revisionCounter);
  return revisionCounter;
}

function historyRevision(path: string): number {
  return revisions.get(path) ?? historyChanged(path);
}

function datedFight({ sourceKey, snapshot }: DatedFight): DatedFight {
  return { sourceKey, snapshot: { firstHitAt: snapshot.firstHitAt } };
}

export function fightFile(path: string, most = LOCAL_FIGHTS) {
  return pieceFile<StoredCombat, DatedFight>({
    path,
    form: { brackets: '[]', marker: '{"version":1,"scope":"', lead: 0 },
    most,
    take: combatSummary,
    label: datedFight,
  });
}

function finishedFight(combat: StoredCombat, context: DiagnosticContext | null): FinishedFight {
  return { ...datedFight(combat), combat, text: Buffer.from(JSON.stringify(combat)), context };
}

function withTexts(pieces: readonly Piece<DatedFight>[]): SavedFight[] {
  return pieces.map(({ value, text }) => ({ ...datedFight(value), text }));
}

/** Puts a sentence for the player in the place of a system's failure. */
async function orSay<Result>(sentence: string, work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (cause) {
    throw new Error(sentence, { cause });
  }
}

/** The saved fights of one account on this machine. Nobody else touches their files. */
export class Aion2CombatHistory {
  private readonly file: string;
  private readonly appVersion: string;
  private readonly supportContext: SupportContext;
  private readonly keeps: (combat: StoredCombat) => boolean;
  private readonly onKept: (combat: StoredCombat) => void;
  private readonly history;
  private readonly sideFiles;

  private error: string | null = null;
  private notice: { text: string; toldFor?(): number } | null = null;
  private pending = 0;
  private queue: Promise<void> = Promise.resolve();
  private savedFights: number | null = null;
  private historyBytes: number | null = null;
  private recovered = false;
  private readonly marks = new Map<Scope, CheckpointMark>();
  /** The running fights, as the checkpoint file has them. */
  private readonly checkpoints = new Map<Scope, string>();
  /** Fights that could not be written. They go with the next one, or with the last flush. */
  private waiting: FinishedFight[] = [];

  constructor(
    directory: string,
    appVersion: string,
    userId: string,
    supportContextOf: SupportContext = () => null,
    keeps: (combat: StoredCombat) => boolean = () => true,
    onKept: (combat: StoredCombat) => void = () => {},
  ) {
    if (!userId) throw new Error('Combat history requires a Brevane account.');
    this.file = join(directory, `aion2-combats-${digest(userId)}.json`);
    this.appVersion = appVersion;
    this.supportContext = supportContextOf;
    this.keeps = keeps;
    this.onKept = onKept;
    this.history = fightFile(this.file);
    this.sideFiles = fightSideFiles(this.file, () => historyChanged(this.file));
    void this.enqueue(() => this.recover());
  }

  /** Saves a fight of the own meter once its reading is the last one. */
  async remember(reading: EncounterSnapshot, identity?: OwnIdentity | null): Promise<void> {
    if (reading.state !== 'finalized') return;
    await this.finish('own', ownFight(reading, identity, this.appVersion));
  }

  async rememberParty(
    reading: PartyEncounter,
    own?: OwnFigures | null,
    identity?: OwnIdentity | null,
  ): Promise<void> {
    if (reading.state !== 'finalized') return;
    await this.finish('party', partyFight(reading, own, identity, this.appVersion));
  }

  /** Notes a running fight from time to time, in case the app doesn't live to see its end. */
  checkpoint(reading: EncounterSnapshot, identity?: OwnIdentity | null): Promise<void> {
    return this.note('own', reading, () => ownFight(reading, identity, this.appVersion));
  }

  checkpointParty(
    reading: PartyEncounter,
    own?: OwnFigures | null,
    identity?: OwnIdentity | null,
  ): Promise<void> {
    return this.note('party', reading, () => partyFight(reading, own, identity, this.appVersion));
  }

  combats(): Promise<StoredCombat[]> {
    return this.enqueue(() => orSay(NOT_READ, () => this.readCombats()));
  }

  /** One saved fight; null when it is no longer here. */
  combat(sourceKey: string): Promise<StoredCombat | null> {
    return this.enqueue(() =>
      orSay(NOT_READ, async () => {
        const { combats } = await this.nextCombats((fight) => fight.sourceKey === sourceKey);
        return combats[0] ?? null;
      }),
    );
  }

  /** The next few saved fights that a reader doesn't hold yet, and the source keys of all. */
  combatsBeyond(held: ReadonlySet<unknown>): Promise<{ combats: StoredCombat[]; order: string[] }> {
    return this.enqueue(() =>
      orSay(NOT_READ, () => this.nextCombats(({ sourceKey }) => !held.has(sourceKey))),
    );
  }

  revision(): Promise<number> {
    return this.enqueue(async () => historyRevision(this.file));
  }

  publications(): Promise<Record<string, FightPublication>> {
    return this.enqueue(() =>
      orSay(NOT_READ, async () => this.sideFiles.readPublications(await this.readKeys())),
    );
  }

  /** Notes the account's copy of a fight, if the fight is still here. */
  recordPublication(sourceKey: string, publication: FightPublication): Promise<void> {
    return this.enqueue(() =>
      orSay(NOT_SAVED, async () => {
        const keys = await this.readKeys();
        if (!keys.includes(sourceKey)) return;
        const stored = await this.sideFiles.readPublications(keys);
        await this.sideFiles.writePublications(keys, { ...stored, [sourceKey]: publication });
      }),
    );
  }

  favorites(): Promise<string[]> {
    return this.enqueue(() =>
      orSay(NOT_READ, async () => this.sideFiles.readFavorites(await this.readKeys())),
    );
  }

  async setFavorite(sourceKey: string, favorite: boolean): Promise<void> {
    if (!isSourceKey(sourceKey)) throw new Error('Invalid combat key');
    await this.enqueue(async () => {
      const keys = await orSay(NOT_READ, () => this.readKeys());
      if (!keys.includes(sourceKey)) throw new Error('This fight is no longer on this PC.');
      const current = await orSay(NOT_READ, () => this.sideFiles.readFavorites(keys));
      if (current.includes(sourceKey) === favorite) return;
      if (favorite && current.length >= LOCAL_FAVORITES) {
        throw new Error(
          `Up to ${LOCAL_FAVORITES} fights on this PC can be favorites. Unfavorite one first.`,
        );
      }
      const others = current.filter((key) => key !== sourceKey);
      await orSay(NOT_SAVED, () =>
        this.sideFiles.writeFavorites(favorite ? [...others, sourceKey] : others),
      );
    });
  }

  async remove(sourceKey: string): Promise<void> {
    if (!isSourceKey(sourceKey)) throw new Error('Invalid combat key');
    await this.enqueue(() =>
      orSay(NOT_SAVED, async () => {
        const fights = await this.readFights();
        const favorites = await this.sideFiles.readFavorites();
        const others = fights.filter((fight) => fight.sourceKey !== sourceKey);
        await this.shrinkTo(others, favorites);
      }),
    );
  }

  /** Deletes every fight that is no favorite. */
  clear(): Promise<{ removed: number; kept: number }> {
    return this.enqueue(() =>
      orSay(NOT_SAVED, async () => {
        const fights = await this.readFights();
        const favorites = await this.sideFiles.readFavorites();
        const kept = fights.filter((fight) => favorites.includes(fight.sourceKey));
        if (kept.length < fights.length) await this.shrinkTo(kept, favorites);
        return { removed: fights.length - kept.length, kept: kept.length };
      }),
    );
  }

  /** What the support log knew about the time of a fight. */
  diagnostics(sourceKey: string): Promise<DiagnosticContext | null> {
    return this.enqueue(async () => {
      const keys = await orSay(NOT_READ, () => this.readKeys());
      if (!keys.includes(sourceKey)) return null;
      const contexts = await this.sideFiles.readContexts().catch(() => []);
      const found = contexts.find(({ value }) => value === sourceKey);
      return found ? diagnosticContext(JSON.parse(`{${found.text}}`)[sourceKey]) : null;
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
    return this.pending > 0 || this.waiting.length > 0;
  }

  /** Settles, never failing, when everything asked for so far is done. */
  flush(): Promise<void> {
    if (this.waiting.length > 0) this.enqueue(() => this.saveWaiting()).catch(() => {});
    return this.queue;
  }

  footprint() {
    return { savedFights: this.savedFights, historyBytes: this.historyBytes };
  }

  private enqueue<Result>(operation: () => Promise<Result>): Promise<Result> {
    this.pending++;
    const result = (historyOperations.get(this.file) ?? Promise.resolve()).then(operation);
    const settle = () => {
      this.pending--;
      if (historyOperations.get(this.file) === settled) historyOperations.delete(this.file);
    };
    const settled: Promise<void> = result.then(settle, settle);
    historyOperations.set(this.file, settled);
    this.queue = settled;
    return result;
  }

  private async finish(scope: Scope, combat: StoredCombat | null) {
    if (!combat) return;
    this.marks.delete(scope);
    if (!isCombatSummary(combat)) throw new Error('Invalid combat summary');
    const context = this.supportContext(combat.snapshot.firstHitAt) ?? null;
    const kept = this.keeps(combat);
    await this.enqueue(async () => {
      await wait(AFTER_SHOWN_MS);
      if (kept) {
        this.waiting = [...this.waiting, finishedFight(combat, context)].slice(-LOCAL_FIGHTS);
        await this.saveWaiting();
      }
      if (!(await this.recover()) || !this.checkpoints.delete(scope)) return;
      // The next start recognises a checkpoint that stays behind by its fight.
      await this.writeCheckpoints().catch((error) => {
        console.warn('[aion2-history] could not drop a checkpoint', error);
      });
    });
  }

  private async saveWaiting() {
    const fights = this.waiting;
    try {
      await this.add(fights);
    } catch (cause) {
      this.error = NOT_SAVED;
      throw new Error(NOT_SAVED, { cause });
    }
    this.waiting = [];
    this.error = null;
    for (const { combat } of fights) this.onKept(combat);
  }

  private async add(finished: readonly FinishedFight[]) {
    const keys = new Set(await this.readKeys());
    const added = finished.filter(({ sourceKey }) => !keys.has(sourceKey) && keys.add(sourceKey));
    if (added.length === 0) return;
    const fights = newestFirst<SavedFight>([...(await this.readFights()), ...added]);
    const favorites = fights.length > LOCAL_FIGHTS ? await this.sideFiles.readFavorites() : [];
    const retained = retainedCombats(fights, favorites);
    await this.write(retained);
    try {
      const contexts = new Map(added.map(({ sourceKey, context }) => [sourceKey, context]));
      await this.sideFiles.writeContexts(retained, contexts);
    } catch (error) {
      console.warn('[aion2-history] could not save a support report', error);
      this.notice = { text: 'Your fight was saved, but its support report could not be saved.' };
    }
  }

  private isDue(scope: Scope, { state, inspection, elapsedMs, firstHitAt }: EncounterSnapshot) {
    if (state !== 'active' || inspection || !(elapsedMs >= CHECKPOINT_AFTER_MS)) return false;
    const last = this.marks.get(scope);
    return last?.firstHitAt !== firstHitAt || elapsedMs - last.elapsedMs >= CHECKPOINT_EVERY_MS;
  }

  private async note(
    scope: Scope,
    reading: EncounterSnapshot | PartyEncounter,
    build: () => StoredCombat | null,
  ) {
    if (!this.isDue(scope, reading)) return;
    let mark: CheckpointMark | undefined;
    const forget = () => {
      if (this.marks.get(scope) === mark) this.marks.delete(scope);
    };
    try {
      const fight = build();
      if (!fight || !this.isDue(scope, fight.snapshot)) return;
      const { firstHitAt, elapsedMs } = fight.snapshot;
      mark = { firstHitAt, elapsedMs };
      this.marks.set(scope, mark);
      await this.enqueue(async () => {
        await wait(AFTER_SHOWN_MS);
        if (!(await this.recover())) return forget();
        this.checkpoints.set(scope, JSON.stringify(fight));
        await this.writeCheckpoints();
      });
    } catch (error) {
      forget();
      console.warn('[aion2-history] could not note the running fight', error);
    }
  }

  private async writeCheckpoints() {
    const path = `${this.file}.checkpoint`;
    if (this.checkpoints.size === 0) return rm(path, { force: true });
    const members = [...this.checkpoints].map(([scope, fight]) => `"${scope}":${fight}`);
    await replaceFile(path, `{${members}}`);
  }

  /** Saves what the last process left of its running fights; true once that is done. */
  private async recover(): Promise<boolean> {
    if (this.recovered) return true;
    try {
      const checkpoints = await readSideFile(`${this.file}.checkpoint`);
      const { own, party } = isRecord(checkpoints) ? checkpoints : {};
      if (own !== undefined || party !== undefined) {
        await this.saveInterrupted([own, party]);
        await rm(`${this.file}.checkpoint`, { force: true });
      }
      this.recovered = true;
    } catch (error) {
      console.warn('[aion2-history] could not restore a fight', error);
      this.notice = {
        text: 'A fight cut short when the app closed could not be restored. It is tried again later.',
      };
    }
    return this.recovered;
  }

  private async saveInterrupted(checkpoints: unknown[]) {
    const keys = (await this.readKeys()) as unknown[];
    const fights = checkpoints
      .filter((checkpoint) => isRecord(checkpoint) && !keys.includes(checkpoint.sourceKey))
      .flatMap((checkpoint) => interruptedFight(checkpoint) ?? [])
      .filter((fight) => this.keeps(fight));
    await this.add(fights.map((fight) => finishedFight(fight, null)));
  }

  private async readCombats(): Promise<StoredCombat[]> {
    const file = await this.history.load();
    const pieces = file && (await this.mended(file.bytes, await this.history.entries(file)));
    return pieces ? pieces.map(({ value }) => value) : this.nothingSaved();
  }

  private async nextCombats(wanted: (fight: DatedFight) => boolean) {
    const order = await this.readKeys();
    const texts =
      (await this.history.texts(wanted, BYTES_AT_ONCE)) ??
      (await this.readFights()).filter(wanted).map(({ text }) => text);
    const combats = texts.flatMap((text) => combatSummary(JSON.parse(text.toString())) ?? []);
    if (combats.length === texts.length) return { combats, order };
    // Reading all of them sets the damaged ones aside.
    const all = await this.readCombats();
    return { combats: all.filter(wanted), order: all.map(({ sourceKey }) => sourceKey) };
  }

  private async readFights(): Promise<SavedFight[]> {
    const file = await this.history.load();
    if (!file) return this.nothingSaved();
    return withTexts(await this.mended(file.bytes, await this.history.labels(file)));
  }

  private async readKeys(): Promise<string[]> {
    const fights = (await this.history.knownLabels()) ?? (await this.readFights());
    return fights.map((fight) => fight.sourceKey);
  }

  private nothingSaved(): [] {
    this.savedFights = 0;
    this.historyBytes = 0;
    return [];
  }

  /** The fights of a file as it was read, after a copy was kept of what is damaged in it. */
  private async mended<Fight extends DatedFight>(
    bytes: Buffer,
    found: Pieces<Fight> | null,
  ): Promise<Piece<Fight>[]> {
    if (!found) {
      await rename(this.file, await this.copyPath());
      historyChanged(this.file);
      this.notice = {
        text: 'Your saved fight history was damaged. A copy was kept and new fights will be saved again.',
      };
      return this.nothingSaved();
    }
    const { pieces, refused } = found;
    if (refused > 0) {
      await replaceFile(await this.copyPath(), [bytes]);
      await this.write(withTexts(pieces));
      const [fights, were] = refused === 1 ? ['fight', 'was'] : ['fights', 'were'];
      this.notice = {
        text: `${refused} damaged ${fights} could not be read and ${were} set aside. A copy was kept.`,
      };
    } else {
      this.savedFights = pieces.length;
      this.historyBytes = bytes.length;
    }
    return pieces;
  }

  private async copyPath(): Promise<string> {
    for (let at = Date.now(); ; at++) {
      const path = `${this.file}.corrupt-${at}`;
      if (!(await access(path).then(() => true, unlessMissing))) return path;
    }
  }

  private async write(fights: readonly SavedFight[]) {
    const pieces = fights.map((fight) => ({ value: datedFight(fight), text: fight.text }));
    this.historyBytes = await this.history.write(pieces);
    this.savedFights = fights.length;
    historyChanged(this.file);
  }

  /** Leaves only these fights, and of the side files only what belongs to them. */
  private async shrinkTo(fights: readonly SavedFight[], favorites: readonly string[]) {
    const publications = await this.sideFiles.readPublications();
    const keys = fights.map((fight) => fight.sourceKey);
    const isKept = (key: string) => keys.includes(key);
    await this.write(fights);
    // What stays behind for a fight that is gone does no harm: nobody reads it.
    try {
      await this.sideFiles.writeContexts(fights);
      if (!Object.keys(publications).every(isKept)) {
        await this.sideFiles.writePublications(keys, publications);
      }
      if (!favorites.every(isKept)) {
        await this.sideFiles.writeFavorites(favorites.filter(isKept));
      }
    } catch (error) {
      console.warn('[aion2-history] could not tidy up after a deleted fight', error);
    }
  }
}
