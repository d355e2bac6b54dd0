import { survival } from '@/lib/aion2-combat/fight-deaths';
import {
  aion2DungeonCatalog,
  bossDungeon,
  type DungeonRef,
  dungeonById,
} from '@/shared/aion2-combat/dungeons';
import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import { MINUTE_MS } from '@/shared/clock';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { EncounterReason } from '@/shared/fights/aion2-encounter';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import {
  DEFAULT_FIGHT_FILTERS,
  type FightFilters,
  type FightPlace,
  historyFightKind,
  keptFights,
  visibleFights,
} from '../fight-filters';

/** A longer break ends a run. */
export const RUN_GAP_MS = 30 * MINUTE_MS;

export type FightOutcome = 'kill' | 'wipe';

/** One fight of a run. */
export interface RunPull {
  fight: MeterFight;
  boss: boolean;
  /** Which try at its boss it is, from 1; null for other fights. */
  attempt: number | null;
  /** How many tries at its boss the run has. */
  tries: number | null;
  outcome: FightOutcome | null;
}

/** One visit to a dungeon. */
export interface FightRun {
  /** The source key of the first fight. */
  key: string;
  dungeon: DungeonRef;
  startedAt: number;
  endedAt: number;
  /** The earliest first. */
  pulls: RunPull[];
}

export interface RunBoss {
  targetCode: number | null;
  tries: RunPull[];
  /** The try that stands for the boss: the kill, else the last one. */
  shown: RunPull;
  wipes: number;
}

interface RunDeaths {
  /** Null when no player's health was read. */
  count: number | null;
  /** Every player's health was read in every fight. */
  complete: boolean;
}

export type HistoryEntry = { kind: 'fight'; fight: MeterFight } | { kind: 'run'; run: FightRun };

type Catalog = CombatCatalog | null | undefined;

/** These end what was seen of a fight, and not the fight. */
const BROKEN_OFF: ReadonlySet<EncounterReason | null | undefined> = new Set<EncounterReason>([
  'stopped',
  'timed-parse',
  'process-changed',
  'connection-changed',
  'capture-limit',
  'capture-failed',
  'capture-timeout',
  'invalid-message',
  'process-error',
  'process-exit',
  'collector-broken',
  'interrupted',
]);

export function fightDungeon({
  targetCode,
  dungeonId,
}: Pick<MeterFight, 'targetCode' | 'dungeonId'>): DungeonRef | null {
  return bossDungeon(targetCode) ?? dungeonById(dungeonId);
}

export function fightEnd({ startedAt, durationMs }: Pick<MeterFight, 'startedAt' | 'durationMs'>) {
  return (startedAt ?? 0) + durationMs;
}

/** How a boss fight came out; null for other fights, and where nobody saw the end. */
export function fightOutcome(fight: MeterFight, catalog: Catalog): FightOutcome | null {
  if (fight.live || historyFightKind(fight, catalog) !== 'boss') return null;
  if (fight.endReason === 'boss-defeated') return 'kill';
  const seen = fight.detail ?? fight.inspection;
  const health = (seen && labeledTarget(seen))?.hpLast ?? null;
  if (health === 0) return 'kill';
  return health === null || BROKEN_OFF.has(fight.endReason) ? null : 'wipe';
}

function numberedPulls(fights: readonly MeterFight[], catalog: Catalog): RunPull[] {
  const tries = new Map<number | null, number>();
  const pulls = fights.map((fight): RunPull => {
    const outcome = fightOutcome(fight, catalog);
    const boss = historyFightKind(fight, catalog) === 'boss';
    if (!boss) return { fight, boss, attempt: null, tries: null, outcome };
    const attempt = (tries.get(fight.targetCode) ?? 0) + 1;
    tries.set(fight.targetCode, attempt);
    return { fight, boss, attempt, tries: null, outcome };
  });
  return pulls.map((pull) =>
    pull.boss ? { ...pull, tries: tries.get(pull.fight.targetCode) ?? null } : pull,
  );
}

interface Visit {
  dungeon: DungeonRef;
  fights: MeterFight[];
  /** The targets that are dead by now. */
  killed: Set<number | null>;
}

