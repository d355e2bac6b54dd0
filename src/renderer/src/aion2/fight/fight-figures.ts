import { combatStatistics } from '@/lib/aion2-combat/combat-timeline';
import { fightDeaths, survival } from '@/lib/aion2-combat/fight-deaths';
import { type CombatInterval, intervalStatistics } from '@/lib/aion2-combat/intervals';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { localeNumber } from '../../ui/locale';
import { fightIdentity } from '../history/fight-actors';
import { combatTime, secondText } from '../meter/frames/combat-time';
import { meterNumber } from '../meter/meter-numbers';
import { deathDescription } from './detail-readings';
import { coversFight } from './window-ranking';

export interface FightFigure {
  label: string;
  value: string;
  note: string;
  /** Says what the figure means. */
  title: string;
}

export const DURATION_TITLE = 'Time between observed first and latest hits';

export function observedDamage(damage: number | null) {
  return `${damage === null ? 'Unavailable' : localeNumber(damage)} observed damage`;
}

/** The part of the fight that is looked at; null when that is all of it. */
function narrowed({ detail }: MeterFight, interval: CombatInterval | null | undefined) {
  if (!detail || !interval) return null;
  return coversFight(detail, interval) ? null : interval;
}

function damageFigures(
  fight: MeterFight,
  window: CombatInterval | null,
  range: string,
): FightFigure[] {
  const { detail, scope, live, durationMs } = fight;
  const party = scope === 'party';
  const { damage, dps } = (window && detail && intervalStatistics(detail, window)) ?? fight;
  const timed = detail?.actors.some(({ timeline }) => timeline.length > 0);
  const seconds = detail && timed ? combatStatistics(detail, window) : null;
  const peak = seconds && seconds.activeSeconds > 0 ? seconds.peak : null;
  return [
    {
      label: 'Duration',
      value: combatTime(window ? (window.end - window.start) * 1000 : durationMs),
      note: live && !window ? 'In progress' : range,
      title: DURATION_TITLE,
    },
    {
      label: 'Damage',
      value: meterNumber(damage),
      note: party ? 'Verified party' : 'Your damage',
      title: observedDamage(damage),
    },
    {
      label: party ? 'Party DPS' : 'DPS',
      value: meterNumber(dps),
      note: range,
      title: 'Damage divided by the selected duration',
    },
    {
      label: 'Peak DPS',
      value: meterNumber(peak),
      note: `Best 5 s · lowest active ${meterNumber(seconds?.lowestActive)}`,
      title:
        'Best damage per second over five seconds in a row, and the lowest nonzero one-second bucket',
    },
    {
      label: 'Active DPS',
      value: meterNumber(seconds?.activeDps),
      note: 'Active seconds only',
      title: 'Average of nonzero one-second damage buckets. An estimate, not skill uptime.',
    },
    {
      label: 'Active time',
      value: seconds ? secondText(seconds.activeSeconds) : '—',
      note: 'Seconds with damage',
      title: 'Count of nonzero one-second buckets. Partial seconds count as one bucket.',
    },
  ];
}

function damageTakenFigure({ detail }: MeterFight): FightFigure {
  const taken = detail && survival(detail).damageTaken;
  if (!taken) {
    return {
      label: 'Damage taken',
      value: '—',
      note: 'Not recorded',
      title: 'This fight was recorded before Brevane counted damage taken.',
    };
  }
  return {
    label: 'Damage taken',
    value: meterNumber(taken.damage),
    note: `${localeNumber(taken.hits)} hits · full fight`,
    title: 'Hits from monsters and players outside the party, for the whole fight',
  };
}

function deathsFigure(
  fight: MeterFight,
  catalog: CombatCatalog | null,
  window: CombatInterval | null,
  range: string,
): FightFigure {
  const { detail, durationMs, live } = fight;
  const { healthRead, players } = detail ? survival(detail) : { healthRead: 0, players: 0 };
  if (!detail || healthRead === 0) {
    return {
      label: 'Deaths',
      value: '—',
      note: 'Not recorded',
      title: "No player's health was read during this fight, so deaths are unknown.",
    };
  }
  const deaths = fightDeaths(detail, durationMs)
    .filter(({ atMs }) => !window || (atMs >= window.start * 1000 && atMs < window.end * 1000))
    .map((death) => ({
      name: fightIdentity(fight, death.key)?.name ?? 'Unknown player',
      description: deathDescription(death, catalog, live),
    }));
  const names = [...new Set(deaths.map(({ name }) => name))];
  const lines = deaths.map(({ name, description }) => `${name} ${description}`);
  const notes = [names.join(', ') || range];
  if (lines.length === 0) lines.push('No health that was read reached zero.');
  if (healthRead < players) {
    notes.push(`${healthRead} of ${players} players read`);
    lines.push(`Health was read for ${healthRead} of ${players} players.`);
  }
  return {
    label: 'Deaths',
    value: localeNumber(deaths.length),
    note: notes.join(' · '),
    title: lines.join('\n'),
  };
}

/** The headline figures of a fight, or of a part of it that `rangeNote` names. */
export function fightFigures(
  fight: MeterFight,
  catalog: CombatCatalog | null,
  interval: CombatInterval | null | undefined,
  rangeNote: string,
): FightFigure[] {
  const window = narrowed(fight, interval);
  const range = window ? rangeNote : 'Full fight';
  return [
    ...damageFigures(fight, window, range),
    damageTakenFigure(fight),
    deathsFigure(fight, catalog, window, range),
  ];
}
