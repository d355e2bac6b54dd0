import { bossDungeonLabel, dungeonById } from '@/shared/aion2-combat/dungeons';
import type { PartyTotal } from '@/shared/fights/aion2-meter-status';
import { type PartyEncounter, partyDamage } from '@/shared/fights/aion2-party-meter';
import type { BarLength } from '../../hud/use-meter-preferences';
import { type MeterClock, parseFinished } from './frames/combat-time';
import { perUpdate } from './frames/per-update';
import { type LiveCombatTime, rangeFigures } from './frames/use-live-combat-figures';
import type { SeenMeterStatus } from './header/live-target';
import type { MeterMeasure } from './header/meter-controls';
import { barFill, shownBarLength } from './ranking/meter-bars';
import {
  type FieldBossSplit,
  fieldBossRanking,
  type PartyMeterRow,
  partyRanking,
} from './ranking/party-ranking';

export type ShownParty = PartyEncounter | PartyTotal;

/** What a waiting party is ranked by. */
export type LobbyScore = 'combatPower' | 'itemLevel';

const SCORE_LABELS: Record<LobbyScore, string> = {
  combatPower: 'combat power',
  itemLevel: 'gear score',
};

export const partyFigures = perUpdate((party: ShownParty) => partyDamage(party));

/** Whether the party is still waiting for its first fight. */
export function partyLobby(party: ShownParty | null): boolean {
  return (
    party?.source === 'capture' &&
    party.state === 'waiting' &&
    !(party.elapsedMs > 0) &&
    party.members.every(({ damage, healing }) => !damage && !healing)
  );
}

/** The party of the chosen range; a new lobby comes before the totals of former fights. */
export function shownParty(
  ranging: ShownParty | null,
  segment: PartyEncounter | null,
): ShownParty | null {
  return partyLobby(segment) ? segment : ranging;
}

/** Whether a ranking has room for what others have dealt to a field boss. */
export function othersShown(party: ShownParty, total: boolean, measure: MeterMeasure) {
  return !total && measure === 'damage' && party.source === 'capture' && !partyLobby(party);
}

export function lobbyReadiness(members: ShownParty['members']) {
  if (!members.some(({ ready }) => typeof ready === 'boolean')) return null;
  const ready = members.filter((member) => member.ready || member.leader).length;
  return { ready, total: members.length };
}

export function lobbyRanking(
  rows: readonly PartyMeterRow[],
  score: LobbyScore = 'combatPower',
): PartyMeterRow[] {
  const known = (value: number | null | undefined) =>
    value != null && Number.isFinite(value) && value > 0 ? value : -1;
  return rows
    .toSorted(
      (one, other) =>
        known(other[score]) - known(one[score]) ||
        known(other.combatPower) - known(one.combatPower),
    )
    .map((row) => ({
      ...row,
      damage: null,
      dps: null,
      healing: null,
      hps: null,
      share: null,
      bar: 0,
    }));
}

interface PartyFillsOptions {
  total: boolean;
  measure: MeterMeasure;
  barLength: BarLength;
  others: ((meter: SeenMeterStatus) => FieldBossSplit | null) | null;
}

/** How full each row's bar is with a status that hasn't been drawn yet. */
export function partyFills(meter: SeenMeterStatus, options: PartyFillsOptions) {
  const { total, measure, barLength, others } = options;
  const { figures, party: ranging } = rangeFigures(meter, total);
  const party = shownParty(ranging, meter.party);
  if (!party) return new Map<string, number>();
  const ownName = meter.encounter?.ownName ?? null;
  let rows = partyRanking(partyFigures(party).members, ownName, figures, null, measure);
  const split = others && othersShown(party, total, measure) ? others(meter) : null;
  if (split) rows = fieldBossRanking(rows, split);
  const length = shownBarLength(rows, barLength);
  const lobby = partyLobby(party);
  return new Map(rows.map((row) => [row.key, lobby ? 0 : barFill(row, length)]));
}

function lobbyClock(party: ShownParty, score: LobbyScore): MeterClock {
  const dungeon = dungeonById('dungeonId' in party ? party.dungeonId : null);
  const readiness = lobbyReadiness(party.members);
  const sorting = SCORE_LABELS[score];
  return {
    phase: 'idle',
    hint: dungeon ? `Lobby · ${bossDungeonLabel(dungeon)}` : 'Lobby',
    detail: `Sorted by ${sorting} until the first fight`,
    heading: {
      aside: readiness ? `${readiness.ready}/${readiness.total} ready` : `By ${sorting}`,
    },
  };
}

export function partyCombatClock(
  party: ShownParty,
  total: boolean,
  elapsedMs: number,
  lobby: boolean,
  lobbyScore: LobbyScore,
  live?: LiveCombatTime,
  timedParse?: number,
): MeterClock {
  if (lobby) return lobbyClock(party, lobbyScore);
  if (party.state === 'active') return { phase: 'active', elapsedMs, live, timedParse };
  if (party.state !== 'finalized' && !(total && party.elapsedMs > 0)) {
    return { phase: 'idle', hint: 'Waiting for combat' };
  }
  const finished = !total && 'reason' in party && parseFinished(party);
  const ended = { phase: 'ended', elapsedMs, recordedMs: party.elapsedMs, live } as const;
  return { ...ended, ...(finished && { timedParse: 'finished' }) };
}