/** The visits to dungeons, told by their fights in the order of time. */
function dungeonVisits(fights: readonly MeterFight[], catalog: Catalog): Visit[] {
  const visits: Visit[] = [];
  /** Fights outside any known dungeon, which belong to the visit if it goes on after them. */
  let between: MeterFight[] = [];
  for (const fight of fights) {
    if (historyFightKind(fight, catalog) === 'training') continue;
    let visit = visits.at(-1);
    const last = visit?.fights.at(-1);
    const open = last !== undefined && fight.startedAt! - fightEnd(last) <= RUN_GAP_MS;
    const dungeon = fightDungeon(fight);
    if (!dungeon) {
      if (open) between.push(fight);
      continue;
    }
    const same = open && visit?.dungeon.dungeonId === dungeon.dungeonId;
    let joining = [...between, fight];
    if (!visit || !same || visit.killed.has(fight.targetCode)) {
      visit = { dungeon, fights: [], killed: new Set() };
      visits.push(visit);
      joining = [fight];
    }
    visit.fights.push(...joining);
    for (const joined of joining) {
      if (fightOutcome(joined, catalog) === 'kill') visit.killed.add(joined.targetCode);
    }
    between = [];
  }
  return visits;
}

const remembered = new WeakMap<MeterFight, { catalog: Catalog; run: FightRun }>();

/** A run stays the same object for as long as its fights do, however often a list is grouped. */
function runOfVisit({ dungeon, fights }: Visit, catalog: Catalog): FightRun {
  const first = fights[0]!;
  const known = remembered.get(first);
  if (known && known.catalog === catalog) {
    const { pulls } = known.run;
    const same =
      pulls.length === fights.length && pulls.every((pull, i) => pull.fight === fights[i]);
    if (same) return known.run;
  }
  const run: FightRun = {
    key: first.sourceKey,
    dungeon,
    startedAt: first.startedAt!,
    endedAt: Math.max(...fights.map(fightEnd)),
    pulls: numberedPulls(fights, catalog),
  };
  remembered.set(first, { catalog, run });
  return run;
}

export function holdsFight(
  { pulls }: Pick<FightRun, 'pulls'>,
  sourceKey: string | null | undefined,
) {
  return pulls.some(({ fight }) => fight.sourceKey === sourceKey);
}

/** The run that a fight belongs to. */
export function runOf(
  entries: readonly HistoryEntry[],
  sourceKey: string | null | undefined,
): FightRun | null {
  const runs = entries.flatMap((entry) => (entry.kind === 'run' ? entry.run : []));
  return runs.find((run) => holdsFight(run, sourceKey)) ?? null;
}

/** A list of fights in its own order, with one entry for all fights of a dungeon run. */
export function historyEntries(fights: readonly MeterFight[], catalog: Catalog): HistoryEntry[] {
  const timed = fights
    .filter((fight) => !fight.live && fight.startedAt !== null)
    .sort((one, other) => one.startedAt! - other.startedAt!);
  const runOf = new Map<MeterFight, FightRun>();
  for (const visit of dungeonVisits(timed, catalog)) {
    const run = runOfVisit(visit, catalog);
    for (const fight of visit.fights) runOf.set(fight, run);
  }
  const listed = new Set<FightRun>();
  return fights.flatMap((fight): HistoryEntry[] => {
    const run = runOf.get(fight);
    if (!run) return [{ kind: 'fight', fight }];
    if (listed.has(run)) return [];
    listed.add(run);
    return [{ kind: 'run', run }];
  });
}

/** The bosses of a run in the order in which they were met. */
export function runBosses({ pulls }: Pick<FightRun, 'pulls'>): RunBoss[] {
  const byCode = new Map<number | null, RunPull[]>();
  for (const pull of pulls) {
    if (!pull.boss) continue;
    const tries = byCode.get(pull.fight.targetCode);
    if (tries) tries.push(pull);
    else byCode.set(pull.fight.targetCode, [pull]);
  }
  return [...byCode].map(([targetCode, tries]) => ({
    targetCode,
    tries,
    shown: tries.findLast(({ outcome }) => outcome === 'kill') ?? tries.at(-1)!,
    wipes: tries.filter(({ outcome }) => outcome === 'wipe').length,
  }));
}

export function runDeaths({ pulls }: Pick<FightRun, 'pulls'>): RunDeaths {
  let count: number | null = null;
  let complete = true;
  for (const { fight } of pulls) {
    const seen = fight.detail ?? fight.inspection;
    const { healthRead, players } = seen ? survival(seen) : { healthRead: 0, players: 1 };
    if (healthRead < players) complete = false;
    if (!seen || healthRead === 0) continue;
    count ??= 0;
    for (const { deaths } of seen.actors) count += deaths?.length ?? 0;
  }
  return { count, complete: complete && count !== null };
}

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);

function combatFigures({ pulls }: Pick<FightRun, 'pulls'>) {
  const combatMs = sum(pulls.map(({ fight }) => fight.durationMs));
  const damage = sum(pulls.map(({ fight }) => fight.damage ?? 0));
  return { combatMs, damage, dps: combatMs > 0 ? (damage * 1000) / combatMs : null };
}

