import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { ActorInspection } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import { calendarDateTime } from '../../ui/time';
import { skillLabel, targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/frames/combat-time';
import { meterClass } from '../meter/meter-classes';
import { meterNumber, percentText } from '../meter/meter-numbers';

/** How many skills a row's hint names. */
export const TOP_SKILLS = 5;

function line(parts: readonly (string | null | false | undefined)[]) {
  return parts.filter(Boolean).join(' · ');
}

function figure(value: number | null) {
  return value === null ? '?' : meterNumber(value);
}

function heading(
  { detail, durationMs, live, startedAt }: MeterFight,
  catalog: CombatCatalog | null,
) {
  const target = detail && labeledTarget(detail, catalog);
  const started = startedAt === null ? null : calendarDateTime(startedAt);
  return line([
    target && targetLabel(catalog, target).name,
    combatTime(durationMs),
    live ? 'in progress' : started,
  ]);
}

function memberLine({ name, classId, damage, dps, share }: MeterRow, place: number) {
  return line([
    `${place}. ${name ?? 'Unknown player'}`,
    meterClass(classId)?.label,
    figure(damage),
    `${figure(dps)}/s`,
    share !== null && percentText(share),
  ]);
}

/** A fight as text for a chat. */
export function fightSummaryText(fight: MeterFight, catalog: CombatCatalog | null): string {
  const { scope, damage, dps, members, partial } = fight;
  const ranked = members.toSorted((one, other) => (other.damage ?? -1) - (one.damage ?? -1));
  return [
    heading(fight, catalog),
    `${scope === 'party' ? 'Party' : 'Damage'} ${figure(damage)} · ${figure(dps)} DPS`,
    ...ranked.map((member, index) => memberLine(member, index + 1)),
    ...(partial ? ['Some damage may be missing.'] : []),
  ].join('\n');
}

/** What a meter tells of a player whose row is pointed at; null when there is nothing to tell. */
export function meterRowHint(
  detail: { readonly actors: readonly ActorInspection[] },
  actorKey: string,
  catalog: CombatCatalog | null,
): string | null {
  const actor = detail.actors.find(({ key }) => key === actorKey);
  if (!actor) return null;
  const { skills, damageTaken, deaths = [] } = actor;
  const lines: string[] = [];

  const total = skills.reduce((sum, { damage }) => sum + damage, 0);
  if (total > 0) {
    const best = skills.toSorted((one, other) => other.damage - one.damage).slice(0, TOP_SKILLS);
    const texts = best.map(({ skillCode, dot, damage }) => {
      const name = `${skillLabel(catalog, skillCode).name}${dot ? ' (DoT)' : ''}`;
      return `${name}  ${meterNumber(damage)} · ${Math.round((damage * 100) / total)}%`;
    });
    lines.push('Top skills', ...texts);
  }

  const last = deaths.at(-1);
  const survival = line([
    damageTaken && damageTaken.hits > 0 && `Damage taken ${meterNumber(damageTaken.damage)}`,
    last && `Deaths ${deaths.length}${last.reviveAtMs === null ? ' (down now)' : ''}`,
  ]);
  if (survival) lines.push(survival);
  return lines.length > 0 ? lines.join('\n') : null;
}
