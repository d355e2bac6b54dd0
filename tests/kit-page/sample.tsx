import type { ReactNode } from 'react';

/** A line of a styled demo, with what it shows beside it. */
export function Sample({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section className="grid items-center gap-2 border-t py-3 sm:grid-cols-[110px_minmax(0,1fr)]">
      <h2 className="text-muted text-xs">{label}</h2>
      <div className="flex min-w-0 flex-wrap items-center gap-2">{children}</div>
    </section>
  );
}