export function runTotals(run: FightRun) {
  const { dungeonId } = run.dungeon;
  const bosses = runBosses(run);
  // Who leaves for a field boss and comes back has not killed the dungeon's.
  const killed = bosses.filter(
    ({ shown }) => shown.outcome === 'kill' && fightDungeon(shown.fight)?.dungeonId === dungeonId,
  );
  return {
    /** With the breaks. */
    runMs: run.endedAt - run.startedAt,
    ...combatFigures(run),
    deaths: runDeaths(run),
    bosses: bosses.length,
    bossesKilled: killed.length,
    /** How many bosses the dungeon has; null for an unknown one. */
    dungeonBosses: aion2DungeonCatalog.get(dungeonId)?.bosses.length ?? null,
    wipes: run.pulls.filter(({ outcome }) => outcome === 'wipe').length,
    /** Boss tries that nobody knows the outcome of. */
    unknown: run.pulls.filter(({ boss, outcome }) => boss && !outcome).length,
  };
}

export type RunTotals = ReturnType<typeof runTotals>;

/** The players of a run by all their damage in it. */
export function runRanking(run: Pick<FightRun, 'pulls'>): MeterRow[] {
  const { combatMs, damage: total } = combatFigures(run);
  const players = new Map<string, MeterRow & { damage: number }>();
  for (const member of run.pulls.flatMap(({ fight }) => fight.members)) {
    const { name, classId, level, combatPower } = member;
    const key = `${name ?? member.key}|${classId ?? ''}`;
    const known = players.get(key);
    players.set(key, {
      key,
      name,
      classId,
      damage: (known?.damage ?? 0) + (member.damage ?? 0),
      dps: null,
      share: null,
      bar: 0,
      level: level ?? known?.level ?? null,
      combatPower: combatPower ?? known?.combatPower ?? null,
      own: known?.own || member.own || member.key === 'own',
    });
  }
  const rows = [...players.values()].sort((one, other) => other.damage - one.damage);
  const most = rows[0]?.damage ?? 0;
  return rows.map((row) => ({
    ...row,
    dps: combatMs > 0 ? (row.damage * 1000) / combatMs : null,
    share: total > 0 ? (row.damage * 100) / total : null,
    bar: most > 0 ? (row.damage * 100) / most : 0,
  }));
}

export function entryPlace(entry: HistoryEntry, catalog: Catalog): Exclude<FightPlace, 'any'> {
  if (entry.kind === 'run') return 'dungeon';
  if (historyFightKind(entry.fight, catalog) === 'training') return 'practice';
  return fightDungeon(entry.fight) ? 'dungeon' : 'world';
}

/** The entries of one place; the running fight is at home in all of them. */
export function placedEntries(
  entries: HistoryEntry[],
  place: FightPlace,
  catalog: Catalog,
): HistoryEntry[] {
  if (place === 'any') return entries;
  return entries.filter(
    (entry) => (entry.kind === 'fight' && entry.fight.live) || entryPlace(entry, catalog) === place,
  );
}

export function entryFights(entries: readonly HistoryEntry[]): MeterFight[] {
  return entries.flatMap((entry) =>
    entry.kind === 'fight' ? [entry.fight] : entry.run.pulls.map(({ fight }) => fight).reverse(),
  );
}

/** The entries that hold a fight to keep; a run stays whole. */
export function keptEntries(
  entries: readonly HistoryEntry[],
  kept: ReadonlySet<MeterFight>,
): HistoryEntry[] {
  return entries.filter((entry) =>
    entry.kind === 'fight'
      ? kept.has(entry.fight)
      : entry.run.pulls.some(({ fight }) => kept.has(fight)),
  );
}

/** The saved fights as they are listed. A run stays whole when one of its fights passes. */
export function shownEntries(
  fights: readonly MeterFight[],
  filters: FightFilters,
  catalog: Catalog,
): HistoryEntry[] {
  const { sort, scope, place = 'any' } = filters;
  const matching = visibleFights(fights, filters, catalog);
  if (sort === 'dps') {
    const single = matching.map((fight): HistoryEntry => ({ kind: 'fight', fight }));
    return placedEntries(single, place, catalog);
  }
  const listed = visibleFights(fights, { ...DEFAULT_FIGHT_FILTERS, sort, scope }, catalog);
  const kept = keptEntries(historyEntries(listed, catalog), keptFights(listed, matching));
  return placedEntries(kept, place, catalog);
}
