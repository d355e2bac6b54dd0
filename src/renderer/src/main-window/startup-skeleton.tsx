import { PageSkeleton, Skeleton } from '../ui/flat/skeleton';

const SECTIONS = [2, 3];

/** The label is told to assistive technology only. */
export function StartupSkeleton({ label }: { label: string }) {
  return (
    // Where the workspace's first page is about to stand, between its rail and its side column.
    <div className="flex flex-col gap-6 py-6 pr-8 pl-24 min-[1180px]:pr-116">
      <div className="flex flex-col gap-2.5">
        <Skeleton className="h-7 w-52" />
        <Skeleton className="h-3.5 w-36" />
      </div>
      <PageSkeleton sections={SECTIONS} label={label} />
    </div>
  );
}
