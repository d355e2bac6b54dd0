import type { ReactNode } from 'react';
import { cn } from '@/lib/utils';
import { Skeleton } from '../../ui/raised/skeleton';
import { GROUP_COLUMNS } from './character-stats';
import { DOLL } from './paper-doll';

const times = (count: number) => Array.from({ length: count }, (_, index) => index);

interface SlotSkeletonsProps {
  count: number;
  mirrored?: boolean;
  /** Arranges the rows. */
  className?: string;
}

export function SlotSkeletons({
  count,
  mirrored = false,
  className = DOLL.column,
}: SlotSkeletonsProps) {
  return (
    <div className={className}>
      {times(count).map((row) => (
        <div
          key={row}
          className={cn('flex h-14 items-center gap-2.5 p-1', mirrored && '@2xl:flex-row-reverse')}
        >
          <Skeleton className="size-10 shrink-0" />
          <Skeleton className="h-3.5 w-28" />
        </div>
      ))}
    </div>
  );
}

/** The rows of the groups that a sheet can have. */
const GROUP_ROWS = [5, 3, 5, 4, 5];

/** Stands where the sheet will, in its shape. */
export function SheetSkeleton({ status }: { status?: ReactNode }) {
  return (
    <div className="flex flex-col gap-5">
      <div className="flex flex-col gap-2">
        <Skeleton className="h-4 w-64 max-w-full" />
        {status ?? <Skeleton className="h-3 w-40" />}
        <Skeleton className="h-4 w-52 @xl:hidden" />
      </div>
      <div className="mx-auto w-full max-w-6xl">
        <div className={DOLL.grid}>
          <SlotSkeletons count={8} />
          <div className={DOLL.stage}>
            <Skeleton className="size-full rounded-xl" />
          </div>
          <SlotSkeletons count={8} mirrored />
        </div>
        <SlotSkeletons count={3} className={DOLL.weapons} />
      </div>
      <Skeleton className="h-44 rounded-xl @xl:h-22" />
      <div className={GROUP_COLUMNS}>
        {GROUP_ROWS.map((rows, group) => (
          <div key={group} className="mb-5 flex break-inside-avoid flex-col gap-2">
            <Skeleton className="h-3 w-16" />
            {times(rows).map((row) => (
              <Skeleton key={row} className="h-4" />
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}
