import type { ReactNode } from 'react';
import { cn } from '../ui/cn';
import { IconTile } from '../ui/icon-tile';
import { LiveText } from '../ui/live-text';

type OptionRowProps = {
  icon: ReactNode;
  title: ReactNode;
  /** Of any length. */
  detail: ReactNode;
  warning?: ReactNode;
  /** The control at the end of the row. */
  children?: ReactNode;
};

export function OptionRow({ icon, title, detail, warning, children }: OptionRowProps) {
  return (
    <div className="flex items-center gap-3 px-3.5 py-3">
      <IconTile>{icon}</IconTile>
      <div className="min-w-0 flex-1">
        <p className="font-semibold text-sm">{title}</p>
        <p className="text-pretty text-muted text-xs">{detail}</p>
        <LiveText className="text-warning text-xs">{warning}</LiveText>
      </div>
      {children}
    </div>
  );
}

/** What can be done about the row above it, and a word about that. */
export function ActionLine({
  hint,
  warning = false,
  children,
}: {
  hint: ReactNode;
  warning?: boolean;
  children?: ReactNode;
}) {
  return (
    <div className="flex min-h-12 items-center gap-3 py-2 pr-3.5 pl-[calc(var(--spacing)*15.5)]">
      <p
        role="status"
        className={cn(
          'min-w-0 flex-1 text-pretty text-xs',
          warning ? 'text-warning' : 'text-faint',
        )}
      >
        {hint}
      </p>
      {children}
    </div>
  );
}
