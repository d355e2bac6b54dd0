import type { WowSheet, WowSheetItem } from '../../backend/functions/wow-sheet';
import { CharacterStage } from './character-stage';
import { EquipmentSlot } from './equipment-slot';
import { AMMO_SLOT, type PaperDollSlot, wowPaperDoll } from './paper-doll-slots';
import { useLeadTalentTree } from './use-lead-talent-tree';

/** The places of the doll's parts by the width of the sheet; its placeholders stand there too. */
export const DOLL = {
  grid: 'grid grid-cols-1 gap-x-4 gap-y-1 p-3 @xl:grid-cols-2 @2xl:grid-cols-[minmax(0,1fr)_minmax(14rem,0.8fr)_minmax(0,1fr)]',
  stage:
    'order-first h-96 @xl:col-span-2 @xl:h-104 @2xl:order-none @2xl:col-span-1 @2xl:h-auto @2xl:min-h-136',
  /** A wide figure stands behind the items, so that they can be read. */
  column: 'relative z-1 flex min-w-0 flex-col gap-1 @2xl:justify-between',
  weapons:
    'grid grid-cols-1 gap-1 border-border border-t p-3 @xl:grid-cols-2 @2xl:flex @2xl:justify-center @2xl:*:w-60',
} as const;

interface SlotColumnProps {
  slots: readonly PaperDollSlot[];
  equipment: ReadonlyMap<string, WowSheetItem>;
  mirrored: boolean;
  characterLevel: number;
}

export function SlotColumn({ slots, equipment, mirrored, characterLevel }: SlotColumnProps) {
  return (
    <ul className={DOLL.column}>
      {slots.map((slot) => (
        <EquipmentSlot
          key={slot.slot}
          slot={slot}
          item={equipment.get(slot.slot)}
          mirrored={mirrored}
          characterLevel={characterLevel}
        />
      ))}
    </ul>
  );
}

/** What a character wears, around the character itself. */
export function PaperDoll({ sheet }: { sheet: WowSheet }) {
  const background = useLeadTalentTree(sheet)?.background;
  const equipment = new Map(sheet.equipment.map((item) => [item.slot, item]));
  const columns = { equipment, characterLevel: sheet.level };
  const weapons = equipment.has(AMMO_SLOT.slot)
    ? [...wowPaperDoll.weapons, AMMO_SLOT]
    : wowPaperDoll.weapons;
  return (
    <div className="relative isolate mx-auto w-full max-w-6xl overflow-hidden rounded-xl">
      {background && (
        <div
          aria-hidden
          className="absolute inset-0 -z-10 bg-center bg-cover opacity-45"
          style={{ backgroundImage: `url(${JSON.stringify(background)})` }}
        />
      )}
      <div
        aria-hidden
        className="absolute inset-0 -z-10 bg-linear-to-b from-card/30 via-card/70 to-card"
      />
      <div className={DOLL.grid}>
        <SlotColumn slots={wowPaperDoll.left} mirrored={false} {...columns} />
        <div className={DOLL.stage}>
          <CharacterStage sheet={sheet} />
        </div>
        <SlotColumn slots={wowPaperDoll.right} mirrored {...columns} />
      </div>
      <ul className={DOLL.weapons}>
        {weapons.map((slot) => (
          <EquipmentSlot
            key={slot.slot}
            slot={slot}
            item={equipment.get(slot.slot)}
            weapon
            characterLevel={sheet.level}
          />
        ))}
      </ul>
    </div>
  );
}
