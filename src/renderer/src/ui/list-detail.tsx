import type { ComponentProps, ReactNode } from 'react';
import { cn } from '@/lib/utils';

/**
 * A page that fills its place and scrolls inside, with the padding that all pages have. Where that
 * would leave its lists no room, it is higher than its place.
 */
export function FillPage({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      {...props}
      className={cn(
        'flex min-h-0 flex-1 flex-col gap-4 px-8 pt-6 pb-8 short:h-120 short:flex-none',
        className,
      )}
    />
  );
}

/**
 * The columns reach the window's edge, and keep their last content away from it. At their sides
 * they leave the cards room for their shadow, and the buttons in the upper right corner for the ring
 * of their focus: both would be cut off. Texts for screen readers alone lie in them and scroll along.
 */
const COLUMN =
  'relative -mt-1 -mr-4 -ml-3 -outline-offset-2 min-h-0 min-w-0 flex-1 overflow-y-auto overscroll-contain pt-1 pr-4 pb-8 pl-3 [scrollbar-width:none]';

type ListDetailProps = {
  list: ReactNode;
  detail: ReactNode;
  /** What the detail is about, such as "Member". */
  detailLabel: string;
  /** Which entry it is about: another one starts afresh, at the top. */
  detailKey?: string | null;
  listClassName?: string;
};

export function ListDetail({
  list,
  detail,
  detailLabel,
  detailKey,
  listClassName,
}: ListDetailProps) {
  return (
    <div className="-mb-8 flex min-h-0 flex-1 gap-6">
      <div className={cn(COLUMN, listClassName)}>{list}</div>
      <section key={detailKey} aria-label={detailLabel} className={COLUMN}>
        {detail}
      </section>
    </div>
  );
}
