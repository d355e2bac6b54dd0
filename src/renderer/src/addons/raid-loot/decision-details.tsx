import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import type { LootCopy } from '../../backend/functions/managed-loot';
import { Button } from '../../ui/flat/button';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../../ui/raised/popover';
import { ROLL_PHASE_LABELS } from './loot-visuals';

type DetailsPopoverProps = { label: string; children: ReactNode };

/** A small button that shows facts which a row or a section has no room for. */
export function DetailsPopover({ label, children }: DetailsPopoverProps) {
  return (
    <Popover>
      <PopoverTrigger
        render={<Button size="sm" variant="ghost" aria-label={label} className="w-8 px-0" />}
      >
        <Info aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent align="end" className="w-max min-w-56 max-w-80">
        <PopoverTitle className="sr-only">{label}</PopoverTitle>
        {children}
      </PopoverContent>
    </Popover>
  );
}

export function Facts({ children }: { children: ReactNode }) {
  return (
    <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-1.5 text-xs">{children}</dl>
  );
}

type FactProps = { term: string; mono?: boolean; children: ReactNode };

export function Fact({ term, mono = false, children }: FactProps) {
  return (
    <>
      <dt className="text-muted">{term}</dt>
      <dd className={mono ? 'break-words text-right font-mono' : 'break-words text-right'}>
        {children}
      </dd>
    </>
  );
}

type DecisionDetailsProps = { copy: LootCopy; name: string; actions?: ReactNode };

export function DecisionDetailsPopover({ copy, name, actions }: DecisionDetailsProps) {
  return (
    <DetailsPopover label={`Details for ${name}`}>
      <Facts>
        <Fact term="Copy" mono>
          {copy.copyId.slice(0, 8)}
        </Fact>
        <Fact term="Revision" mono>
          {copy.revision}
        </Fact>
        <Fact term="Attempt" mono>
          {copy.attempt}
        </Fact>
        <Fact term="Version" mono>
          {copy.version}
        </Fact>
        <Fact term="Roll">{ROLL_PHASE_LABELS[copy.rollPhase]}</Fact>
        {copy.recipient?.realm && <Fact term="Realm">{copy.recipient.realm}</Fact>}
      </Facts>
      {actions && <div className="border-t pt-2.5">{actions}</div>}
    </DetailsPopover>
  );
}
