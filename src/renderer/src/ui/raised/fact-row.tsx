import type { ReactNode } from 'react';

interface FactRowProps {
  icon?: ReactNode;
  label: ReactNode;
  value: ReactNode;
}

/** One line of a description list: what it is on the left, and how it is on the right. */
export function FactRow({ icon, label, value }: FactRowProps) {
  return (
    <div className="flex items-start justify-between gap-4 px-3.5 py-2.5 text-sm">
      <dt className="wrap-anywhere flex max-w-1/2 shrink-0 items-center gap-2.5 text-muted">
        {icon}
        {label}
      </dt>
      <dd className="wrap-anywhere min-w-0 select-text text-right tabular-nums">{value}</dd>
    </div>
  );
}
