import type {
  CombatCatalog,
  CombatEffect,
  CombatNpc,
  CombatSkill,
} from '@/shared/fights/aion2-combat-catalog';
import { isCount } from '@/shared/value-rules';

export interface CombatLabel {
  name: string;
  icon: string | null;
  /** The catalogue has the code. */
  known: boolean;
}

/** Every class hits with its weapon; the catalogue lists none of these. */
export const BASIC_ATTACK: CombatSkill = {
  name: 'Basic attack',
  icon: null,
  type: null,
  damageType: null,
  grade: null,
};

function playerSkill(code: number) {
  return code >= 10_000_000 && code < 100_000_000;
}

/** The code without its last digits. */
function rounded(code: number, step: number) {
  return Math.floor(code / step) * step;
}

function basicAttack(code: number) {
  const band = Math.floor(code / 1_000_000);
  const variants = Math.floor(code / 100);
  return band >= 11 && band <= 19 && variants % 10_000 === 0 && code % 100 !== 0;
}

/** The codes under which the catalogue may have a skill whose own code it lacks. */
function skillCodeCandidates(code: number) {
  const bases = [code];
  if (code >= 100_000_000 || (code >= 30_000_000 && code < 31_000_000)) {
    bases.push(Math.floor(code / 10), Math.floor(code / 100));
  }
  return new Set(
    bases.flatMap((base) => [
      base,
      rounded(base, 10),
      rounded(base, 100),
      ...(playerSkill(base) ? [rounded(base, 10_000)] : []),
    ]),
  );
}

export function skillEntry(catalog: CombatCatalog | null, code: number): CombatSkill | null {
  if (!catalog || !isCount(code)) return null;
  const known = catalog.skills[code];
  if (known) return known;
  if (basicAttack(code)) return BASIC_ATTACK;
  for (const candidate of skillCodeCandidates(code)) {
    const skill = catalog.skills[candidate];
    if (skill) return skill;
  }
  return null;
}

/** An effect that the catalogue lacks may carry its skill's code and a digit or two. */
export function effectEntry(catalog: CombatCatalog | null, code: number): CombatEffect | null {
  if (!catalog || !isCount(code)) return null;
  const known = catalog.effects[code];
  if (known) return known;
  const skill = catalog.skills[Math.floor(code / 10)] ?? catalog.skills[Math.floor(code / 100)];
  return skill ? { name: skill.name, icon: skill.icon, debuff: false, passive: false } : null;
}

export function npcEntry(catalog: CombatCatalog | null, code: number | null): CombatNpc | null {
  if (!catalog || !isCount(code)) return null;
  return catalog.npcs[code] ?? null;
}

export function skillLabel(
  catalog: CombatCatalog | null,
  code: number,
): CombatLabel & { basicAttack?: true } {
  const entry = skillEntry(catalog, code);
  if (!entry) return { name: `Skill #${code}`, icon: null, known: false };
  const { name, icon } = entry;
  return { name, icon, known: true, ...(entry === BASIC_ATTACK && { basicAttack: true }) };
}

export function effectLabel(
  catalog: CombatCatalog | null,
  code: number,
): CombatLabel & Pick<CombatEffect, 'debuff' | 'passive'> {
  const entry = effectEntry(catalog, code);
  if (entry) return { ...entry, known: true };
  return { name: `Effect #${code}`, icon: null, known: false, debuff: false, passive: false };
}

export function targetLabel(
  catalog: CombatCatalog | null,
  target: { templateCode: number | null } | null | undefined,
): CombatLabel {
  if (target?.templateCode == null) return { name: 'Unknown target', icon: null, known: false };
  const npc = npcEntry(catalog, target.templateCode);
  if (!npc) return { name: `#${target.templateCode}`, icon: null, known: false };
  return { name: npc.name, icon: npc.icon, known: true };
}
