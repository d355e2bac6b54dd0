import {
  wowcharactersheet_enchants3,
  wowcharactersheet_identity3,
  wowcharactersheet_itemlevel4,
  wowcharactersheet_talentstitle4,
} from 'generated/messages';
import type { ReactNode } from 'react';
import type { WowSheet } from '../../backend/functions/wow-sheet';
import { Picture } from '../../ui/picture';
import { wowEnchantCoverage } from './stat-groups';
import { useLeadTalentTree } from './use-lead-talent-tree';

interface SheetFactsProps {
  sheet: WowSheet;
  status?: ReactNode;
  action?: ReactNode;
}

/** Who the character is, and how it is equipped, in two lines. */
export function SheetFacts({ sheet, status, action }: SheetFactsProps) {
  const { level, race, className, guildName, equippedItemLevel } = sheet;
  const talents = useLeadTalentTree(sheet);
  const { enchanted, enchantable } = wowEnchantCoverage(sheet.equipment);
  return (
    <div className="flex flex-wrap items-end justify-between gap-x-6 gap-y-3">
      <div className="min-w-0">
        <p className="font-medium text-sm">
          {wowcharactersheet_identity3({ level, race, className })}
          {guildName && (
            <span className="font-normal text-muted-foreground">{` <${guildName}>`}</span>
          )}
        </p>
        {status}
      </div>
      <div className="flex flex-wrap items-center gap-x-5 gap-y-2">
        <dl className="flex flex-wrap items-center gap-x-5 gap-y-1.5 text-sm">
          {talents && (
            <div>
              <dt className="sr-only">{wowcharactersheet_talentstitle4()}</dt>
              <dd className="flex items-center gap-1.5">
                {talents.icon && (
                  <Picture src={talents.icon} width={18} height={18} className="rounded-sm" />
                )}
                <span translate="no" className="font-semibold">
                  {talents.name}
                </span>
                <span className="text-muted-foreground tabular-nums">
                  {talents.points.join(' / ')}
                </span>
              </dd>
            </div>
          )}
          {equippedItemLevel !== undefined && (
            <Fact label={wowcharactersheet_itemlevel4()} value={equippedItemLevel} />
          )}
          {enchantable > 0 && (
            <Fact label={wowcharactersheet_enchants3()} value={`${enchanted}/${enchantable}`} />
          )}
        </dl>
        {action}
      </div>
    </div>
  );
}

function Fact({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="flex gap-1.5">
      <dt className="text-muted-foreground">{label}</dt>
      <dd className="font-semibold tabular-nums">{value}</dd>
    </div>
  );
}
