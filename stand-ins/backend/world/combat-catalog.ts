/*
 * Turns the sample lists of skills, monsters and effects into one catalogue of three records, each
 * keyed by code.
 */
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import { AION_EFFECTS, AION_MONSTERS, AION_SKILLS, BOSS_SKILL } from './names';

/** The names of the sample skills, monsters and effects in the form in which the CDN gives them. */
export function sampleCatalog(iconFolder: string): CombatCatalog {
  // The folder is joined as it stands, so it must end in a slash. Each run of other characters
  // than letters becomes one hyphen: "Calm  Waters 2" gives "Calm-Waters-".
  const icon = (name: string) => `${iconFolder}${name.replaceAll(/[^a-z]+/gi, '-')}.svg`;
  return {
    skills: Object.fromEntries(
      [...AION_SKILLS, BOSS_SKILL].map(({ code, name }) => [
        code,
        { name, icon: icon(name), type: 'active', damageType: 'physical', grade: null },
      ]),
    ),
    npcs: Object.fromEntries(
      AION_MONSTERS.map(({ code, name, level, boss, named }) => [
        code,
        { name, icon: null, level, subType: null, named, boss },
      ]),
    ),
    effects: Object.fromEntries(
      AION_EFFECTS.map(({ code, name, debuff, passive }) => [
        code,
        { name, icon: icon(name), debuff, passive },
      ]),
    ),
  };
}
