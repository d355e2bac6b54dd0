import type { ActorDetail } from '@/shared/fights/aion2-combat-detail';
import {
  type FlagReading,
  rate,
  type SkillFigures,
  type SkillGroupRow,
  skillBreakdown,
  skillGroups,
} from './skill-breakdown';

/** The rates by which a player's skills are measured against the party's, in the order shown. */
export const skillModifiers = [
  'critRate',
  'perfectRate',
  'doubleRate',
  'backRate',
  'multiHitRate',
  'extraHitRate',
] as const;

export type SkillModifier = (typeof skillModifiers)[number];

export interface PartyComparison {
  /** Percent of the whole party's damage. */
  partyShare: number;
  /** Percentage points above the party's rate; null where one of them isn't known. */
  delta: Record<SkillModifier, number | null>;
}

export type PartySkillFigures = SkillFigures & PartyComparison;
export type PartySkillRow = Omit<SkillGroupRow, 'parts'> &
  PartyComparison & { parts: PartySkillFigures[] };

/** A player's skills beside what the whole party did, the player included. */
export function partySkillBreakdown(
  actor: Pick<ActorDetail, 'skills'>,
  party: readonly Pick<ActorDetail, 'skills'>[],
  fightMs: number,
  reading: FlagReading,
) {
  const everyone = { skills: party.flatMap(({ skills }) => skills) };
  const whole = skillBreakdown(everyone, fightMs, reading).totals;

  function compared<Figures extends SkillFigures>(figures: Figures): Figures & PartyComparison {
    const difference = (modifier: SkillModifier) => {
      const own = figures[modifier];
      const common = whole[modifier];
      const counted = figures.events > 0 && whole.events > 0;
      return counted && own !== null && common !== null ? own - common : null;
    };
    const deltas = skillModifiers.map((modifier) => [modifier, difference(modifier)]);
    return {
      ...figures,
      partyShare: rate(figures.damage, whole.damage),
      delta: Object.fromEntries(deltas) as PartyComparison['delta'],
    };
  }

  const { rows, totals } = skillGroups(actor, fightMs, reading);
  return {
    rows: rows.map((row): PartySkillRow => ({ ...compared(row), parts: row.parts.map(compared) })),
    totals: compared(totals),
    party: whole,
  };
}
