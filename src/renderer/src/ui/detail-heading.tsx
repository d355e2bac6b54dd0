import type { ReactNode } from 'react';

interface DetailHeadingProps {
  title: string;
  badge?: ReactNode;
  action?: ReactNode;
}

/** What the whole detail is about. It stands level with the heading of the list beside it. */
export function DetailHeading({ title, badge, action }: DetailHeadingProps) {
  return (
    <div className="flex min-h-8 items-center justify-between gap-3">
      <div className="flex min-w-0 items-center gap-2">
        <h2 title={title} className="truncate font-display font-semibold text-lg">
          {title}
        </h2>
        {badge}
      </div>
      {action}
    </div>
  );
}
