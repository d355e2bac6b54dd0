/** How far something has come; without a percentage, only that it is under way. */
export function ProgressBar({ label, percent }: { label: string; percent: number | null }) {
  const value = percent === null ? undefined : Math.min(Math.max(percent, 0), 100);
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={value}
      className="h-1 overflow-hidden rounded-full bg-active"
    >
      <div
        className={
          value === undefined
            ? 'h-full bg-primary motion-safe:animate-pulse'
            : 'h-full rounded-full bg-primary transition-[width]'
        }
        style={{ width: `${value ?? 100}%` }}
      />
    </div>
  );
}
