import { isCount, isRecord } from '@/shared/value-rules';
import { COMBAT_DETAIL_LIMITS } from './limits';

export interface HealingSkillTotals {
  skillCode: number;
  /** Healing over time, as opposed to direct healing. */
  dot: boolean;
  events: number;
  amount: number;
  min: number;
  max: number;
}

export function healingSkill(value: unknown): HealingSkillTotals | null {
  if (!isRecord(value)) return null;
  const { skillCode, dot, events, amount, min, max } = value;
  if (!isCount(skillCode) || typeof dot !== 'boolean' || !isCount(events) || events < 1)
    return null;
  if (!isCount(amount) || !isCount(min) || !isCount(max) || min > max || max > amount) return null;
  return { skillCode, dot, events, amount, min, max };
}

export function healingSkills(value: unknown): HealingSkillTotals[] | null {
  return distinctSkills(value, healingSkill);
}

/**
 * A player's skills, or null when one is refused or comes twice. A skill's direct part and its part
 * over time are two entries.
 */
export function distinctSkills<Totals extends { skillCode: number; dot: boolean }>(
  value: unknown,
  read: (value: unknown) => Totals | null,
): Totals[] | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.skillsPerActor) return null;
  const skills: Totals[] = [];
  const direct = new Set<number>();
  const overTime = new Set<number>();
  for (const entry of value) {
    const skill = read(entry);
    if (!skill) return null;
    const seen = skill.dot ? overTime : direct;
    if (seen.has(skill.skillCode)) return null;
    seen.add(skill.skillCode);
    skills.push(skill);
  }
  return skills;
}
