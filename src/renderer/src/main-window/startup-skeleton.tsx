import { PageSkeleton, Skeleton } from '../ui/flat/skeleton';

const SECTIONS = [2, 3];

/** The label is told to assistive technology only. */
export function StartupSkeleton({ label }: { label: string }) {
  return (
    <div className="mx-auto flex w-full max-w-3xl flex-col gap-6 px-8 py-10">
      <div className="flex flex-col gap-2.5">
        <Skeleton className="h-7 w-52" />
        <Skeleton className="h-3.5 w-36" />
      </div>
      <PageSkeleton sections={SECTIONS} label={label} />
    </div>
  );
}
