/** A thin bar that is as full as somebody was healthy. */
export function HealthMeter({ label, percent }: { label: string; percent: number }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a meter element can't be given this look.
    <div
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      className="h-1.5 overflow-hidden rounded-full bg-muted"
    >
      <div className="h-full rounded-full bg-destructive" style={{ width: `${percent}%` }} />
    </div>
  );
}
