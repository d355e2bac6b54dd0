import {
  wowcharactersheet_statarcane4,
  wowcharactersheet_statattackpower5,
  wowcharactersheet_statblock4,
  wowcharactersheet_statcrit4,
  wowcharactersheet_statdamage4,
  wowcharactersheet_statdefense4,
  wowcharactersheet_statdodge4,
  wowcharactersheet_statfire4,
  wowcharactersheet_statfrost4,
  wowcharactersheet_stathealing4,
  wowcharactersheet_stathit4,
  wowcharactersheet_statmanaregen5,
  wowcharactersheet_statnature4,
  wowcharactersheet_statparry4,
  wowcharactersheet_statsdefense4,
  wowcharactersheet_statshadow4,
  wowcharactersheet_statsmelee4,
  wowcharactersheet_statspeed4,
  wowcharactersheet_statspellpower5,
  wowcharactersheet_statsranged4,
  wowcharactersheet_statsresistances4,
  wowcharactersheet_statsspell4,
} from 'generated/messages';
import { getLocale } from '@/lib/locale';
import type {
  Attribute,
  WowSheetItem,
  WowSheetStatistics,
} from '../../backend/functions/wow-sheet';

export interface StatValue {
  text: string;
  /** Higher or lower than the character's own, by what it wears. */
  change?: 'raised' | 'lowered';
}

interface StatRow {
  label: string;
  value: StatValue;
}

interface StatGroup {
  label: string;
  rows: StatRow[];
}

export function groupedNumber(value: number): string {
  return value.toLocaleString(getLocale(), { maximumFractionDigits: 3 });
}

export function attributeValue({ base, effective }: Attribute): StatValue {
  const text = groupedNumber(effective);
  if (effective === base) return { text };
  return { text, change: effective > base ? 'raised' : 'lowered' };
}

const row = (label: string, text: string): StatRow => ({ label, value: { text } });

export function statRow(label: string, value: number | undefined): StatRow | null {
  return value ? row(label, groupedNumber(value)) : null;
}

export function percentRow(label: string, value: number | undefined): StatRow | null {
  return value ? row(label, `${value.toFixed(2)}%`) : null;
}

export function attributeRow(label: string, value: Attribute | undefined): StatRow | null {
  return value ? { label, value: attributeValue(value) } : null;
}

function damageRow(damage: { min: number; max: number } | undefined): StatRow | null {
  if (!damage) return null;
  const text = `${Math.round(damage.min)} – ${Math.round(damage.max)}`;
  return row(wowcharactersheet_statdamage4(), text);
}

/** The figures beside the main ones. What a character lacks isn't listed. */
export function statGroups(stats: WowSheetStatistics): StatGroup[] {
  const { mainHandDamage: mainHand, rangedDamage: ranged } = stats;
  const group = (label: string, ...rows: (StatRow | null)[]): StatGroup => ({
    label,
    rows: rows.filter((entry) => entry !== null),
  });
  return [
    group(
      wowcharactersheet_statsmelee4(),
      damageRow(mainHand),
      mainHand ? row(wowcharactersheet_statspeed4(), mainHand.speed.toFixed(2)) : null,
      statRow(wowcharactersheet_statattackpower5(), stats.attackPower),
      percentRow(wowcharactersheet_statcrit4(), stats.meleeCrit),
      percentRow(wowcharactersheet_stathit4(), stats.meleeHit),
    ),
    group(
      wowcharactersheet_statsranged4(),
      damageRow(ranged && ranged.max > 0 ? ranged : undefined),
      statRow(wowcharactersheet_statattackpower5(), stats.rangedAttackPower),
      percentRow(wowcharactersheet_statcrit4(), stats.rangedCrit),
    ),
    group(
      wowcharactersheet_statsspell4(),
      statRow(wowcharactersheet_statspellpower5(), stats.spellPower),
      statRow(wowcharactersheet_stathealing4(), stats.spellHealing),
      percentRow(wowcharactersheet_statcrit4(), stats.spellCrit),
      percentRow(wowcharactersheet_stathit4(), stats.spellHit),
      statRow(wowcharactersheet_statmanaregen5(), stats.manaRegen),
    ),
    group(
      wowcharactersheet_statsdefense4(),
      attributeRow(wowcharactersheet_statdefense4(), stats.defense),
      percentRow(wowcharactersheet_statdodge4(), stats.dodge),
      percentRow(wowcharactersheet_statparry4(), stats.parry),
      percentRow(wowcharactersheet_statblock4(), stats.block),
    ),
    group(
      wowcharactersheet_statsresistances4(),
      statRow(wowcharactersheet_statfire4(), stats.fireResistance),
      statRow(wowcharactersheet_statfrost4(), stats.frostResistance),
      statRow(wowcharactersheet_statshadow4(), stats.shadowResistance),
      statRow(wowcharactersheet_statnature4(), stats.natureResistance),
      statRow(wowcharactersheet_statarcane4(), stats.arcaneResistance),
    ),
  ].filter(({ rows }) => rows.length > 0);
}

/** The slots whose items take an enchantment. */
export const enchantableSlots: ReadonlySet<string> = new Set([
  'HEAD',
  'SHOULDER',
  'BACK',
  'CHEST',
  'WRIST',
  'HANDS',
  'LEGS',
  'FEET',
  'MAIN_HAND',
  'OFF_HAND',
]);

type Worn = Pick<WowSheetItem, 'slot' | 'inventoryType' | 'enchantments'>;

/** Of the second hand's items, shields and weapons take an enchantment, and books and orbs don't. */
function isEnchantable({ slot, inventoryType }: Worn) {
  const held = slot === 'OFF_HAND' && inventoryType === 'Held In Off-hand';
  return enchantableSlots.has(slot) && !held;
}

export function wowEnchantCoverage(items: readonly Worn[]) {
  const enchantable = items.filter(isEnchantable);
  return {
    enchanted: enchantable.filter(({ enchantments }) => enchantments.length > 0).length,
    enchantable: enchantable.length,
  };
}
