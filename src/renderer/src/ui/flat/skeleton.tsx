import { cn } from '@/lib/utils';

/** One grey bar; the caller's classes give it its size. */
export function Skeleton({ className }: { className?: string }) {
  return (
    <span
      aria-hidden
      className={cn('block rounded-md bg-raised motion-safe:animate-pulse', className)}
    />
  );
}

function times(count: number) {
  return Array.from({ length: count }, (_, index) => index);
}

export function RowSkeleton() {
  return (
    <div className="flex items-center gap-3 px-3.5 py-3">
      <Skeleton className="size-10 shrink-0 rounded-xl" />
      <div className="flex flex-1 flex-col gap-1.5">
        <Skeleton className="h-3 w-24" />
        <Skeleton className="h-3.5 w-3/5" />
        <Skeleton className="h-3 w-2/5" />
      </div>
    </div>
  );
}

export function SectionSkeleton({ rows = 3, title = true }: { rows?: number; title?: boolean }) {
  return (
    <div className="flex flex-col gap-2.5">
      {title && (
        <div className="flex min-h-8 items-center px-1">
          <Skeleton className="h-4 w-28" />
        </div>
      )}
      <div className="bv-card divide-y divide-border overflow-hidden rounded-2xl">
        {times(rows).map((row) => (
          <RowSkeleton key={row} />
        ))}
      </div>
    </div>
  );
}

const TWO_SECTIONS = [3, 2];

export function PageSkeleton({
  sections = TWO_SECTIONS,
  label,
}: {
  sections?: number[];
  label?: string;
}) {
  return (
    <div role="status" aria-label={label} className="flex flex-col gap-6">
      {sections.map((rows, index) => (
        <SectionSkeleton key={index} rows={rows} />
      ))}
    </div>
  );
}

export function TilesSkeleton({ tiles = 2 }: { tiles?: number }) {
  return (
    <div className="bv-card flex divide-x divide-border overflow-hidden rounded-2xl">
      {times(tiles).map((tile) => (
        <div key={tile} className="flex min-w-0 flex-1 flex-col gap-2 px-4 py-3.5">
          <Skeleton className="h-3 w-16" />
          <Skeleton className="h-6 w-14" />
          <Skeleton className="h-3 w-24" />
        </div>
      ))}
    </div>
  );
}

export function DetailSkeleton({ label }: { label?: string }) {
  return (
    <div role="status" aria-label={label} className="flex flex-col gap-6">
      <div className="flex items-start gap-4">
        <Skeleton className="size-16 shrink-0 rounded-2xl" />
        <div className="flex flex-1 flex-col gap-2.5">
          <Skeleton className="h-5 w-32 rounded-full" />
          <Skeleton className="h-6 w-3/4" />
          <Skeleton className="h-3.5 w-1/2" />
        </div>
      </div>
      <Skeleton className="h-11 w-full rounded-xl" />
      <SectionSkeleton rows={4} />
    </div>
  );
}
