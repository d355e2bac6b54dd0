import type { ReactNode } from 'react';

type SectionHeaderProps = { title: string; badge?: ReactNode; action?: ReactNode };

export function Section({ children, ...header }: SectionHeaderProps & { children: ReactNode }) {
  return (
    <section aria-label={header.title} className="@container/section flex flex-col gap-2.5">
      <SectionHeader {...header} />
      <Panel>{children}</Panel>
    </section>
  );
}

export function SectionHeader({ title, badge, action }: SectionHeaderProps) {
  return (
    <div className="flex h-8 items-center justify-between gap-3">
      <div className="flex min-w-0 items-center gap-2">
        <h2 className="truncate font-semibold text-muted text-sm">{title}</h2>
        {badge}
      </div>
      {action}
    </div>
  );
}

export function Panel({ children }: { children?: ReactNode }) {
  return (
    <div data-panel className="bv-card divide-y divide-border overflow-hidden rounded-2xl">
      {children}
    </div>
  );
}
