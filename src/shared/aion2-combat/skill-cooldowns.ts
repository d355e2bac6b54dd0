import catalog from './skill-cooldowns.json';

export interface SkillCooldownCatalog {
  /** The revision of the data's source. */
  sourceRevision: string;
  skills: Readonly<Record<string, { group: number; charged: boolean }>>;
  /** The cooldown group of codes that don't follow from their own digits. */
  overrides: Readonly<Record<string, number>>;
  /** Codes that are skills of their own, though they read like a variant of another. */
  distinctSkills: readonly number[];
}

export const aion2_skill_cooldowns_default: SkillCooldownCatalog = catalog;

const byCode = <Value>(entries: Readonly<Record<string, Value>>) =>
  new Map(Object.entries(entries).map(([code, value]) => [Number(code), value]));

const SKILLS = byCode(aion2_skill_cooldowns_default.skills);
const OVERRIDES = byCode(aion2_skill_cooldowns_default.overrides);
const DISTINCT_SKILLS = new Set(aion2_skill_cooldowns_default.distinctSkills);

/** The first two digits of a class's skill codes. */
export const CLASS_BANDS = {
  gladiator: 11,
  templar: 12,
  assassin: 13,
  ranger: 14,
  sorcerer: 15,
  elementalist: 16,
  cleric: 17,
  chanter: 18,
  brawler: 19,
} as const;

export interface SkillCooldownIdentity {
  skillCode: number;
  /** The skills of one group share their cooldown. */
  groupCode: number;
  /** Null when the catalogue doesn't know the group. */
  charged: boolean | null;
}

/** A variant's last four digits tell it from its skill. */
function withoutVariant(code: number) {
  return Math.floor(code / 10_000) * 10_000;
}

export function skillBand(code: number): number | null {
  const band = Math.floor(code / 1_000_000);
  return band >= 11 && band <= 19 ? band : null;
}

export function classBand(classId: string | null): number | null {
  return classId !== null && Object.hasOwn(CLASS_BANDS, classId)
    ? CLASS_BANDS[classId as keyof typeof CLASS_BANDS]
    : null;
}

export function skillCooldownIdentity(code: number): SkillCooldownIdentity {
  const base = skillBand(code) === null ? code : withoutVariant(code);
  const ownSkill = DISTINCT_SKILLS.has(code) || SKILLS.has(code) || !SKILLS.has(base);
  const skillCode = ownSkill ? code : base;
  let groupCode =
    OVERRIDES.get(code) ?? OVERRIDES.get(base) ?? SKILLS.get(skillCode)?.group ?? code;
  if (!SKILLS.has(groupCode) && SKILLS.has(withoutVariant(groupCode))) {
    groupCode = withoutVariant(groupCode);
  }
  groupCode = SKILLS.get(groupCode)?.group ?? groupCode;
  return { skillCode, groupCode, charged: SKILLS.get(groupCode)?.charged ?? null };
}

/** The cooldown groups of one class, each with its lowest skill. */
export function classCooldownSkills(
  band: number,
): Pick<SkillCooldownIdentity, 'groupCode' | 'skillCode'>[] {
  const skillByGroup = new Map<number, number>();
  for (const code of [...SKILLS.keys()].sort((one, other) => one - other)) {
    if (skillBand(code) !== band) continue;
    const { groupCode, skillCode } = skillCooldownIdentity(code);
    if (!skillByGroup.has(groupCode)) skillByGroup.set(groupCode, skillCode);
  }
  return [...skillByGroup].map(([groupCode, skillCode]) => ({ groupCode, skillCode }));
}
