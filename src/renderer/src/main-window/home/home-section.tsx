import { CalendarDays } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { Notice } from '../../ui/notice';
import { SectionHeader } from '../../ui/section';

interface HomeSectionProps {
  title: string;
  /** A few words beside the title. */
  aside?: ReactNode;
  /** Opens the place that has more of it. */
  onOpen?: () => void;
  className?: string;
  children: ReactNode;
}

export function HomeSection({ title, aside, onOpen, className, children }: HomeSectionProps) {
  return (
    <section aria-label={title} className={cn('flex min-w-0 flex-col gap-2.5', className)}>
      <SectionHeader
        title={title}
        badge={aside && <span className="truncate text-faint text-xs">{aside}</span>}
        action={
          onOpen && (
            <Button variant="ghost" size="sm" className="-mr-3" onClick={onOpen}>
              See all
            </Button>
          )
        }
      />
      {children}
    </section>
  );
}

export function Tile({ children }: { children: ReactNode }) {
  return (
    <span
      aria-hidden
      className="grid size-9 shrink-0 place-items-center overflow-hidden rounded-lg bg-raised text-muted"
    >
      {children}
    </span>
  );
}

export function Empty({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <Notice icon={<CalendarDays className="size-5" />} title={title}>
      {children}
    </Notice>
  );
}
