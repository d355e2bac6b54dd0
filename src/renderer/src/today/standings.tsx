import { ChevronDown, Coins, Hourglass, type LucideIcon, Ticket } from 'lucide-react';
import { Fragment, useState } from 'react';
import type { AllowanceStanding } from '@/lib/aion2-allowances/board';
import { type Aion2Allowance, aion2AllowanceIconUrl } from '@/shared/aion2-allowances/catalog';
import { cn } from '../ui/cn';
import { Picture } from '../ui/picture';
import { allowanceName, standingAmount, standingFacts, standingGroups } from './standing-texts';

const GLYPHS: Record<Aion2Allowance['kind'], LucideIcon> = {
  ticket: Ticket,
  time: Hourglass,
  earned: Coins,
};

function AllowanceGlyph({ allowance }: { allowance: Aion2Allowance }) {
  const Glyph = GLYPHS[allowance.kind];
  return <Glyph aria-hidden className="size-4 text-muted" />;
}

type AllowanceIconProps = { allowance: Aion2Allowance; wasting?: boolean };

export function AllowanceIcon({ allowance, wasting = false }: AllowanceIconProps) {
  return (
    <span className="relative grid size-6 shrink-0 place-items-center rounded-md bg-raised">
      <Picture
        src={aion2AllowanceIconUrl(allowance)}
        decoding="async"
        className="size-full rounded-md object-cover"
        otherwise={<AllowanceGlyph allowance={allowance} />}
      />
      {wasting && (
        <span
          aria-hidden
          className="absolute -right-1 -bottom-1 grid size-3 place-items-center rounded-full bg-warning font-bold text-[0.5625rem] text-warning-foreground leading-none ring-2 ring-card"
        >
          !
        </span>
      )}
    </span>
  );
}

export function StandingAmount({ standing }: { standing: AllowanceStanding }) {
  const { count, limit, bonus } = standingAmount(standing);
  const { status } = standing;
  return (
    <span className="whitespace-nowrap text-sm tabular-nums">
      <span
        className={cn(
          status === 'done' ? 'font-medium text-muted' : 'font-semibold',
          status === 'wasting' && 'text-warning',
        )}
      >
        {count}
      </span>
      {limit !== null && (
        <span className="text-faint">
          <span className="sr-only"> of </span>
          <span aria-hidden>/</span>
          {limit}
        </span>
      )}
      {bonus > 0 && (
        <span className="ml-1 text-muted">
          <span className="sr-only">, plus </span>
          <span aria-hidden>+</span>
          {bonus}
          <span className="sr-only"> bonus</span>
        </span>
      )}
    </span>
  );
}

interface StandingRowProps {
  standing: AllowanceStanding;
  now: number;
  /** Whose it is, where rows of several stand together. */
  holder?: string;
  className?: string;
}

export function StandingRow({ standing, now, holder, className }: StandingRowProps) {
  const { allowance, status } = standing;
  const facts = standingFacts(standing, now, holder);
  const wasting = status === 'wasting';
  return (
    <li
      data-allowance={allowance.key}
      data-allowance-status={status}
      className={cn('flex items-center gap-3 py-2', className)}
    >
      <AllowanceIcon allowance={allowance} wasting={wasting} />
      <span className="min-w-0 flex-1">
        <span
          className={cn('block truncate font-medium text-sm', status === 'done' && 'text-muted')}
        >
          {allowanceName(allowance)}
          {wasting && <span className="sr-only">, going to waste</span>}
        </span>
        {facts.length > 0 && (
          <span className="block text-faint text-xs">
            <span className="sr-only">, </span>
            {facts.map((fact, index) => (
              <Fragment key={index}>
                {index > 0 && ' · '}
                <span className="inline-block max-w-full truncate whitespace-nowrap align-bottom">
                  {fact}
                </span>
              </Fragment>
            ))}
          </span>
        )}
      </span>
      <StandingAmount standing={standing} />
    </li>
  );
}

interface StandingGroupProps {
  label: string;
  standings: readonly AllowanceStanding[];
  now: number;
  tone?: 'warning';
  /** Starts folded. */
  collapsible?: boolean;
}

export function StandingGroup({
  label,
  standings,
  now,
  tone,
  collapsible = false,
}: StandingGroupProps) {
  const [open, setOpen] = useState(!collapsible);
  const heading = (
    <>
      {label} <span className="text-faint">{standings.length}</span>
    </>
  );
  return (
    <section aria-label={label}>
      <h3
        className={cn('font-semibold text-xs', tone === 'warning' ? 'text-warning' : 'text-muted')}
      >
        {collapsible ? (
          <button
            type="button"
            aria-expanded={open}
            className="flex w-full items-center gap-1 rounded-sm text-left hover:text-foreground"
            onClick={() => setOpen(!open)}
          >
            <span>{heading}</span>
            <ChevronDown
              aria-hidden
              className={cn('size-3.5 transition-transform', open && 'rotate-180')}
            />
          </button>
        ) : (
          heading
        )}
      </h3>
      {open && (
        <ul className="mt-0.5">
          {standings.map((standing) => (
            <StandingRow key={standing.allowance.key} standing={standing} now={now} />
          ))}
        </ul>
      )}
    </section>
  );
}

type StandingGroupsProps = { standings: readonly AllowanceStanding[]; now: number; label: string };

export function StandingGroups({ standings, now, label }: StandingGroupsProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div role="group" aria-label={label} className="flex flex-col gap-3">
      {standingGroups(standings).map((group) => (
        <StandingGroup
          key={group.status}
          label={group.label}
          standings={group.standings}
          now={now}
          tone={group.status === 'wasting' ? 'warning' : undefined}
          collapsible={group.status === 'done'}
        />
      ))}
    </div>
  );
}
